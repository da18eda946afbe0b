import type { ActivityRow } from '../library/store/activityStore.ts';
import { distanceLines } from '../library/totals/tangibleSums.ts';
import { byYear } from '../library/totals/yearTotals.ts';
import { numberOr0 } from '../phone/answers.ts';

export interface YearTotals {
  year: number;
  meters: number;
  seconds: number;
  count: number;
  /** A sentence that makes the distance tangible; "" for none. */
  teaser: string;
}

/** The sums of the latest year that has an activity. */
export function latestYear(activities: readonly ActivityRow[]): YearTotals | null {
  const [latest] = byYear(activities);
  if (!latest) return null;
  const [year, rows] = latest;
  const meters = rows.reduce((sum, row) => sum + numberOr0(row.distance_m), 0);
  const seconds = rows.reduce((sum, row) => sum + numberOr0(row.duration_s), 0);
  return { year, meters, seconds, count: rows.length, teaser: distanceLines(meters)[0] ?? '' };
}
