import { messageOf } from '../../app/errors.ts';
import { addDays, byDay } from '../../base/calendarDays.ts';
import { fmtDateTime } from '../../base/dates.ts';
import { either } from '../../base/language.ts';
import { type Answer, isRecord, records } from '../../phone/answers.ts';
import { phone } from '../../phone/phone.ts';
import { json, oneOf, preference } from '../../phone/preferences.ts';
import { today } from '../../phone/today.ts';
import { withTimeout } from '../../phone/withTimeout.ts';
import { getIntervalsIcuCredentials, intervalsRecords, lastDays } from '../../services/intervalsClient.ts';
import { computeSleepScore } from './sleepScore.ts';

/** One day as intervals.icu knows it. Unknown values are left out. */
export interface WellnessDay {
  date: string;
  /** kg */
  weight?: number;
  restingHR?: number;
  /** ms */
  hrv?: number;
  steps?: number;
  vo2max?: number;
  /** Fitness and fatigue at the end of the day. */
  ctl?: number;
  atl?: number;
  sleepHours?: number;
  sleepScore?: number;
}

const COPIED = ['weight', 'restingHR', 'hrv', 'steps', 'vo2max', 'ctl', 'atl'] as const;
const KEPT = ['id', ...COPIED, 'sleepSecs', 'sleepScore'] as const;

export type SleepScoreSource = 'talvor' | 'intervals';

/** Whose sleep score is used: the app's own, or that of intervals.icu where it has one. */
const scoreSource = preference<SleepScoreSource>(
  'health.sleepScoreSource',
  oneOf('talvor', 'intervals'),
  'talvor',
);
export const getSleepScoreSource = scoreSource.get;
export const setSleepScoreSource = scoreSource.set;

/** The last answers, for when the service can't be reached. */
interface StoredWellness {
  athleteId: string;
  atMs: number;
  days: Answer[];
}

const stored = preference<StoredWellness | null>(
  'health.wellness',
  json((value): value is StoredWellness => isRecord(value) && Array.isArray(value.days)),
  null,
);

/** Returns the last days, with the earliest first. Empty while intervals.icu isn't connected. */
export async function fetchWellness(days = 365): Promise<WellnessDay[]> {
  const account = await getIntervalsIcuCredentials();
  if (!account) return [];
  const { athleteId } = account;
  const answer = await intervalsRecords(`/athlete/{me}/wellness?${lastDays(days)}`, 'wellness');
  const fresh = answer
    .filter(({ id }) => id)
    .map((day) => Object.fromEntries(KEPT.map((field) => [field, day[field] ?? undefined])));
  const first = addDays(today(), -days);
  await stored
    .change((known) => {
      const before = known?.athleteId === athleteId ? known.days.filter(({ id }) => String(id) < first) : [];
      return { athleteId, atMs: phone().clock.now(), days: [...before, ...fresh] };
    })
    .catch(() => {});
  return wellnessDays(fresh);
}

/** Returns the last answer of the service for the connected athlete, and its time. */
export async function knownWellness(): Promise<{ days: WellnessDay[]; atMs: number } | null> {
  const [account, last] = await Promise.all([getIntervalsIcuCredentials().catch(() => null), stored.get()]);
  if (!last || last.athleteId !== account?.athleteId) return null;
  return { days: await wellnessDays(records(last.days)), atMs: last.atMs };
}

/** Nobody watches a screen for longer than this. An answer that comes later still counts. */
const INTERVALS_PATIENCE_MS = 15_000;

/** Asks again. Returns why the service doesn't answer, and how old its figures are. "" when it answered. */
export const refreshWellness = (): Promise<string> =>
  troubleOf(fetchWellness(), async () => (await knownWellness())?.atMs);

/** Returns what keeps the service from answering. `answeredAt` returns when it last answered. */
export async function troubleOf(
  asked: Promise<unknown>,
  answeredAt: () => Promise<number | undefined>,
): Promise<string> {
  const trouble = await withTimeout(asked, INTERVALS_PATIENCE_MS, 'intervals.icu').then(() => '', messageOf);
  const atMs = trouble && (await answeredAt());
  if (!atMs) return trouble;
  const from = either('Its figures here are from', 'Ses chiffres affichés ici datent du');
  return `${trouble} ${from} ${fmtDateTime(atMs)}.`;
}

async function wellnessDays(answers: readonly Answer[]): Promise<WellnessDay[]> {
  const source = await getSleepScoreSource();
  return answers.map((day) => wellnessDay(day, source)).sort(byDay);
}

function wellnessDay(answer: Answer, source: SleepScoreSource): WellnessDay {
  const day: WellnessDay = { date: String(answer.id) };
  for (const field of COPIED) {
    const value = answer[field];
    if (typeof value === 'number') day[field] = value;
  }
  const { sleepSecs, sleepScore } = answer;
  if (typeof sleepSecs === 'number') {
    day.sleepHours = sleepSecs / 3600;
    day.sleepScore = computeSleepScore({ durationMin: sleepSecs / 60 })?.score;
  }
  if (source === 'intervals' && typeof sleepScore === 'number' && sleepScore > 0) day.sleepScore = sleepScore;
  return day;
}
