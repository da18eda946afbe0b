import { weekOf } from '../../base/calendarDays.ts';
import { written } from '../../base/figures.ts';
import { addTo, sumOf } from '../../base/lists.ts';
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

/** A day of a drawing, or a week where days would be a thicket: its mean, and between which values its days lay. */
export interface PlotPoint extends MetricPoint {
  x: number;
  y: number;
  /** Of a week, which begins on that date. */
  week?: { low: number; high: number };
}

export interface MetricPlot {
  left: number;
  right: number;
  bottom: number;
  ticks: { label: string; y: number }[];
  points: PlotPoint[];
  /** All of them as one line. */
  line: string;
  /** The area between the lowest and the highest days of the weeks; "" for days. */
  span: string;
  yOf(value: number): number;
}

/** Days that stand closer together than so many points run into each other. */
const CLOSEST = 4;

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
  const shown = (right - left) / (series.length - 1) < CLOSEST ? weeksOf(series) : series;
  const spacing = (right - left) / (shown.length - 1);
  const points = shown.map(
    (point, i): PlotPoint => ({ ...point, x: left + spacing * i, y: yOf(point.value) }),
  );
  const edge = (of: 'low' | 'high') =>
    points.flatMap(({ x, week }) => (week ? [{ x, y: yOf(week[of]) }] : []));
  const around = [...edge('high'), ...edge('low').reverse()];
  return {
    left,
    right,
    bottom: height - BOTTOM,
    ticks: ticks.map((tick, i) => ({ label: labels[i]!, y: yOf(tick) })),
    points,
    line: linePath(points, 2),
    span: around.length ? `${linePath(around, 1)}Z` : '',
    yOf,
  };
}

function weeksOf(series: readonly MetricPoint[]): Omit<PlotPoint, 'x' | 'y'>[] {
  const weeks = new Map<string, number[]>();
  for (const { date, value } of series) addTo(weeks, weekOf(date)[0]!, value);
  return [...weeks].map(([date, values]) => ({
    date,
    value: sumOf(values) / values.length,
    week: { low: Math.min(...values), high: Math.max(...values) },
  }));
}

/** Straight lines from place to place. */
export const linePath = (places: readonly { x: number; y: number }[], decimals: number): string =>
  places.map(({ x, y }, i) => `${i ? 'L' : 'M'}${x.toFixed(decimals)} ${y.toFixed(decimals)}`).join('');
