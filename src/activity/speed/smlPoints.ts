/*
 * Turns the text of an SML log into fixes with a time, a place and, where known, a speed. Each
 * sample is read once and may add to the positions, to the speeds or to both, because a log can
 * hold the two in separate samples. When the whole log has been read, the speeds are matched to
 * the positions by time. The positions are then sorted and cleaned, and fewer than two left is an
 * error.
 */
import { elementNumber, elementTexts, textBetween } from '../../base/xml.ts';
import { cleanPoints, type SpeedPoint, tooFewPoints } from '../../library/formats/speedPoints.ts';

/**
 * The fraction may follow a point or a comma, and the zone may lack its colon. Text in another
 * form is left to Date.parse.
 */
const DATE =
  /^(\d{4})-(\d{1,2})-(\d{1,2})[T ](\d{1,2}):(\d{1,2}):(\d{1,2})(?:[.,](\d*))?\s*(Z|[+-]\d{2}:?\d{2})?$/i;

/** "Lire date": the time in a log's date text, in ms. Without a time zone, it is the phone's local time. */
export function lireDate(text: string | undefined): number {
  // NaN stands for "no time" here, and readSample tests for it.
  if (text === undefined) return Number.NaN;
  const match = DATE.exec(text.trim());
  if (!match) return Date.parse(text);
  const [year, month, day, hour, minute, second] = match.slice(1, 7).map(Number) as [
    number,
    number,
    number,
    number,
    number,
    number,
  ];
  // The digits are read as a fraction, so "5" gives 500 ms and "1234" gives 123 ms.
  const ms = Math.round(Number(`0.${match[7] || 0}`) * 1000);
  const zone = match[8];
  if (!zone) return new Date(year, month - 1, day, hour, minute, second, ms).getTime();
  const utc = Date.UTC(year, month - 1, day, hour, minute, second, ms);
  if (/z/i.test(zone)) return utc;
  // The slices work with and without a colon: "+02:00" and "+0200" both give 120 minutes. A zone
  // ahead of UTC is subtracted, so 12:00+02:00 becomes 10:00 UTC.
  const offset = (Number(zone.slice(1, 3)) * 60 + Number(zone.slice(-2))) * 60_000;
  return zone.startsWith('-') ? utc + offset : utc - offset;
}

interface SpeedSample {
  time: number;
  speed: number;
}

const byTime = (a: { time: number }, b: { time: number }): number => a.time - b.time;

/** The positions in a watch's SML log, with the device's own speed where it was measured. */
export function readSmlPoints(xml: string): SpeedPoint[] {
  if (!xml.includes('<sml')) throw new Error('not an SML');
  const headerStart = xml.indexOf('<Header>');
  const header = headerStart < 0 ? '' : xml.slice(headerStart, xml.indexOf('</Header>', headerStart));
  const baseTime = lireDate(textBetween(header, 'DateTime'));
  const positions: SpeedPoint[] = [];
  const speeds: SpeedSample[] = [];
  for (const sample of elementTexts(xml, 'Sample')) readSample(sample, baseTime, positions, speeds);

  speeds.sort(byTime);
  takeNearestSpeeds(positions, speeds);
  const clean = cleanPoints(positions.sort(byTime));
  if (clean.length < 2) throw tooFewPoints();
  return clean;
}

function readSample(sample: string, baseTime: number, positions: SpeedPoint[], speeds: SpeedSample[]): void {
  const utc = lireDate(textBetween(sample, 'UTC'));
  const seconds = elementNumber(sample, 'Time');
  // The sample's own UTC time goes first. Otherwise its seconds are added to the date in the
  // header, and without either the sample is dropped.
  const time = Number.isFinite(utc) ? utc : seconds === undefined ? Number.NaN : baseTime + seconds * 1000;
  if (Number.isNaN(time)) return;

  const type = textBetween(sample, 'SampleType');
  const speed = elementNumber(sample, 'Speed');
  // This comes before the check for a position, so a sample without one still gives its speed.
  if ((!type || type === 'periodic') && speed !== undefined && speed >= 0) speeds.push({ time, speed });

  const latitude = elementNumber(sample, 'Latitude');
  const longitude = elementNumber(sample, 'Longitude');
  if (latitude === undefined || longitude === undefined) return;
  // The log has radians: 0.8 becomes about 45.84°.
  const lat = (latitude * 180) / Math.PI;
  const lon = (longitude * 180) / Math.PI;
  if (Math.abs(lat) > 90 || Math.abs(lon) > 180) return;
  const gpsSpeed = elementNumber(sample, 'GPSSpeed');
  positions.push({
    lat,
    lon,
    time,
    dopplerSpeed: gpsSpeed !== undefined && gpsSpeed >= 0 ? gpsSpeed : null,
    sat: elementNumber(sample, 'NumberOfSatellites') ?? null,
    hdop: null,
  });
}

const NEAR_MS = 1500;

/** Gives each position the speed sample that is nearest in time, if one is near enough. */
function takeNearestSpeeds(positions: readonly SpeedPoint[], speeds: readonly SpeedSample[]): void {
  let cursor = 0;
  for (const position of positions) {
    // Moves to the last speed at or before the position. With speeds at 0, 1000 and 3000 ms and a
    // position at 2200, it stops at 1000; the one at 3000 is nearer (800 against 1200 ms) and is
    // taken.
    while (cursor + 1 < speeds.length && speeds[cursor + 1]!.time <= position.time) cursor++;
    const before = speeds[cursor];
    const after = speeds[cursor + 1];
    // Without any speed samples, the positions keep their GPSSpeed.
    if (!before) return;
    const apart = (sample: SpeedSample) => Math.abs(sample.time - position.time);
    const nearest = after && apart(after) < apart(before) ? after : before;
    // Replaces the GPSSpeed that readSample may have set.
    if (apart(nearest) <= NEAR_MS) position.dopplerSpeed = nearest.speed;
  }
}
