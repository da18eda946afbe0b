import { clamp, wholeNumber } from '../../base/figures.ts';
import { climbedOn } from '../engine/climbing.ts';
import { paceAtAverage } from '../engine/pace.ts';
import { cumulativeDistances, firstWhere, type RoutePoint } from '../engine/routePoints.ts';
import { wayTimes } from '../engine/wayTimes.ts';

export type SplitMode = 'distance' | 'effort';

/** The part of a route that is ridden on one of several days. */
export interface RideDay {
  index: number;
  /** Indices of route points. A day begins where the one before ended. */
  startIdx: number;
  endIdx: number;
  distKm: number;
  ascentM: number;
  hours: number;
}

/**
 * Splits a route into days of the same length or the same effort, which means the same riding time. Empty for a
 * single day. The speed is the average over the whole route, so a day with more climbing than the others is slower.
 */
export function splitDays(
  points: readonly RoutePoint[],
  count: number,
  mode: SplitMode,
  averageKmh: number,
): RideDay[] {
  if (count < 2 || points.length < 2) return [];
  const { along } = cumulativeDistances(points);
  const { up: climbed } = climbedOn(points);
  const last = points.length - 1;
  const { secondsAt } = wayTimes(points, paceAtAverage([along[last]! / 1000, climbed[last]!, 0], averageKmh));
  const shareAt = mode === 'distance' ? (point: number) => along[point]! : secondsAt;
  const bounds = Array.from({ length: count + 1 }, (_, day) => {
    if (day === 0) return 0;
    if (day === count) return last;
    const end = (shareAt(last) * day) / count;
    const point = firstWhere(points.length, (point) => shareAt(point) >= end);
    return clamp(point, 1, last);
  });
  return bounds.slice(1).map((endIdx, index) => {
    const startIdx = bounds[index]!;
    const distKm = (along[endIdx]! - along[startIdx]!) / 1000;
    const ascentM = climbed[endIdx]! - climbed[startIdx]!;
    const hours = (secondsAt(endIdx) - secondsAt(startIdx)) / 3600;
    return { index, startIdx, endIdx, distKm, ascentM: wholeNumber(ascentM), hours };
  });
}
