import type { Place } from '../base/geodesy.ts';
import { dpRank } from './importantPoints.ts';
import { farthestBetween, meanLatitude, type PlaneLine, planeOf } from './planeLine.ts';

/** Leaves out the points that matter least to a route's shape. */

/** No device's screen shows a difference this small. */
const LEAST_TOLERANCE_M = 2;

/** Indices of the points that stay: both ends, those in `keep`, and any that are farther off than the tolerance. */
export const douglasPeucker = (
  points: readonly Place[],
  toleranceM: number,
  keep: readonly number[] = [],
  referenceLatitude = meanLatitude(points),
  radiusM?: number,
): number[] =>
  dpRank(planeOf(points, referenceLatitude, radiusM), keep, Number.POSITIVE_INFINITY, toleranceM);

/** Keeps at most `mostPoints`, at the smallest tolerance that allows it; null if `keep` alone has too many. */
export function simplifyRoute(
  points: readonly Place[],
  mostPoints: number,
  keep: readonly number[] = [],
  referenceLatitude = meanLatitude(points),
): number[] | null {
  if (points.length <= mostPoints) return [...points.keys()];
  const room = mostPoints - new Set([0, ...keep, points.length - 1]).size;
  return room < 0 ? null : dpRank(planeOf(points, referenceLatitude), keep, room, LEAST_TOLERANCE_M);
}

/** Indices of the points that matter most to the shape, `mostPoints` of them at most. */
export const shapingPoints = (points: readonly Place[], mostPoints: number): number[] =>
  points.length <= mostPoints ? [...points.keys()] : dpRank(planeOf(points), [], mostPoints - 2);

/** The greatest distance of any point from the line through those that were kept. */
export function offLineM(points: readonly Place[], kept: readonly number[]): number {
  const line: PlaneLine = planeOf(points);
  return kept.reduce(
    (worst, to, i) => (i ? Math.max(worst, farthestBetween(line, kept[i - 1]!, to).distanceM) : 0),
    0,
  );
}
