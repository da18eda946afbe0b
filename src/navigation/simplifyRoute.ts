import type { Place } from '../base/geodesy.ts';
import { dpRank } from './importantPoints.ts';
import { farthestBetween, meanLatitude, type PlaneLine, planeOf } from './planeLine.ts';

/** Leaves out the points that a route's shape can do without. */

/** What no screen of a device shows. */
const LEAST_TOLERANCE_M = 2;

/** Indices of the points that stay: both ends, those to keep, and whatever lies farther off than the tolerance. */
export const douglasPeucker = (
  points: readonly Place[],
  toleranceM: number,
  keep: readonly number[] = [],
  referenceLatitude = meanLatitude(points),
  radiusM?: number,
): number[] =>
  dpRank(planeOf(points, referenceLatitude, radiusM), keep, Number.POSITIVE_INFINITY, toleranceM);

/** At the smallest tolerance that leaves few enough points; none where those to keep are too many. */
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

/** Indices of the points that matter most to the shape, as many as there may be. */
export const shapingPoints = (points: readonly Place[], mostPoints: number): number[] =>
  points.length <= mostPoints ? [...points.keys()] : dpRank(planeOf(points), [], mostPoints - 2);

/** How far the points lie off the line through those that were kept, at its worst. */
export function offLineM(points: readonly Place[], kept: readonly number[]): number {
  const line: PlaneLine = planeOf(points);
  return kept.reduce(
    (worst, to, i) => (i ? Math.max(worst, farthestBetween(line, kept[i - 1]!, to).distanceM) : 0),
    0,
  );
}
