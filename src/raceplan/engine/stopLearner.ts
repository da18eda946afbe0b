import { clamp } from '../../base/figures.ts';
import { sumOf } from '../../base/lists.ts';
import { roundHalfEven } from './rounding.ts';

/** Stop hours that the rider chose for routes of different lengths. */
export interface StopTable {
  points: readonly StopPoint[];
}

export interface StopPoint {
  km: number;
  hours: number;
}

export interface StopSuggestion {
  ok: true;
  hours: number;
  source: 'learned' | 'default';
  n_points: number;
}

const DEFAULT_STOP_HOURS: readonly StopPoint[] = [
  { km: 120, hours: 0.5 },
  { km: 200, hours: 1 },
  { km: 300, hours: 1.75 },
  { km: 400, hours: 3 },
  { km: 600, hours: 7 },
  { km: 1000, hours: 14 },
  { km: 1200, hours: 18 },
];

/** Routes whose lengths round to the same multiple count as one. */
const BUCKET_KM = 25;

/** Limits what one length says about another: a rider who once hurried still stops on a ride of 600 km. */
const LEAST_SCALE = 0.5;
const MOST_SCALE = 2;

/**
 * The hours that riders usually stop, interpolated from the table. Shorter routes have the hours of the first row, and
 * longer ones continue the line of the last two.
 */
function usualStopHours(km: number): number {
  const [first, last] = [DEFAULT_STOP_HOURS[0]!, DEFAULT_STOP_HOURS.at(-1)!];
  if (km <= first.km) return first.hours;
  const next =
    km >= last.km ? DEFAULT_STOP_HOURS.length - 1 : DEFAULT_STOP_HOURS.findIndex((row) => row.km >= km);
  const [from, to] = [DEFAULT_STOP_HOURS[next - 1]!, DEFAULT_STOP_HOURS[next]!];
  return from.hours + ((to.hours - from.hours) * (km - from.km)) / (to.km - from.km);
}

const bucketOf = (km: number) => roundHalfEven(km / BUCKET_KM);

/**
 * What the rider chose for that length. Without such a choice, the usual hours,
 * scaled by how the rider's others differ.
 */
export function suggest(km: number, { points }: StopTable): StopSuggestion {
  if (!points.length)
    return { ok: true, hours: roundHalfEven(usualStopHours(km), 2), source: 'default', n_points: 0 };
  const same = points.find((point) => bucketOf(point.km) === bucketOf(km));
  const scale =
    sumOf(points.map(({ hours }) => hours)) / sumOf(points.map((point) => usualStopHours(point.km)));
  const hours = same?.hours ?? usualStopHours(km) * clamp(scale, LEAST_SCALE, MOST_SCALE);
  return { ok: true, hours: roundHalfEven(hours, 2), source: 'learned', n_points: points.length };
}

/** The table with what the rider chose this time. */
export function record<Table extends StopTable>(km: number, hours: number, table: Table): Table {
  const others = table.points.filter((point) => bucketOf(point.km) !== bucketOf(km));
  const added = { km: roundHalfEven(km, 1), hours: roundHalfEven(hours, 2) };
  return { ...table, points: [...others, added].toSorted((a, b) => a.km - b.km) };
}
