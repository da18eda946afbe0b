import { DAY_MS } from '../../base/calendarDays.ts';
import { toDate } from '../../base/dates.ts';
import { cacheGpxMetrics } from '../../library/list/metricsCache.ts';
import {
  getActivitiesMissingMetrics,
  getAllActivities,
  getAverageHeartRates,
} from '../../library/store/activityStore.ts';
import { phone } from '../../phone/phone.ts';
import { today } from '../../phone/today.ts';
import { loadHrProfile } from '../../watchconfig/wearer.ts';
import { type Readiness, readinessOf } from './readiness.ts';
import { getReportedFitness, includedShare, recentlyDoneNames } from './reportedFitness.ts';
import { computeLocalSeries, type FitnessPoint, WINDOW_DAYS } from './trainingLoad.ts';
import { intensityForLight, normalizeName, pickWorkouts, type WorkoutPick } from './workoutPicks.ts';

/** Everything that the coach knows about today. */
export interface CoachData {
  readiness: Readiness | null;
  /** The earliest day comes first. */
  chart: FitnessPoint[];
  picks: WorkoutPick[];
}

export const NO_COACH_DATA: CoachData = { readiness: null, chart: [], picks: [] };

/** Fitness and fatigue that are computed here need some weeks to settle. */
const LOCAL_CHART_DAYS = 42;
const LONGEST_PICK_MINUTES = 90;
/** Fitness is the load of an average day, rest days included. A workout may cost this many times as much. */
const MOST_OF_FITNESS = 3;

/** Combines fitness and fatigue from intervals.icu with the activities on this phone that it doesn't count. */
export async function loadCoachData(): Promise<CoachData> {
  const [reported, profile, activities] = await Promise.all([
    getReportedFitness(),
    loadHrProfile(),
    getAllActivities(),
  ]);
  const now = phone().clock.now();
  const heartRates = await averageHeartRates(now - WINDOW_DAYS * DAY_MS);
  const moves = activities.flatMap((row) => {
    const startMs = row.start_ms || toDate(row.date).getTime();
    if (Number.isNaN(startMs)) return [];
    const endMs = row.end_ms || startMs + row.duration_s * 1000;
    return {
      startMs,
      durationS: row.duration_s,
      avgHr: heartRates.get(row.id) ?? 0,
      name: row.activity_type,
      reportedShare: reported ? includedShare(reported, { startMs, endMs }, row.duration_s) : 0,
    };
  });
  const reportedDays = (reported?.days ?? []).filter(({ date }) => date <= today());
  const latest = reportedDays.at(-1);
  if (!moves.length && !latest) return NO_COACH_DATA;

  const { days, ctl, atl, freshness, rampPerWeek, hrMoves, durationMoves } = computeLocalSeries(
    moves,
    profile,
    now,
    reportedDays,
  );
  const all = days.map((date, i) => ({ date, fitness: ctl[i]!, fatigue: atl[i]! }));
  const chart = latest ? all : all.slice(-LOCAL_CHART_DAYS);
  const { fitness, fatigue } = chart.at(-1)!;
  const readiness = readinessOf({
    fitness,
    fatigue,
    freshness,
    rampPerWeek,
    ...(latest
      ? { basis: 'intervals', reportedUntil: latest.date }
      : { basis: 'local', hrMoves, durationMoves }),
  });
  const picks = pickWorkouts(
    intensityForLight(readiness.light),
    LONGEST_PICK_MINUTES,
    new Set(recentlyDoneNames(reported).map(normalizeName)),
    MOST_OF_FITNESS * fitness,
  );
  return { readiness, chart, picks };
}

/**
 * Returns average heart rates by activity. Also reads the files that the library hasn't read yet, and the library keeps
 * the results.
 */
async function averageHeartRates(sinceMs: number): Promise<Map<string, number>> {
  for (const activity of await getActivitiesMissingMetrics()) {
    if (toDate(activity.date).getTime() >= sinceMs) await cacheGpxMetrics(activity);
  }
  return getAverageHeartRates();
}
