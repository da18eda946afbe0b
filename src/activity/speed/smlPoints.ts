import type { SpeedPoint } from '../../library/formats/fitActivity.ts';

const DATE =
  /^(\d{4})-(\d{1,2})-(\d{1,2})[T ](\d{1,2}):(\d{1,2}):(\d{1,2})(?:[.,](\d*))?\s*(Z|[+-]\d{2}:?\d{2})?$/i;

/** The instant that a log's date text tells, in ms; without a zone it is the phone's local time. */
export function lireDate(text: string | null): number {
  if (text === null) return Number.NaN;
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
  const ms = Math.round(Number(`0.${match[7] || 0}`) * 1000);
  const zone = match[8];
  if (!zone) return new Date(year, month - 1, day, hour, minute, second, ms).getTime();
  const utc = Date.UTC(year, month - 1, day, hour, minute, second, ms);
  if (/z/i.test(zone)) return utc;
  const offset = (Number(zone.slice(1, 3)) * 60 + Number(zone.slice(-2))) * 60_000;
  return zone.startsWith('-') ? utc + offset : utc - offset;
}

/** The text of the first element of that name; null when it is missing or holds other elements. */
function tag(xml: string, name: string): string | null {
  const open = `<${name}>`;
  const start = xml.indexOf(open);
  if (start < 0) return null;
  const end = xml.indexOf(`</${name}>`, start);
  if (end < 0) return null;
  const content = xml.slice(start + open.length, end);
  return content.includes('<') ? null : content;
}

function lireNombre(text: string | null): number | null {
  const number = text === null ? Number.NaN : Number.parseFloat(text.trim());
  return Number.isFinite(number) ? number : null;
}

interface SpeedSample {
  time: number;
  speed: number;
}

const byTime = (a: { time: number }, b: { time: number }): number => a.time - b.time;

/** The positions of a watch's SML log, with the device's own speed where it measured one. */
export function readSmlPoints(xml: string): SpeedPoint[] {
  if (!xml.includes('<sml')) throw new Error('not an SML');
  const headerStart = xml.indexOf('<Header>');
  const header = headerStart < 0 ? '' : xml.slice(headerStart, xml.indexOf('</Header>', headerStart));
  const baseTime = lireDate(tag(header, 'DateTime'));
  const positions: SpeedPoint[] = [];
  const speeds: SpeedSample[] = [];
  for (const sample of samples(xml)) readSample(sample, baseTime, positions, speeds);

  speeds.sort(byTime);
  takeNearestSpeeds(positions, speeds);
  if (positions.length < 2) throw new Error('not enough GPS points');
  positions.sort(byTime);
  const rising = positions.filter(laterThanAllBefore());
  if (rising.length < 2) throw new Error('not enough GPS points');
  return rising;
}

function laterThanAllBefore(): (point: SpeedPoint) => boolean {
  let last = Number.NEGATIVE_INFINITY;
  return ({ time }) => {
    if (time <= last) return false;
    last = time;
    return true;
  };
}

function* samples(xml: string): Generator<string> {
  let at = 0;
  while (true) {
    const start = xml.indexOf('<Sample>', at);
    const end = start < 0 ? -1 : xml.indexOf('</Sample>', start);
    if (end < 0) return;
    yield xml.slice(start, end);
    at = end;
  }
}

function readSample(sample: string, baseTime: number, positions: SpeedPoint[], speeds: SpeedSample[]): void {
  const utc = lireDate(tag(sample, 'UTC'));
  const seconds = lireNombre(tag(sample, 'Time'));
  const time = Number.isFinite(utc) ? utc : seconds === null ? Number.NaN : baseTime + seconds * 1000;
  if (Number.isNaN(time)) return;

  const type = tag(sample, 'SampleType');
  const speed = lireNombre(tag(sample, 'Speed'));
  if ((!type || type === 'periodic') && speed !== null && speed >= 0) speeds.push({ time, speed });

  const latitude = lireNombre(tag(sample, 'Latitude'));
  const longitude = lireNombre(tag(sample, 'Longitude'));
  if (latitude === null || longitude === null) return;
  const lat = (latitude * 180) / Math.PI;
  const lon = (longitude * 180) / Math.PI;
  if (Math.abs(lat) > 90 || Math.abs(lon) > 180) return;
  const gpsSpeed = lireNombre(tag(sample, 'GPSSpeed'));
  positions.push({
    lat,
    lon,
    time,
    dopplerSpeed: gpsSpeed !== null && gpsSpeed >= 0 ? gpsSpeed : null,
    sat: lireNombre(tag(sample, 'NumberOfSatellites')),
    hdop: null,
  });
}

const NEAR_MS = 1500;

/** Gives each position the speed sample nearest to it in time, where one lies near. */
function takeNearestSpeeds(positions: readonly SpeedPoint[], speeds: readonly SpeedSample[]): void {
  let cursor = 0;
  for (const position of positions) {
    while (cursor + 1 < speeds.length && speeds[cursor + 1]!.time <= position.time) cursor++;
    const before = speeds[cursor];
    const after = speeds[cursor + 1];
    if (!before) return;
    const apart = (sample: SpeedSample) => Math.abs(sample.time - position.time);
    const nearest = after && apart(after) < apart(before) ? after : before;
    if (apart(nearest) <= NEAR_MS) position.dopplerSpeed = nearest.speed;
  }
}
