import { base64ToBytes as strictBase64ToBytes } from '../../base/bytes.ts';
import { fitSportName, joinedSportName } from '../sports/fitSports.ts';
import { canonicalSportName } from '../sports/sportNames.ts';
import { FitFault, type FitMessageReader, isFit, walkFit } from './fitRecords.ts';
import { plainXml, visitPoints } from './gpxPoints.ts';
import { escapeXml, writeActivityGpx } from './gpxWriter.ts';
import { steadyClock } from './steadyClock.ts';

/** A record of a FIT file that has a position. */
export interface FitRecord {
  /** Milliseconds. */
  time: number;
  lat: number;
  lon: number;
  /** Metres per second. */
  speed: number | null;
  alt: number | null;
  hr: number | null;
  cad: number | null;
  /** Metres from the start. */
  dist: number | null;
}

export interface FitParseResult {
  records: FitRecord[];
  /** The library's name, by the sport that the sessions tell, or else the file's own name for it. */
  sport: string | null;
  /** Metres, as the device reckoned them. */
  distanceM: number | null;
  ascentM: number | null;
}

/** A fix for the speed analysis. */
export interface SpeedPoint {
  lat: number;
  lon: number;
  /** Milliseconds. */
  time: number;
  /** The device's own speed in metres per second. */
  dopplerSpeed: number | null;
  sat: number | null;
  hdop: number | null;
}

export interface HeartRateSummary {
  avg: number;
  max: number;
}

const FIT_EPOCH_MS = 631_065_600_000;
const DEGREES = 180 / 2 ** 31;
const SPORT = 12;
const SESSION = 18;
const RECORD = 20;
const SHORTEST_FIT = 14;

/** Three weeks without a pause. Far more would take all of the phone's memory. */
const MOST_POINTS = 2_000_000;

const tooFewPoints = () => new Error('not enough GPS points');
const orNull = (value: number): number | null => (Number.isNaN(value) ? null : value);

/** Walks the file's records; fails unless at least two of them have a position and a time. */
function readRecords(
  bytes: Uint8Array,
  fields: readonly number[],
  onPosition: (lat: number, lon: number, time: number, values: Float64Array) => void,
  others: Readonly<Record<number, FitMessageReader>> = {},
): void {
  if (bytes.length < SHORTEST_FIT || !isFit(bytes)) throw new Error('not a FIT file');
  let count = 0;
  const record: FitMessageReader = {
    fields: [253, 0, 1, ...fields],
    read(values) {
      const time = values[0]!;
      const lat = values[1]!;
      const lon = values[2]!;
      if (Number.isNaN(time + lat + lon)) return;
      if (++count > MOST_POINTS) throw new Error('too many GPS points');
      onPosition(lat * DEGREES, lon * DEGREES, FIT_EPOCH_MS + time * 1000, values);
    },
  };
  try {
    walkFit(bytes, { ...others, [RECORD]: record });
  } catch (error) {
    if (error instanceof FitFault) throw new Error(`corrupt FIT (${error.kind})`);
    throw error;
  }
  if (count < 2) throw tooFewPoints();
}

/** Adds up what each session tells of its length or ascent; none where the device reckoned none. */
function totalReader() {
  let total: number | null = null;
  return {
    add(metres: number) {
      if (!Number.isNaN(metres)) total = (total ?? 0) + metres;
    },
    total: () => total,
  };
}

/** The device's own ascent in metres; none without one, and for what is no FIT file. */
export function fitAscent(bytes: Uint8Array): number | null {
  const ascent = totalReader();
  try {
    walkFit(bytes, { [SESSION]: { fields: [22], read: (values) => ascent.add(values[0]!) } });
  } catch {
    // What was read so far counts.
  }
  return ascent.total();
}

/** A value that newer devices store in a wider field. */
const firstKnown = (wide: number, narrow: number) => (Number.isNaN(wide) ? narrow : wide);

