import { byDay } from '../../base/calendarDays.ts';
import { either } from '../../base/language.ts';
import type { DailyCalories, DailySteps } from '../../devices/sync/dailySteps.ts';
import { figureText } from '../charts/figureText.ts';
import { type Metric, type MetricPoint, seriesOf } from '../charts/metricPlot.ts';
import type { WellnessDay } from '../wellness/wellness.ts';

/** A day from intervals.icu, with what a watch counted on it. */
export interface HealthDay extends WellnessDay {
  watchKcal?: number;
}

/** Uses the larger step count of the watch and intervals.icu, because either device may have been left at home. */
export function withWatchSteps(
  wellness: readonly WellnessDay[],
  steps: readonly DailySteps[],
  calories: readonly DailyCalories[] = [],
): HealthDay[] {
  const days = new Map<string, HealthDay>(wellness.map((day) => [day.date, day]));
  const add = (date: string, counted: Partial<HealthDay>) =>
    days.set(date, { date, ...days.get(date), ...counted });
  for (const { date, steps: count } of steps) {
    add(date, { steps: Math.max(count, days.get(date)?.steps ?? 0) });
  }
  for (const { date, kcal } of calories) add(date, { watchKcal: kcal });
  return [...days.values()].sort(byDay);
}

type MetricKey = Exclude<keyof HealthDay, 'date' | 'weight' | 'ctl' | 'atl'>;

export interface HealthMetric extends Metric {
  key: MetricKey;
  /** The value grows until the day is over. */
  isCount?: boolean;
}

const METRICS: readonly Omit<HealthMetric, 'series'>[] = [
  { key: 'restingHR', label: either('Resting heart rate', 'FC au repos'), unit: ' bpm' },
  { key: 'hrv', label: either('HRV', 'VFC'), unit: ' ms' },
  { key: 'sleepHours', label: either('Sleep', 'Sommeil'), unit: ' h' },
  { key: 'sleepScore', label: either('Sleep score', 'Score de sommeil') },
  { key: 'steps', label: either('Steps', 'Pas'), isCount: true },
  { key: 'watchKcal', label: either('Calories (watch)', 'Calories (montre)'), unit: ' kcal', isCount: true },
  { key: 'vo2max', label: 'VO₂max' },
];

/** Returns the metrics that at least one of the days has. */
export const metricsOf = (days: readonly HealthDay[]): HealthMetric[] =>
  METRICS.flatMap((metric) => {
    const series = seriesOf(days, metric.key);
    return series.length ? [{ ...metric, series }] : [];
  });

/** Leaves out today for a metric whose value still grows. */
export const finishedDays = ({ isCount, series }: HealthMetric, today: string): readonly MetricPoint[] =>
  isCount ? series.filter(({ date }) => date < today) : series;

export const latestText = ({ series, ...form }: HealthMetric): string =>
  figureText(series.at(-1)!.value, form);
