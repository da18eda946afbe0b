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

/** Between the points on a line, before them as the first, beyond them on the last line, but never less. */
function hoursAt(km: number, points: readonly StopPoint[]): number {
  const sorted = points.toSorted((a, b) => a.km - b.km || a.hours - b.hours);
  const [first, last] = [sorted[0]!, sorted.at(-1)!];
  if (km <= first.km) return first.hours;
  const next = km >= last.km ? sorted.length - 1 : sorted.findIndex((point) => point.km >= km);
  const [from, to] = [sorted[next - 1]!, sorted[next]!];
  const slope = to.km > from.km ? (to.hours - from.hours) / (to.km - from.km) : 0;
  const hours = from.hours + slope * (km - from.km);
  return km >= last.km ? Math.max(last.hours, hours) : hours;
}

export function suggest(km: number, { points }: StopTable): StopSuggestion {
  const [only] = points;
  if (points.length > 1) return learned(hoursAt(km, points), points.length);
  const usual = hoursAt(km, DEFAULT_STOP_HOURS);
  if (only) return learned(usual * (only.hours / hoursAt(only.km, DEFAULT_STOP_HOURS)), 1);
  return { ok: true, hours: roundHalfEven(usual, 2), source: 'default', n_points: 0 };
}

const learned = (hours: number, n_points: number): StopSuggestion => ({
  ok: true,
  hours: roundHalfEven(hours, 2),
  source: 'learned',
  n_points,
});

/** The table with what the rider chose this time. */
export function record<Table extends StopTable>(km: number, hours: number, table: Table): Table {
  const bucket = (length: number) => roundHalfEven(length / BUCKET_KM);
  const others = table.points.filter((point) => bucket(point.km) !== bucket(km));
  const added = { km: roundHalfEven(km, 1), hours: roundHalfEven(hours, 2) };
  return { ...table, points: [...others, added].toSorted((a, b) => a.km - b.km) };
}
