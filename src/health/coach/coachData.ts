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
  lastDays,
} from '../../services/intervalsClient.ts';
import { loadHrProfile } from '../../watchconfig/wearer.ts';
import { type Readiness, readinessOf } from './readiness.ts';
import { computeLocalSeries, WINDOW_DAYS } from './trainingLoad.ts';
import { intensityForLight, normalizeName, pickWorkouts, type WorkoutPick } from './workoutPicks.ts';

export interface FitnessPoint {
  date: string;
  fitness: number;
  fatigue: number;
}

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
 * From intervals.icu where it knows fitness and fatigue, and otherwise from the activities on this phone; these come
 * at once when the service takes its time.
 */
export async function loadCoachData(
  days = 90,
  onWaiting: (answer: CoachAnswer) => void = () => {},
): Promise<CoachAnswer> {
  const isConnected = (await getIntervalsIcuCredentials()) !== null;
  if (!isConnected) return { data: await loadCoachDataLocal(days), isConnected, trouble: '' };
  let local: Promise<CoachData> | undefined;
  const ownData = () => {
    local ??= loadCoachDataLocal(days);
    return local;
  };
  let isWaiting = true;
  const asked = withTimeout(loadCoachDataIntervals(days), INTERVALS_LIMIT_MS, 'intervals.icu').then(
    (data) => ({ data, trouble: data.readiness ? '' : noFitnessText() }),
    (error) => ({ data: NO_COACH_DATA, trouble: messageOf(error) }),
  );
  asked.finally(() => {
    isWaiting = false;
  });
  await Promise.race([asked, sleep(phone().clock, PATIENCE_MS)]);
  if (isWaiting) {
    const data = await ownData();
    if (isWaiting) onWaiting({ data, isConnected, trouble: '' });
  }
  const { data, trouble } = await asked;
  return { data: data.readiness ? data : await ownData(), isConnected, trouble };
}

const noFitnessText = () =>
  either(
    'intervals.icu doesn’t know your fitness yet.',
    'intervals.icu ne connaît pas encore votre condition physique.',
  );

const withPicks = (readiness: Readiness, chart: FitnessPoint[], doneLately: Set<string>): CoachData => ({
  readiness,
  chart,
  picks: pickWorkouts(intensityForLight(readiness.light), LONGEST_PICK_MINUTES, doneLately),
});

async function loadCoachDataIntervals(days: number): Promise<CoachData> {
  const [wellness, doneLately] = await Promise.all([fetchLoadDays(days), recentlyDoneNames()]);
  const last = wellness.at(-1);
  if (!last) return NO_COACH_DATA;
  const { fitness, fatigue, rampRate } = last;
  const weekBefore = wellness.at(-8) ?? last;
  const readiness = readinessOf({
    fitness,
    fatigue,
    freshness: fitness - fatigue,
    rampPerWeek: rampRate ?? fitness - weekBefore.fitness,
    basis: 'intervals',
  });
  return withPicks(
    readiness,
    wellness.map(({ date, fitness, fatigue }) => ({ date, fitness, fatigue })),
    doneLately,
  );
}

const isNumber = (value: unknown): value is number => typeof value === 'number';

/** The days for which the service has reckoned both values, the earliest first. */
async function fetchLoadDays(days: number): Promise<(FitnessPoint & { rampRate?: number })[]> {
  const answer = await intervalsRecords(`/athlete/{me}/wellness?${lastDays(days)}`, 'wellness');
  return answer
    .flatMap(({ id, ctl, atl, rampRate }) => {
      const date = firstText(id);
      if (!date || !isNumber(ctl) || !isNumber(atl)) return [];
      return { date, fitness: ctl, fatigue: atl, rampRate: isNumber(rampRate) ? rampRate : undefined };
    })
    .sort((a, b) => (a.date < b.date ? -1 : 1));
}

/** Of the activities on intervals.icu; none when they can't be read. */
async function recentlyDoneNames(): Promise<Set<string>> {
  const path = activitiesPath(addDays(today(), -LATELY_DAYS));
  const activities = await intervalsRecords(path, 'activities').catch(() => []);
  return new Set(activities.map(({ name }) => normalizeName(firstText(name))).filter(Boolean));
}

async function loadCoachDataLocal(days: number): Promise<CoachData> {
  const [profile, activities] = await Promise.all([loadHrProfile(), getAllActivities()]);
  const now = phone().clock.now();
  const rows = activities.flatMap((row) => {
    const startMs = toDate(row.date).getTime();
    return Number.isNaN(startMs) ? [] : { ...row, startMs };
  });
  if (!rows.length) return NO_COACH_DATA;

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
  );
  const chart = series.days.map((date, i) => ({ date, fitness: series.ctl[i]!, fatigue: series.atl[i]! }));
  const { freshness, rampPerWeek, hrMoves, durationMoves } = series;
  const { fitness, fatigue } = chart.at(-1)!;
  const sportsLately = rows
    .filter(({ startMs }) => startMs >= now - LATELY_DAYS * DAY_MS)
    .map(({ activity_type }) => normalizeName(activity_type));
  return withPicks(
    readinessOf({ fitness, fatigue, freshness, rampPerWeek, basis: 'local', hrMoves, durationMoves }),
    chart.slice(-Math.min(LOCAL_CHART_DAYS, days)),
    new Set(sportsLately.filter(Boolean)),
  );
}

/** By activity. Files that the library hasn't read so far are read now, once for both. */
async function averageHeartRates(sinceMs: number): Promise<Map<string, number>> {
  for (const activity of await getActivitiesMissingMetrics()) {
    if (toDate(activity.date).getTime() >= sinceMs) await cacheGpxMetrics(activity);
  }
  return getAverageHeartRates();
}
