import { addDays, DAY_MS, localDate } from '../../base/calendarDays.ts';
import { sumOf } from '../../base/lists.ts';
import {
  isSimultaneous,
  LEAST_MS,
  lengthOf,
  recordingOf,
  SWITCHED_APART_MS,
  sharedMs,
  type Time,
} from '../../library/outings/recording.ts';
import { loggedActivity } from '../../library/store/loggedActivity.ts';
import { type Answer, firstText, isRecord } from '../../phone/answers.ts';
import { phone } from '../../phone/phone.ts';
import { json, preference } from '../../phone/preferences.ts';
import { today } from '../../phone/today.ts';
import {
  activitiesPath,
  getIntervalsIcuCredentials,
  intervalsRecords,
  isWithheld,
} from '../../services/intervalsClient.ts';
import { fetchWellness, troubleOf } from '../wellness/wellness.ts';
import type { FitnessPoint } from './trainingLoad.ts';

/**
 * The last answer of intervals.icu. Its figures and activities are requested and stored together, because only then is
 * it known which activities the figures lack.
 */
export interface ReportedFitness {
  athleteId: string;
  atMs: number;
  /** The first day that was requested. */
  since: string;
  /** The days for which it has both values, with the earliest first. */
  days: FitnessPoint[];
  activities: ReportedActivity[];
}

interface ReportedActivity extends Time {
  id: string;
  name: string;
  /** Whether its load counts. Without heart rate or power, intervals.icu may have computed none. */
  isCounted: boolean;
}

const REPORTED_DAYS = 90;

const stored = preference<ReportedFitness | null>(
  'coach.told',
  json((value): value is ReportedFitness => isRecord(value) && Array.isArray(value.activities)),
  null,
);

/** Null when nothing is known about the connected athlete. */
export async function getReportedFitness(): Promise<ReportedFitness | null> {
  const [account, last] = await Promise.all([getIntervalsIcuCredentials().catch(() => null), stored.get()]);
  return last && last.athleteId === account?.athleteId ? last : null;
}

/** Returns why the service doesn't answer, and how old its figures are. "" when it answered. */
export const refreshFitness = (): Promise<string> =>
  troubleOf(fetchFitness(), async () => (await getReportedFitness())?.atMs);

async function fetchFitness(): Promise<void> {
  const account = await getIntervalsIcuCredentials();
  if (!account) return;
  const since = addDays(today(), -REPORTED_DAYS);
  const [wellness, answers, before] = await Promise.all([
    fetchWellness(REPORTED_DAYS),
    intervalsRecords(activitiesPath(since), 'activities'),
    getReportedFitness(),
  ]);
  const days = wellness.flatMap(({ date, ctl, atl }) =>
    ctl === undefined || atl === undefined ? [] : [{ date, fitness: ctl, fatigue: atl }],
  );
  const known = new Map(before?.activities.map((activity) => [activity.id, activity]));
  const activities = answers.map((answer) => {
    const activity = reportedActivity(answer);
    // A withheld activity has only its local time, so its start is worked out once, before the phone moves to another
    // time zone.
    return (isWithheld(answer) && known.get(activity.id)) || activity;
  });
  await stored.set({ athleteId: account.athleteId, atMs: phone().clock.now(), since, days, activities });
}

function reportedActivity(answer: Answer): ReportedActivity {
  const { startMs, endMs } = recordingOf(loggedActivity(answer));
  const { id, name, icu_training_load: load } = answer;
  return { id: firstText(id), name: firstText(name), startMs, endMs, isCounted: load !== null && load !== 0 };
}

/**
 * How much of an activity of this phone the figures include, from 0 to 1. Activities from before the requested days are
 * assumed to be included.
 */
export function includedShare({ since, activities }: ReportedFitness, time: Time, durationS: number): number {
  if (localDate(time.startMs) < since) return 1;
  const parts = activities.filter(
    (one) =>
      one.isCounted &&
      (Math.abs(one.startMs - time.startMs) <= SWITCHED_APART_MS || isSimultaneous(one, time)),
  );
  // Of a withheld activity, only the start is known, so it counts as the whole outing.
  const includedMs = (one: Time) =>
    lengthOf(one) > LEAST_MS ? sharedMs(one, time) + SWITCHED_APART_MS : Number.POSITIVE_INFINITY;
  // The duration may leave out stops, and so may the parts. Neither makes a complete outing look incomplete.
  return Math.min(1, sumOf(parts.map(includedMs)) / (durationS * 1000));
}

const RECENT_DAYS = 7;

/** Names of the activities of the last few days on intervals.icu. */
export const recentlyDoneNames = (reported: ReportedFitness | null): string[] =>
  (reported?.activities ?? [])
    .filter(({ startMs }) => startMs >= phone().clock.now() - RECENT_DAYS * DAY_MS)
    .map(({ name }) => name);
