import { base64ToBytes as strictBase64ToBytes } from '../../base/bytes.ts';
import { extremes } from '../../base/lists.ts';
import { FIT_EPOCH_S } from './fitBytes.ts';
import { type FitFile, readFitFile } from './fitFile.ts';
import { altitudesOf, column, latitudesOf, longitudesOf, speedsOf } from './fitMessages.ts';
import { FitFault, isFit } from './fitRecords.ts';
import { reachedInPauses } from './fitSessions.ts';
import { type DeviceSummary, escapeXml, writeActivityGpx } from './gpxWriter.ts';
import { type HeartRateSummary, heartRateSummary } from './heartRates.ts';
import { inOnePiece, type SpeedPoint, tooFewPoints } from './speedPoints.ts';

/** A record with a position in a FIT file. */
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
  /** The device got here during a pause. */
  isStart?: boolean;
}

export interface FitParseResult {
  records: FitRecord[];
  /** The library's name for the sport of the sessions, or else the file's own name for it. */
  sport: string | null;
  /** Milliseconds. The device may have started before its first position. */
  startMs: number;
  /** The device's own values. */
  summary: DeviceSummary;
  /** False for a truncated file. */
  isWhole: boolean;
  /** A course: a route to follow, with times that its planner made up. */
  isPlanned: boolean;
}

const SHORTEST_FIT = 14;
const COURSE = 6;

const orNull = (value: number): number | null => (Number.isNaN(value) ? null : value);

/** Throws if the file has fewer than two positions. */
export function parseFit(bytes: Uint8Array): FitParseResult {
  const file = parseAnyFit(bytes);
  if (file.records.length < 2) throw tooFewPoints();
  return file;
}

/** Also reads an activity without positions, such as an indoor ride. */
export function parseAnyFit(bytes: Uint8Array): FitParseResult {
  const { id, records: table, start, pauses, session, sport, isWhole } = read(bytes);
  const time = column(table, 'time');
  const [lat, lon] = [latitudesOf(table), longitudesOf(table)];
  const [speed, alt] = [speedsOf(table), altitudesOf(table)];
  const [hr, cad] = [column(table, 'hr'), column(table, 'cadence')];
  const dist = column(table, 'distance', 100);
  const placeAt = (i: number) => (Number.isNaN(lat[i]!) ? null : { lat: lat[i]!, lon: lon[i]! });
  const reached = reachedInPauses(pauses, column(table, 'time', 1, start), placeAt);
  const records: FitRecord[] = [];
  for (let i = 0; i < table.count; i++) {
    if (Number.isNaN(lat[i]!)) continue;
    records.push({
      time: fitMs(time[i]!),
      lat: lat[i]!,
      lon: lon[i]!,
      speed: orNull(speed[i]!),
      alt: orNull(alt[i]!),
      hr: orNull(hr[i]!),
      cad: orNull(cad[i]!),
      dist: orNull(dist[i]!),
      ...(reached.has(i) && { isStart: true }),
    });
  }
  const heights = extremes(alt);
  return {
    records,
    sport: sport || null,
    startMs: fitMs(start),
    summary: { ...deviceSummary(session), max_altitude: heights && Math.round(heights[1]) },
    isWhole,
    isPlanned: id?.type === COURSE,
  };
}

const fitMs = (seconds: number): number => (FIT_EPOCH_S + seconds) * 1000;

function read(bytes: Uint8Array): FitFile {
  if (bytes.length < SHORTEST_FIT || !isFit(bytes)) throw new Error('not a FIT file');
  try {
    return readFitFile(bytes);
  } catch (error) {
    if (error instanceof FitFault) throw new Error('corrupt FIT (undefined message)');
    throw error;
  }
}

/** The device's own ascent in metres; null if there is none, or if this isn't a FIT file. */
export function fitAscent(bytes: Uint8Array): number | null {
  try {
    return read(bytes).session.ascent ?? null;
  } catch {
    return null;
  }
}

export const fitToPoints = (bytes: Uint8Array): SpeedPoint[] =>
  inOnePiece(
    parseFit(bytes).records.map(({ lat, lon, time, speed }) => ({
      lat,
      lon,
      time,
      dopplerSpeed: speed,
      sat: null,
      hdop: null,
    })),
  );

export const fitHeartRate = (bytes: Uint8Array): HeartRateSummary | null =>
  heartRateSummary(parseFit(bytes).records.map(({ hr }) => hr ?? 0));

/** The device's own values, in the units of an activity's GPX file. */
function deviceSummary(session: FitFile['session']): DeviceSummary {
  const { elapsed, timer, distance, fineTopSpeed, topSpeed } = session;
  const scaled = (value: number | null | undefined, factor: number) => value && Math.round(value * factor);
  return {
    duration: scaled(elapsed, 1 / 1000),
    moving_time: scaled(timer, 1 / 1000),
    // Rounded to the decimetre, so that it shows the same kilometres as the device.
    distance: distance && Math.round(distance / 10) / 10,
    ascent: session.ascent,
    descent: session.descent,
    energy: session.calories,
    avg_hr: session.hr,
    max_hr: session.topHr,
    avg_cadence: session.cadence,
    max_cadence: session.topCadence,
    max_speed: scaled(fineTopSpeed ?? topSpeed, 3.6),
  };
}

/** Converts the file to the GPX of an activity in the library. */
export const fitToGpx = (bytes: Uint8Array, name = 'Garmin dravik'): string =>
  parsedFitToGpx(parseFit(bytes), name);

/** In FIT seconds. Smaller times count from the moment when the device was switched on. */
const FIRST_ABSOLUTE_S = 0x10000000;

/** `creator`: the program and the device, as the file names them. */
export function parsedFitToGpx(
  { records, sport, startMs, summary }: FitParseResult,
  name: string,
  creator = 'Garmin dravik (from FIT)',
): string {
  const knowsTime = startMs >= fitMs(FIRST_ABSOLUTE_S);
  return writeActivityGpx({
    creator,
    name: escapeXml(name, /[&<]/g),
    sport,
    startMs: knowsTime ? startMs : undefined,
    summary,
    points: records.map(({ lat, lon, time, alt, speed, hr, cad, isStart }) => ({
      lat,
      lon,
      time: knowsTime ? new Date(time).toISOString() : '',
      elevation: alt,
      speed,
      heartRate: hr,
      cadence: cad,
      isStart,
    })),
  });
}

/** Decodes whatever it can, for file contents of uncertain origin. */
export function base64ToBytes(text: string): Uint8Array {
  const characters = text.replace(/[^A-Za-z0-9+/]/g, '');
  return strictBase64ToBytes(characters.length % 4 === 1 ? characters.slice(0, -1) : characters);
}
