import { wholeNumber } from '../../base/figures.ts';
import { climbedOn } from '../engine/climbing.ts';
import { paceAtAverage } from '../engine/pace.ts';
import { cumulativeDistances, firstFrom, type RoutePoint } from '../engine/routePoints.ts';

export type SplitMode = 'distance' | 'effort';

/** What is ridden on one of several days. */
export interface RideDay {
  index: number;
  /** Places in the route's list of points; a day begins where the one before ended. */
  startIdx: number;
  endIdx: number;
  distKm: number;
  ascentM: number;
  hours: number;
}

/** A metre up takes as long as so many metres of flat road. */
const CLIMB_WEIGHT = 100;

/**
 * Days of the same length, or of the same effort; none for a single day. The pace is the average of the whole route: a day
 * with more climbs than the others is a slower one.
 */
export function splitDays(
  points: readonly RoutePoint[],
  count: number,
  mode: SplitMode,
  paceKmh: number,
): RideDay[] {
  if (count < 2 || points.length < 2) return [];
  const { along } = cumulativeDistances(points);
  const { up: climbed } = climbedOn(points);
  const effort = mode === 'distance' ? along : along.map((metres, i) => metres + CLIMB_WEIGHT * climbed[i]!);
  const last = points.length - 1;
  const total = effort[last]! || 1;
  const pace = paceAtAverage([along[last]! / 1000, climbed[last]!, 0], paceKmh);
  const bounds = Array.from({ length: count + 1 }, (_, day) => {
    if (day === 0) return 0;
    return day === count ? last : Math.min(last, Math.max(1, firstFrom(effort, (total * day) / count)));
  });
  return bounds.slice(1).map((endIdx, index) => {
    const startIdx = bounds[index]!;
    const distKm = (along[endIdx]! - along[startIdx]!) / 1000;
    const ascentM = climbed[endIdx]! - climbed[startIdx]!;
    const hours = (distKm * pace.perKmS + ascentM * pace.perMetreUpS) / 3600;
    return { index, startIdx, endIdx, distKm, ascentM: wholeNumber(ascentM), hours };
  });
}
