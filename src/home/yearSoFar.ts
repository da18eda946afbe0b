import type { ActivityRow } from '../library/store/activityStore.ts';
import { distanceLines } from '../library/totals/tangibleSums.ts';
import { byYear } from '../library/totals/yearTotals.ts';
import { numberOr0 } from '../phone/answers.ts';

export interface YearSoFar {
  meters: number;
  seconds: number;
  count: number;
  /** A sentence that makes the distance tangible; "" when there is none. */
  teaser: string;
}

/** The year's totals, even before its first activity; null when there are no activities at all. */
export function yearSoFar(activities: readonly ActivityRow[], year: number): YearSoFar | null {
  if (!activities.length) return null;
  const rows = byYear(activities).get(year) ?? [];
  const meters = rows.reduce((sum, row) => sum + numberOr0(row.distance_m), 0);
  const seconds = rows.reduce((sum, row) => sum + numberOr0(row.duration_s), 0);
  return { meters, seconds, count: rows.length, teaser: distanceLines(meters)[0] ?? '' };
}
