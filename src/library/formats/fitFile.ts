import { haversineM } from '../../base/geodesy.ts';
import { leastBy } from '../../base/lists.ts';
import { type CleanTrack, cleanTrack } from './cleanTrack.ts';
import {
  column,
  type FitMessages,
  keepRecords,
  latitudesOf,
  longitudesOf,
  type Records,
  rawColumn,
  readFitMessages,
} from './fitMessages.ts';
import { type Pause, startOf, TOP_SPEED, timerPauses, wholeSession } from './fitSessions.ts';
import { dropOutliers, dropSpikes, FASTEST_CLIMB } from './outliers.ts';

/**
 * The recording in a FIT file, without its errors. Start here to read such a file. `fitRecords` reads its bytes,
 * `fitFrames` finds out which of them belong to the recording, and `fitMessages` reads its fields. `fitActivity` turns
 * the result into an activity.
 */
export interface FitFile extends Omit<FitMessages, 'sessions'> {
  /** FIT seconds; 0 if no time is known. */
  start: number;
  /** The times during which the timer was stopped, in seconds since the start. */
  pauses: Pause[];
  /**
   * For the whole recording, even if it has several sports. What the device didn't write is worked out from the
   * records.
   */
  session: ReturnType<typeof wholeSession>;
}

/** Throws if nothing in the file can be read. */
export function readFitFile(bytes: Uint8Array): FitFile {
  const { sessions, ...file } = readFitMessages(bytes);
  const { records, events, laps, lengthMessages } = file;
  const timeOf = clean(records, !file.isWhole);
  for (const message of [...sessions, ...laps, ...lengthMessages]) message.start = timeOf(message.start);
  for (const event of events) event.time = timeOf(event.time);
  const distances = rawColumn(records, 'distance');
  dropWrongValues(records);
  joinDistances(distances);
  correctDistances(distances, records);
  const start = startOf(sessions, rawColumn(records, 'time'));
  const pauses = timerPauses(events, start);
  return { ...file, start, pauses, session: wholeSession(sessions, records, start, pauses) };
}

type TimeOf = (written: number | null) => number | null;

/**
 * Removes records with a wrong time, and positions where the device can't have been. Returns a function that corrects
 * the other times in the file.
 */
function clean(records: Records, isBroken: boolean): TimeOf {
  const written = column(records, 'time', 1 / 1000);
  const track = cleanTrack({
    times: written,
    latitudes: latitudesOf(records),
    longitudes: longitudesOf(records),
    isBroken,
  });
  const { kept, times, isPlaced } = track;
  keepRecords(records, kept);
  rawColumn(records, 'time').set(times.map((ms) => ms / 1000));
  const [lat, lon] = [rawColumn(records, 'lat'), rawColumn(records, 'lon')];
  for (let i = 0; i < kept.length; i++) if (!isPlaced[i]) lat[i] = lon[i] = Number.NaN;
  return timeCorrection(written, track);
}

/** If the clock was set during the recording, times from before that are shifted like the records from before it. */
function timeCorrection(written: Float64Array, { kept, times }: CleanTrack): TimeOf {
  const stretches: { from: number; to: number; shift: number }[] = [];
  kept.forEach((i, at) => {
    const [from, last] = [written[i]!, stretches.at(-1)];
    const shift = times[at]! - from;
    if (last?.shift === shift) last.to = from;
    else stretches.push({ from, to: from, shift });
  });
  if (!stretches.some(({ shift }) => shift)) return (time) => time;
  return (time) => {
    if (time === null) return null;
    const ms = time * 1000;
    const awayFrom = ({ from, to }: { from: number; to: number }) => Math.max(from - ms, ms - to);
    return (ms + leastBy(stretches, awayFrom)!.shift) / 1000;
  };
}

/** The distances from position to position, in centimetres, for a device that gives none. */
function measuredDistances(records: Records): Float64Array {
  const [lat, lon] = [latitudesOf(records), longitudesOf(records)];
  const distances = new Float64Array(records.count).fill(Number.NaN);
  let last = -1;
  for (let i = 0; i < distances.length; i++) {
    if (Number.isNaN(lat[i]! + lon[i]!)) continue;
    distances[i] =
      last < 0 ? 0 : distances[last]! + haversineM(lat[last]!, lon[last]!, lat[i]!, lon[i]!) * 100;
    last = i;
  }
  return distances;
}

/** Centimetres a second. Nobody keeps this up, except in a plane. */
const TOO_FAST = 5000;

const lastOf = (distances: Float64Array): number =>
  distances.findLast((distance) => !Number.isNaN(distance)) ?? 0;

/** Uses the distances between the positions if the device gives none, or if its own are impossible in that time. */
function correctDistances(distances: Float64Array, records: Records): void {
  const times = rawColumn(records, 'time');
  const isTooFast = lastOf(distances) > TOO_FAST * (times.at(-1)! - times[0]! + 60);
  if (!isTooFast && !distances.every(Number.isNaN)) return;
  const measured = measuredDistances(records);
  if (!isTooFast || lastOf(distances) > 3 * lastOf(measured)) distances.set(measured);
}

/**
 * The highest possible value, and the most that it can change in a second, in the units of the file. A sensor or a
 * damaged file may write anything.
 */
const LIMITS = {
  hr: { most: 250, change: 40 },
  power: { most: 4000, change: 4000 },
  speed: { most: TOP_SPEED, change: 20_000 },
  fineSpeed: { most: TOP_SPEED, change: 20_000 },
  // 13 km: as high as planes fly.
  altitude: { most: 67_500, change: FASTEST_CLIMB * 5 },
  fineAltitude: { most: 67_500, change: FASTEST_CLIMB * 5 },
};

/** A device may correct its distance by this many centimetres. */
const CORRECTION = 2000;

function dropWrongValues(records: Records): void {
  const times = column(records, 'time', 1 / 1000);
  for (const [name, { most, change }] of Object.entries(LIMITS)) {
    const values = rawColumn(records, name as keyof typeof LIMITS);
    for (let i = 0; i < values.length; i++) if (values[i]! > most) values[i] = Number.NaN;
    dropSpikes(values, times, change);
  }
  const distances = rawColumn(records, 'distance');
  dropOutliers(distances, (at, before) => {
    const [distance, last] = [distances[at]!, distances[before]!];
    const seconds = Math.max(1, (times[at]! - times[before]!) / 1000);
    return distance > last + TOO_FAST * seconds || distance < Math.max(last - CORRECTION, last / 2);
  });
}

/** Joins the distances of a triathlon, so that they never shrink. Some devices start again at 0 in each sport. */
function joinDistances(distances: Float64Array): void {
  let [before, last] = [0, 0];
  for (let i = 0; i < distances.length; i++) {
    const distance = distances[i]!;
    if (Number.isNaN(distance)) continue;
    // If the device only corrects itself, the distance shrinks just a little.
    if (distance < (last - before) / 2) before = last;
    last = Math.max(last, before + distance);
    distances[i] = last;
  }
}
