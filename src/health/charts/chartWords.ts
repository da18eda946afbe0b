import { fmtDate } from '../../base/dates.ts';
import { written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import type { MetricPoint } from './metricPlot.ts';

/** A smaller change over the whole series is none, as a share of its range. */
const STEADY = 0.25;

/** Of the straight line that comes closest to all values, from its first day to its last. */
function changeOf(values: readonly number[]): number {
  const middle = (values.length - 1) / 2;
  const mean = values.reduce((sum, value) => sum + value, 0) / values.length;
  const rise = values.reduce((sum, value, i) => sum + (i - middle) * (value - mean), 0);
  const run = values.reduce((sum, _, i) => sum + (i - middle) ** 2, 0);
  return run ? (rise / run) * (values.length - 1) : 0;
}

function trendOf(values: readonly number[], range: number): string {
  const change = changeOf(values);
  if (Math.abs(change) <= STEADY * range) return either('steady', 'stable');
  return change > 0 ? either('rising', 'en hausse') : either('falling', 'en baisse');
}

/** What a chart of two days or more shows, for people who can't see it: its latest value, its range and its trend. */
export function chartWords(label: string, series: readonly MetricPoint[], unit = '', decimals = 0): string {
  const values = series.map(({ value }) => value);
  const [low, high] = [Math.min(...values), Math.max(...values)];
  const [first, last] = [series[0]!, series.at(-1)!];
  const latest = written(last.value, decimals) + unit;
  const [from, to] = [written(low, decimals), written(high, decimals) + unit];
  const [since, until] = [fmtDate(first.date), fmtDate(last.date)];
  const trend = trendOf(values, high - low);
  return either(
    `${label}: ${latest} on ${until}. From ${from} to ${to} since ${since}, ${trend}.`,
    `${label} : ${latest} le ${until}. De ${from} à ${to} depuis le ${since}, ${trend}.`,
  );
}
