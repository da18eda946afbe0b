import { fmtDate } from '../../base/dates.ts';
import { either } from '../../base/language.ts';
import { extremes } from '../../base/lists.ts';
import { trendWord } from '../../base/trend.ts';
import { figureText } from './figureText.ts';
import type { Metric } from './metricPlot.ts';

/** Describes a chart of two or more days for people who can't see it: its latest value, range and trend. */
export function chartWords({ label, series, ...form }: Metric): string {
  const values = series.map(({ value }) => value);
  const [low, high] = extremes(values)!;
  const [first, last] = [series[0]!, series.at(-1)!];
  const [latest, from, to] = [last.value, low, high].map((value) => figureText(value, form));
  const [since, until] = [fmtDate(first.date), fmtDate(last.date)];
  const trend = trendWord(values, high - low);
  return either(
    `${label}: ${latest} on ${until}. From ${from} to ${to} since ${since}, ${trend}.`,
    `${label} : ${latest} le ${until}. De ${from} à ${to} depuis le ${since}, ${trend}.`,
  );
}
