/*
 * Writes a generated activity as SML text, reusing the XML helpers of the GPX encoder. Each
 * activity sample becomes a periodic entry and, if it has a position, a second entry with the same
 * time. Pause and lap events are placed in front of the sample at whose time they end, so the list
 * stays in order of time.
 */
import type { GeneratedActivity, Sample } from './activities.ts';
import { element, escapeXml, isoTime } from './encodeGpx.ts';
import { totalsOf } from './totals.ts';

/**
 * Ten decimals keep the rounding below a millimetre on the ground; 45 degrees become 0.7853981634.
 */
const radians = (degrees: number) => ((degrees * Math.PI) / 180).toFixed(10);

/** Encodes the watch's own log, with sensors and positions as separate samples, in SI units. */
export function toSml(activity: GeneratedActivity, modeName = activity.codes.name): string {
  const totals = totalsOf(activity);
  // Energy goes from kilocalories to joules: 500 kcal become 2092000.
  const header = [
    element('Activity', escapeXml(modeName)),
    element('ActivityType', activity.codes.watchId),
    element('DateTime', isoTime(activity.startMs)),
    element('Duration', totals.timerS),
    element('Distance', Math.round(totals.distanceM)),
    element('Energy', Math.round(totals.energyKcal * 4184)),
  ];
  // Events are matched by exact time, so a pause or lap that ends between two samples is not
  // written. Both halves of a pause appear together when recording resumes. The closing lap, with
  // trigger `end`, gets no event.
  const samples = activity.samples.flatMap((sample, i) => [
    ...activity.pauses.flatMap(({ fromMs, toMs }) =>
      toMs === sample.timeMs ? [pauseEvent(fromMs, 'True'), pauseEvent(toMs, 'False')] : [],
    ),
    ...activity.laps.flatMap((lap) =>
      lap.trigger !== 'end' && lap.toMs === sample.timeMs ? [lapEvent(lap.toMs, lap.trigger)] : [],
    ),
    periodic(sample),
    position(sample, i) ?? [],
  ]);
  return [
    '<?xml version="1.0" encoding="utf-8"?>',
    '<sml>',
    '<DeviceLog>',
    `<Header>${header.join('')}</Header>`,
    '<Samples>',
    ...samples.flat(),
    '</Samples>',
    '</DeviceLog>',
    '</sml>',
    '',
  ].join('\n');
}

/**
 * Rates are per second here: a heart rate of 150 per minute is written as 2.5000.
 */
function periodic(sample: Sample): string {
  const parts = [
    element('SampleType', 'periodic'),
    element('UTC', isoTime(sample.timeMs)),
    element('Distance', Math.round(sample.distanceM)),
    element('Speed', sample.speedMs.toFixed(2)),
    element('HR', (sample.heartRate / 60).toFixed(4)),
  ];
  if (sample.cadence !== null) parts.push(element('Cadence', (sample.cadence / 60).toFixed(4)));
  if (sample.altitudeM !== null) parts.push(element('Altitude', Math.round(sample.altitudeM)));
  if (sample.powerW !== null) parts.push(element('BikePower', sample.powerW));
  return element('Sample', parts.join(''));
}

/** A full fix every minute, and smaller ones in between. */
function position(sample: Sample, index: number): string | null {
  const { latitude, longitude, altitudeM } = sample;
  if (latitude === null || longitude === null) return null;
  // The test for 60 has to come first, because its multiples are also multiples of 10. Index 60 is
  // a base fix, 70 a small one and 71 a tiny one.
  const kind = index % 60 === 0 ? 'gps-base' : index % 10 === 0 ? 'gps-small' : 'gps-tiny';
  const parts = [
    element('SampleType', kind),
    element('UTC', isoTime(sample.timeMs)),
    element('Latitude', radians(latitude)),
    element('Longitude', radians(longitude)),
  ];
  if (kind === 'gps-base') {
    // An unknown altitude is written as 0.
    parts.push(element('GPSAltitude', Math.round(altitudeM ?? 0)));
    parts.push(
      element('GPSSpeed', sample.speedMs.toFixed(2)),
      element('NumberOfSatellites', 9 + (index % 4)),
    );
  }
  return element('Sample', parts.join(''));
}

const pauseEvent = (ms: number, state: string) =>
  element(
    'Sample',
    element('UTC', isoTime(ms)) + element('Events', element('Pause', element('State', state))),
  );

const lapEvent = (ms: number, trigger: string) =>
  element(
    'Sample',
    element('UTC', isoTime(ms)) +
      element('Events', element('Lap', element('Type', trigger === 'manual' ? 'Manual' : 'Distance'))),
  );
