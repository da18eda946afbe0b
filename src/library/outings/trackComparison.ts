import { sameBytes } from '../../base/bytes.ts';
import { MINUTE_MS } from '../../base/calendarDays.ts';
import { haversineM } from '../../base/geodesy.ts';
import {
  extractGpxMetadata,
  type GpxMetadata,
  parseTrackPoints,
  parseTrackTexts,
  type TrackPoint,
} from '../formats/activityGpx.ts';
import { type FitFile, readFitFile } from '../formats/fitFile.ts';
import { column, rawColumn } from '../formats/fitMessages.ts';
import { countOf } from '../formats/gpxSensors.ts';
import { kindOfSport } from '../sports/sportNames.ts';

/** Reads the files of a recording, to compare it with others. This takes a while, so call it through `readTrack`. */

export interface RecordingFiles {
  /** The text of the track file. */
  gpx: string;
  /** The device's own file. */
  fit?: Uint8Array | null;
  hasSml?: boolean;
}

export interface TrackByMinute {
  /** Times of the first position, of the one at each full minute, and of the last. */
  times: number[];
  /** NaN while the device was off. */
  latitudes: number[];
  longitudes: number[];
  sensors: ('heartRate' | 'cadence' | 'power')[];
}

const isTimed = ({ timestamp }: TrackPoint): boolean => timestamp > 0;

/** Null without positions or times. */
export function trackByMinute({ gpx, fit }: RecordingFiles): TrackByMinute | null {
  const points = parseTrackPoints(gpx).filter(isTimed);
  const [first, last] = [points[0], points.at(-1)];
  if (!first || !last) return null;
  const sensors = countSensors(gpx, readFit(fit));
  const track: TrackByMinute = {
    times: [],
    latitudes: [],
    longitudes: [],
    sensors: (['heartRate', 'cadence', 'power'] as const).filter((sensor) => sensors[sensor]),
  };
  const add = (time: number, lat: number, lon: number) => {
    track.times.push(time);
    track.latitudes.push(lat);
    track.longitudes.push(lon);
  };
  add(first.timestamp, first.lat, first.lon);
  let minute = (Math.floor(first.timestamp / MINUTE_MS) + 1) * MINUTE_MS;
  let before = first;
  for (const point of points) {
    for (; minute < point.timestamp; minute += MINUTE_MS) {
      const share = (minute - before.timestamp) / (point.timestamp - before.timestamp);
      const between = (one: number, other: number) =>
        point.isStart ? Number.NaN : one + (other - one) * share;
      add(minute, between(before.lat, point.lat), between(before.lon, point.lon));
    }
    before = point;
  }
  add(last.timestamp, last.lat, last.lon);
  return track;
}

function readFit(fit: Uint8Array | null | undefined): FitFile | null {
  try {
    return fit ? readFitFile(fit) : null;
  } catch {
    return null;
  }
}

/** The names of the sensors in FIT files. */
const SENSORS = { heartRate: 'hr', cadence: 'cadence', power: 'power', temperature: 'temperature' } as const;
type Sensor = keyof typeof SENSORS;

/** How many values there are of each sensor, in the file that has more of them. */
const countSensors = (gpx: string, fit: FitFile | null) =>
  Object.fromEntries(
    Object.entries(SENSORS).map(([sensor, name]) => {
      const inFit = fit ? rawColumn(fit.records, name).filter((value) => value >= 0).length : 0;
      return [sensor, Math.max(inFit, countOf(gpx, sensor as Sensor))];
    }),
  ) as Record<Sensor, number>;

/**
 * Finds which of two recordings contains all of the other. Both then come from one device: one is a copy, was cut, or
 * was read while the device was still recording. If each contains the other, the undamaged one wins, then the one with
 * more positions, then the first.
 */
export function findWhole(first: RecordingFiles, second: RecordingFiles): 'first' | 'second' | 'neither' {
  // For instance when a watch gives all of its logs again.
  const isSameFit = first.fit && second.fit ? sameBytes(first.fit, second.fit) : !second.fit;
  if (first.gpx === second.gpx && isSameFit && (first.hasSml || !second.hasSml)) return 'first';
  const [one, other] = [read(first), read(second)];
  const [isFirst, isSecond] = [contains(one, other), contains(other, one)];
  if (isFirst && isSecond) return isBetterCopy(other, one) ? 'second' : 'first';
  return isFirst ? 'first' : isSecond ? 'second' : 'neither';
}

interface ReadFiles extends RecordingFiles {
  read: FitFile | null;
  points: readonly TrackPoint[];
  /** How many values it has of each kind that some programs leave out. */
  counts: readonly number[];
  summary: GpxMetadata;
}

