import { HOUR_MS } from '../../base/calendarDays.ts';
import type { Sample, SportKind } from '../generator/activities.ts';
import { toFit } from '../generator/encodeFit.ts';
import { type PlainGpxOptions, plainGpx } from '../generator/encodeGpx.ts';
import { activityOf, newLog, type WatchLog } from '../watch/watchLogs.ts';

/** What a handheld has recorded, and how its files contain it. */
export interface HandheldLogs {
  /** Parts of the log that were moved to the archive, and one planned track. */
  tracks: ArchivedTrack[];
  /** The log since it was last cleared. The latest outings are in no other file. */
  running: WatchLog[];
  /** Parts of the log that the owner saved, possibly with several days in one file. */
  saved: SavedLog[];
  /** Outings that were recorded as activities, on models that do so. */
  activities: WatchLog[];
}

export interface ArchivedTrack {
  fileName: string;
  log: WatchLog;
  form: PlainGpxOptions;
}

export interface SavedLog {
  fileName: string;
  logs: WatchLog[];
  savedMs: number;
}

/** Files by their path below the drive's folder "Garmin". */
export type HandheldFiles = Map<string, () => string | Uint8Array>;

const EVERY_S = 5;
/** After a gap this long, the device was switched off in between, and continues in a new track. */
const OFF_MS = 300_000;
const maker = { manufacturer: 1, product: 3290, serial: 3394512077 };

export function recordedFiles(model: string, logs: HandheldLogs): HandheldFiles {
  const { tracks, running, saved, activities } = logs;
  const files: HandheldFiles = new Map();
  if (running.length) files.set('GPX/Current/Current.gpx', () => runningLog(model, running));
  for (const { fileName, log, form } of tracks)
    files.set(`GPX/Archive/${fileName}`, () => archived(model, log, form));
  for (const log of saved) files.set(`GPX/${log.fileName}`, () => savedLog(model, log));
  for (const log of activities)
    files.set(`Activities/${fileTime(log.startMs)}.fit`, () => toFit(activityOf(log), maker));
  return files;
}

const recordedBy = (log: WatchLog) => activityOf(log).samples.filter((_, i) => i % EVERY_S === 0);

const [, ...MONTHS] = '-JAN-FEB-MAR-APR-MAY-JUN-JUL-AUG-SEP-OCT-NOV-DEC'.split('-');
/** "12-SEP-26". */
export function deviceDay(ms: number): string {
  const [year = '', month, day] = new Date(ms).toISOString().slice(0, 10).split('-');
  return `${day}-${MONTHS[Number(month) - 1]}-${year.slice(2)}`;
}
/** "2026-09-12 08.14.33". */
export const fileTime = (ms: number): string =>
  new Date(ms).toISOString().slice(0, 19).replace('T', ' ').replaceAll(':', '.');

function runningLog(model: string, logs: readonly WatchLog[]): string {
  const stretches: Sample[][] = [];
  for (const sample of logs.flatMap(recordedBy)) {
    const last = stretches.at(-1)?.at(-1);
    if (last && sample.timeMs - last.timeMs < OFF_MS) stretches.at(-1)!.push(sample);
    else stretches.push([sample]);
  }
  const named = stretches.map((segment) => ({
    name: `Current Track: ${deviceDay(segment[0]!.timeMs)}`,
    segments: [segment],
  }));
  return plainGpx(model, activityOf(logs.at(-1)!).endMs, named);
}

const archived = (model: string, log: WatchLog, { name = deviceDay(log.startMs), times }: PlainGpxOptions) =>
  plainGpx(model, activityOf(log).endMs, [{ name, times, segments: [recordedBy(log)] }]);

/** Everything is in one segment, even if it covers several days. */
const savedLog = (model: string, { logs, savedMs }: SavedLog): string =>
  plainGpx(model, savedMs, [
    {
      name: deviceDay(savedMs),
      segments: [logs.flatMap(recordedBy).filter(({ timeMs }) => timeMs < savedMs)],
    },
  ]);

/** The owner's shortest rest between two outings. */
const REST_MS = 5 * HOUR_MS;

/** Generates an outing that ended by `endMs`, with some hours between it and every other one. */
export function newOuting(
  sport: SportKind,
  seed: number,
  endMs: number,
  others: readonly WatchLog[] = [],
): WatchLog {
  let log = newLog(sport, seed, endMs);
  for (const other of [...others].sort((a, b) => b.startMs - a.startMs)) {
    const isClose =
      log.startMs < activityOf(other).endMs + REST_MS && activityOf(log).endMs + REST_MS > other.startMs;
    if (isClose) log = newLog(sport, seed, other.startMs - REST_MS);
  }
  return log;
}

const uniqueStarts = (logs: readonly WatchLog[]) => new Set(logs.map(({ startMs }) => startMs)).size;

/** Counts each outing once, however many files contain it. */
export const outingCount = ({ tracks, running, saved, activities }: HandheldLogs): number =>
  uniqueStarts([
    ...tracks.filter(({ form }) => form.times !== false).map(({ log }) => log),
    ...running,
    ...saved.flatMap(({ logs }) => logs),
    ...activities,
  ]);
