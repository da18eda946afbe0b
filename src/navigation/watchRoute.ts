import { climbedAlong } from '../base/climbing.ts';
import { wholeNumber } from '../base/figures.ts';
import { haversineM, type RoutePoint } from '../base/geodesy.ts';
import { firstLetters } from '../base/letters.ts';
import { LONGEST_NAME } from '../devices/watch/navigationRegions.ts';
import type { WatchRoute } from '../phone/modules/ambitUsb.ts';
import { phone } from '../phone/phone.ts';
import { type GpxWaypoint, nearestPointIndex, parseRouteGpx } from './gpxRoute.ts';
import { offLineM, simplifyRoute } from './simplifyRoute.ts';

const MOST_POINTS = 1000;

/** Converts a GPX text into a route for a watch. The name stays whole until it is known which watch gets it. */
export function routeFromGpx(xml: string, fallbackName: string, nowMs = phone().clock.now()): WatchRoute {
  const { waypoints, ...route } = parseRouteGpx(xml, fallbackName);
  return thinnedRoute({ ...route, waypoints: tiedTo(route.points, waypoints) }, nowMs).route;
}

/** `at`: the index of the route's point that it is tied to. */
export type TiedWaypoint = GpxWaypoint & { at: number };

export const tiedTo = (points: readonly RoutePoint[], waypoints: readonly GpxWaypoint[]): TiedWaypoint[] =>
  waypoints.map((waypoint) => ({ ...waypoint, at: nearestPointIndex(points, waypoint) }));

interface WholeRoute {
  name: string;
  points: readonly RoutePoint[];
  waypoints: readonly TiedWaypoint[];
}

/** `offRoadM`: the greatest distance between the road and the thinned line. */
export function thinnedRoute(
  { name, points, waypoints }: WholeRoute,
  nowMs: number,
): { route: WatchRoute; offRoadM: number } {
  // No watch holds this many waypoints, and the line needs points too.
  const anchors = waypoints.slice(0, MOST_POINTS / 2).map(({ at }) => at);
  const kept = simplifyRoute(points, MOST_POINTS, anchors)!;
  const thinned = kept.map((at) => points[at]!);
  const places = new Map(kept.map((from, to) => [from, to]));
  const route = {
    name,
    points: thinned.map(({ lat, lon, ele }) => ({ lat, lon, alt: ele === null ? null : wholeNumber(ele) })),
    waypoints: waypoints.map((waypoint) => ({
      lat: waypoint.lat,
      lon: waypoint.lon,
      name: firstLetters(waypoint.name, LONGEST_NAME),
      pointIndex: places.get(waypoint.at) ?? nearestPointIndex(thinned, waypoint),
    })),
    ...computeDistanceAscentDescent(points),
    timestampSec: Math.floor(nowMs / 1000),
  };
  return { route, offRoadM: offLineM(points, kept) };
}

/** Whole metres. */
export function computeDistanceAscentDescent(points: readonly RoutePoint[]) {
  const along = new Float64Array(points.length);
  for (let at = 1; at < points.length; at++) {
    const [from, to] = [points[at - 1]!, points[at]!];
    along[at] = along[at - 1]! + haversineM(from.lat, from.lon, to.lat, to.lon);
  }
  const heights = points.map(({ ele }) => ele);
  const { up, down } = climbedAlong(heights, along);
  const [distanceM, ascentM, descentM] = [along, up, down].map((metres) => wholeNumber(metres.at(-1) ?? 0));
  return { distanceM: distanceM!, ascentM: ascentM!, descentM: descentM! };
}
