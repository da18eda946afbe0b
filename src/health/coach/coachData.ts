import { messageOf } from '../../app/errors.ts';
import { addDays, DAY_MS } from '../../base/calendarDays.ts';
import { toDate } from '../../base/dates.ts';
import { either } from '../../base/language.ts';
import { cacheGpxMetrics } from '../../library/list/metricsCache.ts';
import { recordingOf } from '../../library/outings/sameOuting.ts';
import {
  getActivitiesMissingMetrics,
  getAllActivities,
  getAverageHeartRates,
} from '../../library/store/activityStore.ts';
import { firstText } from '../../phone/answers.ts';
import { sleep } from '../../phone/clock.ts';
import { phone } from '../../phone/phone.ts';
import { today } from '../../phone/today.ts';
import { withTimeout } from '../../phone/withTimeout.ts';
import {
  activitiesPath,
  getIntervalsIcuCredentials,
  intervalsRecords,
} from '../../services/intervalsClient.ts';
import { loadHrProfile } from '../../watchconfig/wearer.ts';
import { fetchWellness, knownWellness, staleText } from '../wellness/wellness.ts';
import { type Readiness, readinessOf } from './readiness.ts';
import {
  computeLocalSeries,
  type FitnessPoint,
  steepestWeek,
  type ToldFitness,
  WINDOW_DAYS,
} from './trainingLoad.ts';
import { intensityForLight, normalizeName, pickWorkouts, type WorkoutPick } from './workoutPicks.ts';

/** All that the coach knows about today. */
export interface CoachData {
  readiness: Readiness | null;
  /** The earliest day first. */
  chart: FitnessPoint[];
  picks: WorkoutPick[];
}

export const NO_COACH_DATA: CoachData = { readiness: null, chart: [], picks: [] };

const LATELY_DAYS = 7;
const LONGEST_PICK_MINUTES = 90;
const LOCAL_CHART_DAYS = 42;
/** Fitness is the load of a usual day, with all days of rest. A workout may cost so many times as much. */
const MOST_OF_FITNESS = 3;

const INTERVALS_LIMIT_MS = 15_000;
/** Mostly the service answers sooner, and the phone's own figures would only flash up. */
const PATIENCE_MS = 500;

export interface CoachAnswer {
  data: CoachData;
  /** Whether an account at intervals.icu is connected. */
  isConnected: boolean;
  /** Why its figures are missing all the same. */
  trouble: string;
}

/**
 * Fitness and fatigue as intervals.icu tells them, and from the activities on this phone for the days that it hasn't told.
 * What is known here comes at once when the service takes its time.
 */
export async function loadCoachData(
  days = 90,
  onWaiting: (answer: CoachAnswer) => void = () => {},
): Promise<CoachAnswer> {
  const isConnected = (await getIntervalsIcuCredentials()) !== null;
  if (!isConnected) return { data: await coachDataHere(days), isConnected, trouble: '' };
  let isWaiting = true;
  const asked = Promise.all([
    withTimeout(fetchWellness(days), INTERVALS_LIMIT_MS, 'intervals.icu').then(() => '', messageOf),
    recentlyDoneNames(),
  ]).finally(() => {
    isWaiting = false;
  });
  await Promise.race([asked, sleep(phone().clock, PATIENCE_MS)]);
  if (isWaiting) {
    const data = await coachDataHere(days);
    if (isWaiting) onWaiting({ data, isConnected, trouble: '' });
  }
  const [trouble, doneLately] = await asked;
  const data = await coachDataHere(days, doneLately);
  if (data.readiness?.basis !== 'intervals')
    return { data, isConnected, trouble: trouble || noFitnessText() };
  return { data, isConnected, trouble: staleText(trouble, await knownWellness()) };
}

const noFitnessText = () =>
  either(
    'intervals.icu doesn’t know your fitness yet.',
    'intervals.icu ne connaît pas encore votre condition physique.',
  );

/** Of the activities on intervals.icu; none when they can't be read. */
async function recentlyDoneNames(): Promise<Set<string>> {
  const path = activitiesPath(addDays(today(), -LATELY_DAYS));
  const asked = intervalsRecords(path, 'activities');
  const activities = await withTimeout(asked, INTERVALS_LIMIT_MS, 'intervals.icu').catch(() => []);
  return new Set(activities.map(({ name }) => normalizeName(firstText(name))).filter(Boolean));
}

/** The days for which intervals.icu has reckoned both values. */
async function toldFitness(since: string): Promise<ToldFitness[]> {
  const told = await knownWellness();
  return (told?.days ?? []).flatMap(({ date, ctl, atl }) =>
    ctl === undefined || atl === undefined || date < since || date > today()
      ? []
      : [{ date, fitness: ctl, fatigue: atl, atMs: told!.atMs }],
  );
}

async function coachDataHere(days: number, doneThere = new Set<string>()): Promise<CoachData> {
  const [told, profile, activities] = await Promise.all([
    toldFitness(addDays(today(), -days)),
    loadHrProfile(),
    getAllActivities(),
  ]);
  const now = phone().clock.now();
  const rows = activities.flatMap((row) => {
    const startMs = toDate(row.date).getTime();
    return Number.isNaN(startMs) ? [] : { ...row, startMs };
  });
  if (!rows.length && !told.length) return NO_COACH_DATA;

  const heartRates = profile
    ? await averageHeartRates(now - WINDOW_DAYS * DAY_MS)
    : new Map<string, number>();
  const series = computeLocalSeries(
    rows.map((row) => ({
      startMs: row.startMs,
      durationS: row.duration_s,
      avgHr: heartRates.get(row.id) ?? 0,
      name: row.activity_type,
      recording: recordingOf(row),
    })),
    profile,
    now,
    told.at(-1),
  );
  const reckoned = series.days.map((date, i) => ({ date, fitness: series.ctl[i]!, fatigue: series.atl[i]! }));
  const chart = [...told.slice(0, -1), ...reckoned];
  const { fitness, fatigue } = chart.at(-1)!;
  const { hrMoves, durationMoves } = series;
  const readiness = readinessOf({
    fitness,
    fatigue,
    freshness: series.freshness,
    rampPerWeek: steepestWeek(chart.map((day) => day.fitness)),
    ...(told.length
      ? { basis: 'intervals', toldTo: told.at(-1)!.date }
      : { basis: 'local', hrMoves, durationMoves }),
  });
  const sportsLately = rows
    .filter(({ startMs }) => startMs >= now - LATELY_DAYS * DAY_MS)
    .map(({ activity_type }) => normalizeName(activity_type));
  return {
    readiness,
    chart: told.length ? chart : chart.slice(-Math.min(LOCAL_CHART_DAYS, days)),
    picks: pickWorkouts(
      intensityForLight(readiness.light),
      LONGEST_PICK_MINUTES,
      new Set([...sportsLately, ...doneThere].filter(Boolean)),
      2,
      MOST_OF_FITNESS * fitness,
    ),
  };
}

/** By activity. Files that the library hasn't read so far are read now, once for both. */
async function averageHeartRates(sinceMs: number): Promise<Map<string, number>> {
  for (const activity of await getActivitiesMissingMetrics()) {
    if (toDate(activity.date).getTime() >= sinceMs) await cacheGpxMetrics(activity);
  }
  return getAverageHeartRates();
}
