import { DAY_MS } from '../../base/calendarDays.ts';
import { oncePer } from '../../base/oncePer.ts';
import { type GeneratedActivity, generateActivity, type SportKind } from '../generator/activities.ts';
import { seeded } from '../generator/random.ts';

/** An activity as the watch remembers it. Its samples follow from the seed. */
export interface WatchLog {
  sport: SportKind;
  seed: number;
  startMs: number;
  minutes: number;
  synced: boolean;
  /** How much of the activity has been recorded so far. By default, all of it. */
  recordedMs?: number;
}

const usualMinutes: Record<SportKind, number> = {
  run: 42,
  trailRun: 68,
  ride: 82,
  indoorRide: 45,
  hike: 95,
  poolSwim: 40,
  openWaterSwim: 28,
  windsurf: 60,
  sail: 75,
};

/** The moving time plus the longest pauses. */
const spanMs = ({ sport, minutes }: Pick<WatchLog, 'sport' | 'minutes'>) =>
  (minutes + (sport === 'hike' ? 45 : 9)) * 60000;

/** Creates an activity that ended at `endMs`, or earlier if the owner was busy with another one then. */
export function newLog(
  sport: SportKind,
  seed: number,
  endMs: number,
  others: readonly WatchLog[] = [],
): WatchLog {
  const minutes = Math.round(usualMinutes[sport] * seeded(`length ${sport} ${seed}`).between(0.8, 1.2));
  const lengthMs = spanMs({ sport, minutes });
  let startMs = Math.floor(endMs / 1000) * 1000 - lengthMs;
  for (const other of [...others].sort((a, b) => b.startMs - a.startMs)) {
    const overlaps = startMs < other.startMs + spanMs(other) && startMs + lengthMs > other.startMs;
    if (overlaps) startMs = other.startMs - lengthMs;
  }
  return { sport, seed, startMs, minutes, synced: false };
}

/** The owner's recent activities: one every other day, the last one yesterday. */
export function earlierLogs(sports: readonly SportKind[], serial: string, nowMs: number): WatchLog[] {
  const random = seeded(serial);
  return sports.map((sport, i) => {
    const day = Math.floor(nowMs / DAY_MS) - 1 - 2 * (sports.length - 1 - i);
    return newLog(sport, random.whole(1, 9999), day * DAY_MS + random.whole(9 * 60, 18 * 60) * 60000 + 11000);
  });
}

/** Kept because the app reads each activity in several formats, one after the other. */
const wholeActivity = oncePer(({ sport, seed, startMs, minutes }: WatchLog) =>
  generateActivity(sport, seed, { startMs, minutes }),
);

export function activityOf(log: WatchLog): GeneratedActivity {
  const activity = wholeActivity(log);
  return log.recordedMs === undefined ? activity : beginningOf(activity, log.startMs + log.recordedMs);
}

function beginningOf(activity: GeneratedActivity, endMs: number): GeneratedActivity {
  const isBefore = ({ fromMs }: { fromMs: number }) => fromMs < endMs;
  const upTo = <T extends { toMs: number }>(span: T): T => ({ ...span, toMs: Math.min(span.toMs, endMs) });
  const samples = activity.samples.filter(({ timeMs }) => timeMs <= endMs);
  const laps = activity.laps.filter(isBefore).map(upTo);
  const before = laps.slice(0, -1).reduce((metres, lap) => metres + lap.distanceM, 0);
  return {
    ...activity,
    endMs,
    samples,
    pauses: activity.pauses.filter(isBefore).map(upTo),
    laps: laps.map((lap, at) =>
      at < laps.length - 1 ? lap : { ...lap, distanceM: samples.at(-1)!.distanceM - before },
    ),
    lengths: activity.lengths.filter(isBefore).map(upTo),
  };
}

/** The log's start time, in the form that the app uses as the ID. */
export const logId = ({ startMs }: WatchLog): string =>
  new Date(startMs).toISOString().replace(/[-:]/g, '').slice(0, 15);
