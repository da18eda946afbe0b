import type { WatchRoute } from '../phone/modules/ambitUsb.ts';
import { countPoints, MAX_TOTAL_POINTS } from './routeLimits.ts';
import { douglasPeucker } from './simplifyRoute.ts';

/** By no more may the lines on a watch move to make room for another route. */
const TOLERANCES_M = [3, 5, 7, 10];

/** All routes give up the points that matter least, until the watch has room for their lines. */
export function sharePoints(routes: WatchRoute[]): WatchRoute[] {
  let shared = routes;
  for (const toleranceM of TOLERANCES_M) {
    if (countPoints(shared) > MAX_TOTAL_POINTS) shared = routes.map((route) => thinned(route, toleranceM));
  }
  return shared;
}

function thinned(route: WatchRoute, toleranceM: number): WatchRoute {
  const tied = route.waypoints.map(({ pointIndex }) => pointIndex);
  const kept = douglasPeucker(route.points, toleranceM, tied);
  const places = new Map(kept.map((from, to) => [from, to]));
  return {
    ...route,
    points: kept.map((at) => route.points[at]!),
    waypoints: route.waypoints.map((waypoint) => ({
      ...waypoint,
      pointIndex: places.get(waypoint.pointIndex)!,
    })),
  };
}
