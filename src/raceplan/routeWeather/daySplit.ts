import { wholeNumber } from '../../base/figures.ts';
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

/** Days of the same length, or of the same effort; none for a single day. */
export function splitDays(
  points: readonly RoutePoint[],
  count: number,
  mode: SplitMode,
  paceKmh: number,
): RideDay[] {
  if (count < 2 || points.length < 2) return [];
  const { along } = cumulativeDistances(points);
  const climbed = climbedAlong(points);
  const effort = mode === 'distance' ? along : along.map((metres, i) => metres + CLIMB_WEIGHT * climbed[i]!);
  const last = points.length - 1;
  const total = effort[last]! || 1;
  const bounds = Array.from({ length: count + 1 }, (_, day) => {
    if (day === 0) return 0;
    return day === count ? last : Math.min(last, Math.max(1, firstFrom(effort, (total * day) / count)));
  });
  return bounds.slice(1).map((endIdx, index) => {
    const startIdx = bounds[index]!;
    const distKm = (along[endIdx]! - along[startIdx]!) / 1000;
    const ascentM = wholeNumber(climbed[endIdx]! - climbed[startIdx]!);
    return { index, startIdx, endIdx, distKm, ascentM, hours: distKm / paceKmh };
  });
}

/** Metres up to each point; a step from or to a point without elevation doesn't count. */
function climbedAlong(points: readonly RoutePoint[]): Float64Array {
  const climbed = new Float64Array(points.length);
  for (let i = 1; i < points.length; i++) {
    const [from, to] = [points[i - 1]!.ele, points[i]!.ele];
    climbed[i] = climbed[i - 1]! + (from === null || to === null ? 0 : Math.max(0, to - from));
  }
  return climbed;
}
