import { HOUR_MS } from '../../base/calendarDays.ts';
import type { Sample, SportKind } from '../generator/activities.ts';
import { toFit } from '../generator/encodeFit.ts';
import { type PlainGpxOptions, plainGpx } from '../generator/encodeGpx.ts';
import { activityOf, newLog, type WatchLog } from '../watch/watchLogs.ts';

/** What a handheld recorded, and the files in which that stands on its drive. */
export interface HandheldLogs {
  /** Parts of the log that were moved to the archive, and a planned way among them. */
  tracks: ArchivedTrack[];
  /** The log since it was last cleared: the latest outings stand nowhere else. */
  running: WatchLog[];
  /** What its owner saved of the log, on whatever days that was. */
  saved: SavedLog[];
  /** Recorded as activities, by models that do so. */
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

/** By path below the drive's folder "Garmin". */
export type HandheldFiles = Map<string, () => string | Uint8Array>;

const EVERY_S = 5;
/** The device was switched off, and goes on in another track. */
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

/** All in one segment, however many days lie in it. */
const savedLog = (model: string, { logs, savedMs }: SavedLog): string =>
  plainGpx(model, savedMs, [
    {
      name: deviceDay(savedMs),
      segments: [logs.flatMap(recordedBy).filter(({ timeMs }) => timeMs < savedMs)],
    },
  ]);

/** Between two outings of its owner. */
const REST_MS = 5 * HOUR_MS;

/** An outing that ended by `endMs`, some hours apart from every other one. */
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

/** Each outing once, in however many files it stands. */
export const outingCount = ({ tracks, running, saved, activities }: HandheldLogs): number =>
  uniqueStarts([
    ...tracks.filter(({ form }) => form.times !== false).map(({ log }) => log),
    ...running,
    ...saved.flatMap(({ logs }) => logs),
    ...activities,
  ]);
