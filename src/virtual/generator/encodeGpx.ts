/*
 * Turns a generated activity into GPX 1.1 text in one of two styles. `toGpx` writes a summary and
 * sensor values, while `toPlainGpx` thins the samples and hands them to `plainGpx`, which accepts
 * any list of tracks. Both styles build their points in `trackPoint`, where a sample without a
 * position yields null and drops out. The XML is joined from plain strings, and `element` inserts
 * its content as it is.
 */
import type { GeneratedActivity, Sample } from './activities.ts';
import { totalsOf } from './totals.ts';

const NAMESPACES =
  'xmlns="http://www.topografix.com/GPX/1/1" xmlns:gpxtpx="http://www.garmin.com/xmlschemas/TrackPointExtension/v1"';

/**
 * Needs an entry for each sign in the pattern of `escapeXml`, or that sign would come out as
 * "undefined".
 */
const entities: Record<string, string> = { '<': 'lt', '>': 'gt', '&': 'amp', '"': 'quot', "'": 'apos' };
/**
 * Replaces all signs in a single pass, so the ampersands it adds are not escaped again.
 */
export const escapeXml = (text: string) => text.replace(/[<>&"']/g, (sign) => `&${entities[sign]};`);

export const element = (name: string, content: string | number) => `<${name}>${content}</${name}>`;
/**
 * Throws a RangeError for NaN, so `trackPoint` tests the time before calling it.
 */
export const isoTime = (ms: number) => new Date(ms).toISOString();

/** Encodes a log as the watch's connection delivers it: one track with the watch's own summary. */
export function toGpx(activity: GeneratedActivity): string {
  const totals = totalsOf(activity);
  const { elapsedS, avgCadence, maxCadence, maxAltitudeM } = totals;
  // Maps an average heart rate of 60 to 0 and of 180 to 1. At 120 the effort is 0.5, so 3600 s of
  // timer time give a recovery time of 21600 and a training effect of 28.
  const effort = (totals.avgHr - 60) / 120;
  // A null value leaves its element out further down, but 0 is written. The `&&` passes a null
  // cadence or pool length on, where `Math.round` would turn null into 0. Rests have no stroke and
  // are not counted as pool lengths.
  const summary: [string, number | null][] = [
    ['sport_type', activity.codes.watchId],
    ['duration', round(elapsedS - pausedS(activity), 1)],
    ['distance', Math.round(totals.distanceM)],
    ['energy', Math.round(totals.energyKcal)],
    ['avg_hr', totals.avgHr],
    ['max_hr', totals.maxHr],
    ['avg_cadence', avgCadence && Math.round(avgCadence)],
    ['max_cadence', maxCadence && Math.round(maxCadence)],
    ['avg_speed', Math.round(totals.avgSpeedMs * 3600)],
    ['max_speed', Math.round(totals.maxSpeedMs * 3600)],
    ['descent', maxAltitudeM === null ? null : Math.round(totals.descentM)],
    ['max_altitude', maxAltitudeM === null ? null : Math.round(maxAltitudeM)],
    ['recovery_time', Math.round((effort * totals.timerS * 12) / 60) * 60],
    ['peak_training_effect', Math.min(50, Math.round(12 + effort * 32))],
    ['pool_lengths', activity.poolLengthM && activity.lengths.filter(({ stroke }) => stroke).length],
  ];
  return [
    '<?xml version="1.0" encoding="UTF-8"?>',
    `<gpx version="1.1" creator="Watch" ${NAMESPACES}>`,
    `<metadata>${element('time', isoTime(activity.startMs))}</metadata>`,
    '<trk>',
    element('name', activity.codes.name),
    '<extensions>',
    ...summary.flatMap(([tag, value]) => (value === null ? [] : [element(tag, value)])),
    '</extensions>',
    '<trkseg>',
    ...activity.samples.flatMap((sample) => trackPoint(sample, true) ?? []),
    '</trkseg>',
    '</trk>',
    '</gpx>',
    '',
  ].join('\n');
}

export interface PlainGpxOptions {
  /** Null leaves the name out. */
  name?: string | null;
  times?: boolean;
  /**
   * Counts samples, not clock time: 5 keeps indexes 0, 5, 10 and so on. With 0 the remainder is
   * NaN and no sample is kept.
   */
  everyS?: number;
}

/** Encodes an ordinary track with heights and times, as most devices and programs write it. */
export function toPlainGpx(activity: GeneratedActivity, options: PlainGpxOptions = {}): string {
  // The defaults replace undefined but not null, so a null name still means "no name".
  const { name = activity.codes.name, times = true, everyS = 5 } = options;
  const samples = activity.samples.filter((_, i) => i % everyS === 0);
  return plainGpx('Handheld', times ? activity.endMs : null, [{ name, times, segments: [samples] }]);
}

export interface PlainTrack {
  name: string | null;
  times?: boolean;
  segments: Sample[][];
}

/** `writtenMs` is when the file was written, which says nothing about its tracks. */
export const plainGpx = (creator: string, writtenMs: number | null, tracks: readonly PlainTrack[]): string =>
  [
    '<?xml version="1.0" encoding="UTF-8" standalone="no" ?>',
    `<gpx xmlns="http://www.topografix.com/GPX/1/1" creator="${escapeXml(creator)}" version="1.1">`,
    ...(writtenMs === null ? [] : [`  <metadata>${element('time', isoTime(writtenMs))}</metadata>`]),
    ...tracks.flatMap(({ name, times = true, segments }) => [
      '  <trk>',
      ...(name === null ? [] : [`    ${element('name', escapeXml(name))}`]),
      ...segments.flatMap((samples) => [
        '    <trkseg>',
        ...samples.flatMap(
          (sample) => trackPoint(times ? sample : { ...sample, timeMs: Number.NaN }, false) ?? [],
        ),
        '    </trkseg>',
      ]),
      '  </trk>',
    ]),
    '</gpx>',
    '',
  ].join('\n');

function trackPoint(sample: Sample, sensors: boolean): string | null {
  const { latitude, longitude, altitudeM, timeMs } = sample;
  if (latitude === null || longitude === null) return null;
  // NaN marks a time to leave out, which is how `plainGpx` asks for points without times.
  const parts = [
    altitudeM === null ? '' : element('ele', altitudeM.toFixed(1)),
    Number.isNaN(timeMs) ? '' : element('time', isoTime(timeMs)),
  ];
  if (sensors) {
    const cadence = sample.cadence === null ? '' : element('gpxtpx:cad', Math.round(sample.cadence));
    const extension = element('gpxtpx:TrackPointExtension', element('gpxtpx:hr', sample.heartRate) + cadence);
    parts.push(element('extensions', element('speed', sample.speedMs.toFixed(2)) + extension));
  }
  return `<trkpt lat="${latitude.toFixed(7)}" lon="${longitude.toFixed(7)}">${parts.join('')}</trkpt>`;
}

/**
 * Pauses of 30 s and 90 s give 120.
 */
const pausedS = ({ pauses }: GeneratedActivity) =>
  pauses.reduce((sum, { fromMs, toMs }) => sum + (toMs - fromMs) / 1000, 0);

const round = (value: number, digits: number) => Number(value.toFixed(digits));