export function parseFit(bytes: Uint8Array): FitParseResult {
  const records: FitRecord[] = [];
  const sessions: string[] = [];
  let ownName = '';
  const [distance, ascent] = [totalReader(), totalReader()];
  readRecords(
    bytes,
    [73, 6, 78, 2, 3, 4, 5],
    (lat, lon, time, values) => {
      records.push({
        time,
        lat,
        lon,
        speed: orNull(firstKnown(values[3]!, values[4]!) / 1000),
        alt: orNull(firstKnown(values[5]!, values[6]!) / 5 - 500),
        hr: orNull(values[7]!),
        cad: orNull(values[8]!),
        dist: orNull(values[9]! / 100),
      });
    },
    {
      [SPORT]: {
        fields: [],
        read(_, message) {
          ownName = message.text(3) || ownName;
        },
      },
      [SESSION]: {
        fields: [5, 6, 9, 22],
        read(values, message) {
          sessions.push(fitSportName(values[0]!, values[1]!) || canonicalSportName(message.text(110)));
          distance.add(values[2]! / 100);
          ascent.add(values[3]!);
        },
      },
    },
  );
  return {
    records,
    sport: joinedSportName(sessions) || canonicalSportName(ownName) || null,
    distanceM: distance.total(),
    ascentM: ascent.total(),
  };
}

export function fitToPoints(bytes: Uint8Array): SpeedPoint[] {
  const points: SpeedPoint[] = [];
  readRecords(bytes, [73, 6], (lat, lon, time, values) => {
    if (Math.abs(lat) > 90) return;
    const dopplerSpeed = orNull(firstKnown(values[3]!, values[4]!) / 1000);
    points.push({ lat, lon, time, dopplerSpeed, sat: null, hdop: null });
  });
  return points;
}

/** The records whose time makes sense, at the time when they were written; see `steadyClock`. */
export function withSteadyClock<T extends { time: number }>(records: readonly T[]): T[] {
  const { kept, times } = steadyClock(records.length, (i) => records[i]!.time);
  return kept.map((i, at) => {
    const record = records[i]!;
    return record.time === times[at] ? record : { ...record, time: times[at]! };
  });
}

/** The file as an activity of the library. */
export function fitToGpx(bytes: Uint8Array, name = 'Garmin dravik'): string {
  return writeActivityGpx({
    creator: 'Garmin dravik (from FIT)',
    name: escapeXml(name, /[&<]/g),
    points: withSteadyClock(parseFit(bytes).records).map(({ lat, lon, time, alt, speed, hr, cad }) => ({
      latitude: lat,
      longitude: lon,
      time: new Date(time).toISOString(),
      elevation: alt,
      speed,
      heartRate: hr,
      cadence: cad,
    })),
  });
}

const SPEED = /<(?:[A-Za-z0-9]+:)?speed>\s*([^<\s][^<]*)<\/(?:[A-Za-z0-9]+:)?speed>/;

/** In order of time. */
export function gpxToPoints(gpxText: string): SpeedPoint[] {
  const xml = plainXml(gpxText);
  const points: SpeedPoint[] = [];
  visitPoints(xml, (lat, lon, _, time, from, to) => {
    if (Number.isNaN(time)) return;
    const speed = Number.parseFloat(SPEED.exec(xml.slice(from, to))?.[1] ?? '');
    const dopplerSpeed = Number.isFinite(speed) && speed >= 0 ? speed : null;
    points.push({ lat, lon, time, dopplerSpeed, sat: null, hdop: null });
  });
  if (points.length < 2) throw tooFewPoints();
  return points.sort((one, other) => one.time - other.time);
}

/** Mean and highest of the believable heart rates; none without any. */
function heartRates() {
  let [sum, count, max] = [0, 0, 0];
  return {
    add(hr: number) {
      if (!(hr > 30 && hr < 250)) return;
      sum += hr;
      count++;
      max = Math.max(max, hr);
    },
    summary: (): HeartRateSummary | null => (count ? { avg: Math.round(sum / count), max } : null),
  };
}

export function fitHeartRate(bytes: Uint8Array): HeartRateSummary | null {
  const rates = heartRates();
  readRecords(bytes, [3], (_lat, _lon, _time, values) => rates.add(values[3]!));
  return rates.summary();
}

export function gpxHeartRate(gpxText: string): HeartRateSummary | null {
  const rates = heartRates();
  for (const [, text] of gpxText.matchAll(/<(?:[\w.-]+:)?hr>\s*(\d+)\s*<\/(?:[\w.-]+:)?hr>/g)) {
    rates.add(Number(text));
  }
  return rates.summary();
}

/** Takes what it can read: for file contents of uncertain origin. */
export function base64ToBytes(text: string): Uint8Array {
  const characters = text.replace(/[^A-Za-z0-9+/]/g, '');
  return strictBase64ToBytes(characters.length % 4 === 1 ? characters.slice(0, -1) : characters);
}