function read(files: RecordingFiles): ReadFiles {
  const fit = readFit(files.fit);
  const { points: all, texts } = parseTrackTexts(files.gpx);
  const points = all.filter(isTimed);
  const summary = extractGpxMetadata(files.gpx, points);
  const counts = [
    // Only from the points that count: the file may contain its track twice.
    ...Object.values(countSensors(texts.join(''), fit)),
    points.filter(({ noElevation }) => !noElevation).length,
    fit?.laps.length ?? 0,
    fit?.lengthMessages.length ?? 0,
  ];
  return { ...files, read: fit, points, summary, counts };
}

function isBetterCopy(one: ReadFiles, other: ReadFiles): boolean {
  const isSound = ({ read }: ReadFiles) => read?.isWhole !== false;
  return isSound(one) === isSound(other) ? one.points.length > other.points.length : isSound(one);
}

/** Near the end of a truncated file, points may have been dropped as wrong in one of the two files. */
const EDGE_MS = 60_000;
const MOST_OF_IT = 0.95;

function contains(whole: ReadFiles, part: ReadFiles): boolean {
  if ((part.fit && !whole.fit) || (part.hasSml && !whole.hasSml)) return false;
  if (part.counts.some((count, at) => whole.counts[at]! < count * MOST_OF_IT)) return false;
  // The swim of a triathlon stays a swim.
  const [kind, partKind] = [whole, part].map(({ summary }) => kindOfSport(summary.activityType));
  if (partKind && kind !== partKind && [kind, partKind].includes('several')) return false;
  if (part.points.length) return containsPlaces(whole.points, part.points);
  if (whole.points.length) return false;
  return whole.read && part.read
    ? containsValues(whole.read, part.read)
    : hasSameFigures(whole.summary, part.summary);
}

/** Whether each moment is found, except for a few at the edges. `isFound` is called in order. */
function isEachFound(times: ArrayLike<number>, isFound: (at: number) => boolean): boolean {
  let missing = 0;
  for (let at = 0; at < times.length; at++) {
    if (isFound(at)) continue;
    missing++;
    const isEdge = times[at]! - times[0]! < EDGE_MS || times[times.length - 1]! - times[at]! < EDGE_MS;
    if (!isEdge) return false;
  }
  return missing * 10 < times.length;
}

const SAME_PLACE_M = 1;
const SECOND_MS = 1000;

/** Whether each position is found at the same second. Some files cut off the fraction of a second. */
function containsPlaces(whole: readonly TrackPoint[], part: readonly TrackPoint[]): boolean {
  let from = 0;
  return isEachFound(
    part.map(({ timestamp }) => timestamp),
    (i) => {
      const { timestamp, lat, lon } = part[i]!;
      while (from < whole.length && whole[from]!.timestamp <= timestamp - SECOND_MS) from++;
      for (let at = from; at < whole.length && whole[at]!.timestamp < timestamp + SECOND_MS; at++) {
        const other = whole[at]!;
        if (haversineM(lat, lon, other.lat, other.lon) <= SAME_PLACE_M) return true;
      }
      return false;
    },
  );
}

/**
 * The allowed differences in metres, beats and watts. Beats alone prove nothing, because two devices may use the same
 * strap.
 */
const MOST_APART = [SAME_PLACE_M, 0, 0];

/**
 * For indoor recordings, which have no positions. The metres, heart rate and watts of each second identify a recording
 * just as well.
 */
function containsValues(whole: FitFile, part: FitFile): boolean {
  const valuesOf = ({ records }: FitFile) => [
    column(records, 'distance', 100),
    column(records, 'hr'),
    column(records, 'power'),
  ];
  const [all, some] = [valuesOf(whole), valuesOf(part)];
  const places = new Map([...rawColumn(whole.records, 'time')].map((second, at) => [second, at]));
  const times = column(part.records, 'time', 1 / SECOND_MS);
  const hasAny = some.some((values) => values.some((value) => value > 0));
  return (
    hasAny &&
    isEachFound(times, (i) => {
      const at = places.get(times[i]! / SECOND_MS);
      return (
        at !== undefined &&
        some.every(
          (values, sensor) => !(Math.abs(values[i]! - (all[sensor]![at] || 0)) > MOST_APART[sensor]!),
        )
      );
    })
  );
}

/**
 * For recordings that are only a summary. Nobody starts two devices in the same second and covers the same metres with
 * both.
 */
function hasSameFigures(one: GpxMetadata, other: GpxMetadata): boolean {
  const isNear = (a: number, b: number, most: number) => Math.abs(a - b) <= most;
  return (
    isNear(Date.parse(one.date), Date.parse(other.date), SECOND_MS) &&
    isNear(one.durationS, other.durationS, 1) &&
    isNear(one.distanceM, other.distanceM, SAME_PLACE_M)
  );
}
