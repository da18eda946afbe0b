import { written } from '../../base/figures.ts';
import { niceTicks, type Ticks } from './niceTicks.ts';

/** One value of a series, with its day as "YYYY-MM-DD". */
export interface MetricPoint {
  date: string;
  value: number;
}

interface ValueRange {
  min: number;
  max: number;
}

/** The values and the goal with a tenth of room on either side; a flat series lies in the middle. */
export function valueRange(series: readonly MetricPoint[], goal: number): ValueRange {
  let low = goal > 0 ? goal : Number.POSITIVE_INFINITY;
  let high = goal > 0 ? goal : Number.NEGATIVE_INFINITY;
  for (const { value } of series) {
    low = Math.min(low, value);
    high = Math.max(high, value);
  }
  if (high - low < 1e-9) {
    low--;
    high++;
  }
  const room = (high - low) * 0.1;
  return { min: low - room, max: high + room };
}

/** The room that the labels of the value axis take. */
export const axisWidth = (labels: readonly string[]): number =>
  8 + 6 * Math.max(0, ...labels.map(({ length }) => length));

const RIGHT = 4;
const TOP = 8;
const BOTTOM = 6;

export interface MetricPlot {
  left: number;
  right: number;
  bottom: number;
  ticks: { label: string; y: number }[];
  /** The whole series as one line. */
  line: string;
  last: { x: number; y: number };
  yOf(value: number): number;
}

/** Where everything lies in a drawing of that size. The points are spaced by their place, not by their date. */
export function metricPlot(
  series: readonly MetricPoint[],
  { min, max }: ValueRange,
  width: number,
  height: number,
): MetricPlot {
  const { ticks, decimals }: Ticks = niceTicks(min, max);
  const labels = ticks.map((tick) => written(tick, decimals));
  const left = axisWidth(labels);
  const right = width - RIGHT;
  const yOf = (value: number) => TOP + (height - TOP - BOTTOM) * (1 - (value - min) / (max - min));
  const spacing = (right - left) / (series.length - 1);
  const places = series.map(({ value }, i) => ({ x: left + spacing * i, y: yOf(value) }));
  return {
    left,
    right,
    bottom: height - BOTTOM,
    ticks: ticks.map((tick, i) => ({ label: labels[i]!, y: yOf(tick) })),
    line: linePath(places, 2),
    last: places.at(-1)!,
    yOf,
  };
}

/** Straight lines from place to place. */
export const linePath = (places: readonly { x: number; y: number }[], decimals: number): string =>
  places.map(({ x, y }, i) => `${i ? 'L' : 'M'}${x.toFixed(decimals)} ${y.toFixed(decimals)}`).join('');
