import { addDays, DAY_MS, localDate } from '../../base/calendarDays.ts';
import { isAtOnce, recordingOf, type Time } from '../../library/outings/recording.ts';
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
 * What intervals.icu told last. Its figures and its activities are asked for together and kept together: only so is it
 * known which activities the figures lack.
 */
export interface ToldFitness {
  athleteId: string;
  atMs: number;
  /** The first day that was asked for. */
  since: string;
  /** The days for which it has reckoned both values, the earliest first. */
  days: FitnessPoint[];
  activities: ToldActivity[];
}

interface ToldActivity extends Time {
  id: string;
  name: string;
  /** Without heart rate or power, it may have made no load of it. */
  isCounted: boolean;
}

const TOLD_DAYS = 90;

const told = preference<ToldFitness | null>(
  'coach.told',
  json((value): value is ToldFitness => isRecord(value) && Array.isArray(value.activities)),
  null,
);

/** Null when the connected athlete's is not known. */
export async function toldFitness(): Promise<ToldFitness | null> {
  const [account, last] = await Promise.all([getIntervalsIcuCredentials().catch(() => null), told.get()]);
  return last && last.athleteId === account?.athleteId ? last : null;
}

/** Tells why the service doesn't answer, and how old that makes its figures; "" when it did. */
export const refreshFitness = (): Promise<string> =>
  troubleOf(askFitness(), async () => (await toldFitness())?.atMs);

async function askFitness(): Promise<void> {
  const account = await getIntervalsIcuCredentials();
  if (!account) return;
  const since = addDays(today(), -TOLD_DAYS);
  const [wellness, answers, before] = await Promise.all([
    fetchWellness(TOLD_DAYS),
    intervalsRecords(activitiesPath(since), 'activities'),
    toldFitness(),
  ]);
  const days = wellness.flatMap(({ date, ctl, atl }) =>
    ctl === undefined || atl === undefined ? [] : [{ date, fitness: ctl, fatigue: atl }],
  );
  const known = new Map(before?.activities.map((activity) => [activity.id, activity]));
  const activities = answers.map((answer) => {
    const activity = toldActivity(answer);
    // Only the clock on the wall tells when it was: read once, before the phone is in another time zone.
    return (isWithheld(answer) && known.get(activity.id)) || activity;
  });
  await told.set({ athleteId: account.athleteId, atMs: phone().clock.now(), since, days, activities });
}

function toldActivity(answer: Answer): ToldActivity {
  const { startMs, endMs } = recordingOf(loggedActivity(answer));
  const { id, name, icu_training_load: load } = answer;
  return { id: firstText(id), name: firstText(name), startMs, endMs, isCounted: load !== null && load !== 0 };
}

/** Two devices are switched on one after the other. */
const SAME_START_MS = 300_000;

/** Whether an activity of this phone is in the figures. What is older than the answer is taken to be. */
export const isInFigures = ({ since, activities }: ToldFitness, time: Time): boolean =>
  localDate(time.startMs) < since ||
  activities.some(
    (one) => one.isCounted && (Math.abs(one.startMs - time.startMs) <= SAME_START_MS || isAtOnce(one, time)),
  );

const LATELY_DAYS = 7;

/** Names of the last days' activities on intervals.icu. */
export const recentlyDoneNames = (told: ToldFitness | null): string[] =>
  (told?.activities ?? [])
    .filter(({ startMs }) => startMs >= phone().clock.now() - LATELY_DAYS * DAY_MS)
    .map(({ name }) => name);
