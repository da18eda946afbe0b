import { weekOf } from '../../base/calendarDays.ts';
import { written } from '../../base/figures.ts';
import { addTo, extremes, mean } from '../../base/lists.ts';
import type { FigureForm } from './figureText.ts';
import { niceTicks } from './niceTicks.ts';

/** One value of a series, with its day as "YYYY-MM-DD". */
export interface MetricPoint {
  date: string;
  value: number;
}

/** The series of one value, from the days that have it. */
export const seriesOf = <Key extends string>(
  days: readonly ({ date: string } & { [key in Key]?: unknown })[],
  key: Key,
): MetricPoint[] =>
  days.flatMap(({ date, [key]: value }) => (typeof value === 'number' ? [{ date, value }] : []));

/** What a chart shows. */
export interface Metric extends FigureForm {
  label: string;
  /** The earliest day comes first. */
  series: readonly MetricPoint[];
}

export interface ValueRange {
  min: number;
  max: number;
}

/** Covers the values and the goal, with a tenth of extra room on either side. A flat series ends up in the middle. */
export function valueRange(series: readonly MetricPoint[], goal: number): ValueRange {
  const values = series.map(({ value }) => value);
  const [low, high] = extremes(goal > 0 ? [...values, goal] : values) ?? [0, 0];
  const room = high - low < 1e-9 ? 1.2 : (high - low) * 0.1;
  return { min: low - room, max: high + room };
}

export interface PlotAxis {
  left: number;
  right: number;
  /** The position of the base line. */
  bottom: number;
  ticks: readonly { label: string; y: number }[];
  yOf(value: number): number;
}

/** An axis with round values, and room for their labels on its left. */
export function plotAxis({ min, max }: ValueRange, right: number, top: number, bottom: number): PlotAxis {
  const { ticks, decimals } = niceTicks(min, max);
  const yOf = (value: number) => top + (bottom - top) * (1 - (value - min) / (max - min));
  const labelled = ticks.map((tick) => ({ label: written(tick, decimals), y: yOf(tick) }));
  const longest = Math.max(0, ...labelled.map(({ label }) => label.length));
  return { left: 8 + 6 * longest, right, bottom, ticks: labelled, yOf };
}

const [RIGHT, TOP, BOTTOM] = [4, 8, 6];

/** A day in a drawing. Where days would be too dense, a week: its mean, with its lowest and highest day. */
export interface PlotPoint extends MetricPoint {
  x: number;
  y: number;
  /** Present for a week, which begins on `date`. */
  week?: { low: number; high: number };
}

export interface MetricPlot extends PlotAxis {
  points: PlotPoint[];
  /** The path that connects all points. */
  line: string;
  /** The area between the lowest and highest days of each week. "" when the points are days. */
  span: string;
}

/** Pixels. Days that are closer together than this run into each other. */
const CLOSEST = 3;

/** Places everything in a drawing of this size. Points are spaced evenly, whatever their dates. */
export function metricPlot(
  series: readonly MetricPoint[],
  range: ValueRange,
  width: number,
  height: number,
): MetricPlot {
  const axis = plotAxis(range, width - RIGHT, TOP, height - BOTTOM);
  const { left, right, yOf } = axis;
  const shown = (right - left) / (series.length - 1) < CLOSEST ? weeksOf(series) : series;
  const spacing = (right - left) / (shown.length - 1);
  const points = shown.map(
    (point, i): PlotPoint => ({ ...point, x: left + spacing * i, y: yOf(point.value) }),
  );
  const edge = (of: 'low' | 'high') =>
    points.flatMap(({ x, week }) => (week ? [{ x, y: yOf(week[of]) }] : []));
  const around = [...edge('high'), ...edge('low').reverse()];
  return { ...axis, points, line: linePath(points), span: around.length ? `${linePath(around)}Z` : '' };
}

function weeksOf(series: readonly MetricPoint[]): Omit<PlotPoint, 'x' | 'y'>[] {
  const weeks = new Map<string, number[]>();
  for (const { date, value } of series) addTo(weeks, weekOf(date)[0]!, value);
  return [...weeks].map(([date, values]) => ({
    date,
    value: mean(values)!,
    week: { low: Math.min(...values), high: Math.max(...values) },
  }));
}

/** Straight lines from point to point. */
const linePath = (places: readonly { x: number; y: number }[]): string =>
  places.map(({ x, y }, i) => `${i ? 'L' : 'M'}${x.toFixed(2)} ${y.toFixed(2)}`).join('');
