import { addDays, DAY_MS } from '../../base/calendarDays.ts';
import { toDate } from '../../base/dates.ts';
import { cacheGpxMetrics } from '../../library/list/metricsCache.ts';
import {
  getActivitiesMissingMetrics,
  getAllActivities,
  getAverageHeartRates,
} from '../../library/store/activityStore.ts';
import { firstText } from '../../phone/answers.ts';
import { phone } from '../../phone/phone.ts';
import { today } from '../../phone/today.ts';
import { withTimeout } from '../../phone/withTimeout.ts';
import { activitiesPath, intervalsRecords } from '../../services/intervalsClient.ts';
import { loadHrProfile } from '../../watchconfig/wearer.ts';
import { INTERVALS_PATIENCE_MS, knownWellness } from '../wellness/wellness.ts';
import { type Readiness, readinessOf } from './readiness.ts';
import { computeLocalSeries, type FitnessPoint, type ToldFitness, WINDOW_DAYS } from './trainingLoad.ts';
import { intensityForLight, normalizeName, pickWorkouts, type WorkoutPick } from './workoutPicks.ts';

/** All that the coach knows about today. */
export interface CoachData {
  readiness: Readiness | null;
  /** The earliest day first. */
  chart: FitnessPoint[];
  picks: WorkoutPick[];
}

export const NO_COACH_DATA: CoachData = { readiness: null, chart: [], picks: [] };

/** Fitness and fatigue are shown, and asked for, so many days back; reckoned here, they need some weeks to settle. */
export const CHART_DAYS = 90;
const LOCAL_CHART_DAYS = 42;
const LATELY_DAYS = 7;
const LONGEST_PICK_MINUTES = 90;
/** Fitness is the load of a usual day, with all days of rest. A workout may cost so many times as much. */
const MOST_OF_FITNESS = 3;

/** Names of the last days' activities on intervals.icu; none when they can't be read. */
export async function recentlyDoneNames(): Promise<string[]> {
  const path = activitiesPath(addDays(today(), -LATELY_DAYS));
  const asked = intervalsRecords(path, 'activities');
  const activities = await withTimeout(asked, INTERVALS_PATIENCE_MS, 'intervals.icu').catch(() => []);
  return activities.map(({ name }) => firstText(name));
}

/** The days for which intervals.icu has reckoned both values. */
async function toldFitness(): Promise<ToldFitness[]> {
  const told = await knownWellness();
  const [first, last] = [addDays(today(), -CHART_DAYS), today()];
  return (told?.days ?? []).flatMap(({ date, ctl, atl }) =>
    ctl === undefined || atl === undefined || date < first || date > last
      ? []
      : [{ date, fitness: ctl, fatigue: atl, atMs: told!.atMs }],
  );
}

/**
 * Fitness and fatigue as intervals.icu told them, and from the activities on this phone that it doesn't count. A workout
 * that was done lately comes again only when there is no other.
 */
export async function loadCoachData(doneLately: readonly string[] = []): Promise<CoachData> {
  const [told, profile, activities] = await Promise.all([toldFitness(), loadHrProfile(), getAllActivities()]);
  const now = phone().clock.now();
  const heartRates = await averageHeartRates(now - WINDOW_DAYS * DAY_MS);
  const moves = activities
    .map((row) => ({
      startMs: toDate(row.date).getTime(),
      durationS: row.duration_s,
      avgHr: heartRates.get(row.id) ?? 0,
      name: row.activity_type,
    }))
    .filter(({ startMs }) => !Number.isNaN(startMs));
  const latest = told.at(-1);
  if (!moves.length && !latest) return NO_COACH_DATA;

  const { days, ctl, atl, freshness, rampPerWeek, hrMoves, durationMoves } = computeLocalSeries(
    moves,
    profile,
    now,
    told,
  );
  const all = days.map((date, i) => ({ date, fitness: ctl[i]!, fatigue: atl[i]! }));
  const chart = latest ? all : all.slice(-LOCAL_CHART_DAYS);
  const { fitness, fatigue } = chart.at(-1)!;
  const readiness = readinessOf({
    fitness,
    fatigue,
    freshness,
    rampPerWeek,
    ...(latest ? { basis: 'intervals', toldTo: latest.date } : { basis: 'local', hrMoves, durationMoves }),
  });
  const picks = pickWorkouts(
    intensityForLight(readiness.light),
    LONGEST_PICK_MINUTES,
    new Set(doneLately.map(normalizeName)),
    MOST_OF_FITNESS * fitness,
  );
  return { readiness, chart, picks };
}

/** By activity. Files that the library hasn't read so far are read now, once for both. */
async function averageHeartRates(sinceMs: number): Promise<Map<string, number>> {
  for (const activity of await getActivitiesMissingMetrics()) {
    if (toDate(activity.date).getTime() >= sinceMs) await cacheGpxMetrics(activity);
  }
  return getAverageHeartRates();
}
