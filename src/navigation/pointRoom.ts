import { sumOf } from '../base/lists.ts';
import type { WatchRoute } from '../phone/modules/ambitUsb.ts';
import { MAX_TOTAL_POINTS } from './routeLimits.ts';
import { douglasPeucker } from './simplifyRoute.ts';

/** How far the lines on a watch may move to make room for another route. The smallest that is enough is used. */
const TOLERANCES_M = [3, 5, 7, 10];
export const MOST_MOVED_M = Math.max(...TOLERANCES_M);

type Line = Pick<WatchRoute, 'points' | 'waypoints'>;

/** Thins all routes until the watch has room for their lines. Returns the indices of the points that stay. */
export function pointsWithRoom(routes: readonly Line[]): number[][] {
  let kept = routes.map(({ points }) => [...points.keys()]);
  for (const toleranceM of TOLERANCES_M) {
    if (sumOf(kept.map(({ length }) => length)) <= MAX_TOTAL_POINTS) break;
    kept = routes.map(({ points, waypoints }) =>
      douglasPeucker(
        points,
        toleranceM,
        waypoints.map(({ pointIndex }) => pointIndex),
      ),
    );
  }
  return kept;
}

export function sharePoints(routes: readonly WatchRoute[]): WatchRoute[] {
  const kept = pointsWithRoom(routes);
  return routes.map((route, i) => {
    const places = new Map(kept[i]!.map((from, to) => [from, to]));
    return {
      ...route,
      points: kept[i]!.map((at) => route.points[at]!),
      waypoints: route.waypoints.map((waypoint) => ({
        ...waypoint,
        pointIndex: places.get(waypoint.pointIndex)!,
      })),
    };
  });
}
