import type { Answer } from '../../phone/answers.ts';
import { oneOf, preference } from '../../phone/preferences.ts';
import { getIntervalsIcuCredentials, intervalsRecords, lastDays } from '../../services/intervalsClient.ts';
import { computeSleepScore } from './sleepScore.ts';

/** One day as intervals.icu knows it; what it doesn't know is left out. */
export interface WellnessDay {
  date: string;
  /** kg */
  weight?: number;
  restingHR?: number;
  /** ms */
  hrv?: number;
  steps?: number;
  vo2max?: number;
  sleepHours?: number;
  sleepScore?: number;
}

const COPIED = ['weight', 'restingHR', 'hrv', 'steps', 'vo2max'] as const;

export type SleepScoreSource = 'talvor' | 'intervals';

/** Whose sleep score counts: the app's own, or that of intervals.icu where it has one. */
const scoreSource = preference<SleepScoreSource>(
  'health.sleepScoreSource',
  oneOf('talvor', 'intervals'),
  'talvor',
);
export const getSleepScoreSource = scoreSource.get;
export const setSleepScoreSource = scoreSource.set;

/** The last days, the earliest first; none while intervals.icu isn't connected. */
export async function fetchWellness(days = 365): Promise<WellnessDay[]> {
  if (!(await getIntervalsIcuCredentials())) return [];
  const answer = await intervalsRecords(`/athlete/{me}/wellness?${lastDays(days)}`, 'wellness');
  const source = await getSleepScoreSource();
  return answer
    .filter(({ id }) => id)
    .map((day) => wellnessDay(day, source))
    .sort((a, b) => (a.date < b.date ? -1 : 1));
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
