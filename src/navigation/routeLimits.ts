import { written } from '../base/figures.ts';
import { either } from '../base/language.ts';
import { firstBytes } from '../base/letters.ts';
import { LONGEST_NAME, type NavRoute, type WatchNavigation } from '../devices/watch/navigationRegions.ts';
import type { WatchRoute } from '../phone/modules/ambitUsb.ts';
import { nearestPointIndex } from './gpxRoute.ts';

/** What the route memory of the Ambit3 family takes: always the whole list at once. */

export const MAX_ROUTES = 50;
export const MAX_TOTAL_POINTS = 10_000;
export const MAX_TOTAL_WAYPOINTS = 100;

/** The name as the watch keeps it. Routes of one stored name are one route to it. */
export const storedName = (name = '', mostBytes = LONGEST_NAME): string => firstBytes(name, mostBytes).trim();

/** The watch's routes but the one of that name, as the watch takes them back. */
export function existingRoutesToKeep(
  navigation: WatchNavigation,
  name: string,
  timestampSec: number,
): WatchRoute[] {
  const leaving = storedName(name);
  return navigation.routes
    .filter((route) => route.points.length > 1 && storedName(route.name) !== leaving)
    .map((route) => {
      const points = route.points.map(({ lat, lon, ele }) => ({ lat, lon, alt: ele }));
      const own = waypointsOf(route, navigation).map(({ name, lat, lon }) => ({ name, lat, lon }));
      return {
        name: route.name,
        points,
        waypoints: own.length ? tiedToPoints(own, points) : startAndEnd(points),
        distanceM: route.distanceM,
        ascentM: route.ascentM,
        descentM: route.descentM,
        timestampSec,
      };
    });
}

/** In the order of the route. Namesakes have theirs one route after the other, and each one's ranks begin anew. */
function waypointsOf(route: NavRoute, { routes, waypoints }: WatchNavigation) {
  const name = storedName(route.name);
  const named = waypoints
    .map((waypoint, position) => ({ ...waypoint, rank: waypoint.rank ?? position }))
    .filter(({ routeName }) => storedName(routeName) === name);
  const namesakes = routes.filter((other) => storedName(other.name) === name);
  let turn = 0;
  return named
    .filter(({ rank }, at) => {
      if (at && rank <= named[at - 1]!.rank && turn < namesakes.length - 1) turn++;
      return namesakes[turn] === route;
    })
    .sort((a, b) => a.rank - b.rank);
}

type RoutePoints = WatchRoute['points'];

/** Each at its nearest point from the one before on: the watch announces them in the order of the route. */
export function tiedToPoints(
  waypoints: readonly Omit<WatchRoute['waypoints'][number], 'pointIndex'>[],
  points: RoutePoints,
) {
  let pointIndex = 0;
  return waypoints.map((waypoint) => {
    pointIndex = nearestPointIndex(points, waypoint, pointIndex);
    return { ...waypoint, pointIndex };
  });
}

/** What stands for the waypoints of a route without any. */
function startAndEnd(points: RoutePoints): WatchRoute['waypoints'] {
  const at = (name: string, pointIndex: number) => {
    const { lat, lon } = points[pointIndex]!;
    return { name, lat, lon, pointIndex };
  };
  return [at('Start', 0), at('End', points.length - 1)];
}

export const countPoints = (routes: readonly WatchRoute[]): number =>
  routes.reduce((sum, { points }) => sum + points.length, 0);

const countWaypoints = (routes: readonly WatchRoute[]): number =>
  routes.reduce((sum, { waypoints }) => sum + waypoints.length, 0);

/**
 * The watch's whole list with the new route at its end, in place of one of the same stored name.
 * Nothing in the app calls this yet.
 */
export const mergeRoutes = (navigation: WatchNavigation, route: WatchRoute): WatchRoute[] =>
  withinLimits([...existingRoutesToKeep(navigation, route.name, route.timestampSec), route]);

/** The watch's whole list, the new route at its end. */
export function withinLimits(all: WatchRoute[]): WatchRoute[] {
  const points = countPoints(all);
  const waypoints = countWaypoints(all);
  if (all.length > MAX_ROUTES) {
    throw new Error(
      either(
        `The watch holds ${MAX_ROUTES} routes; it has ${all.length - 1} already. Remove one first.`,
        `La montre contient ${MAX_ROUTES} itinéraires au plus ; elle en a déjà ${all.length - 1}. Retirez-en d’abord un.`,
      ),
    );
  }
  if (points > MAX_TOTAL_POINTS) {
    throw new Error(
      either(
        `The watch holds ${written(MAX_TOTAL_POINTS)} points of routes in all; this would make ${written(points)}. Remove a route first.`,
        `La montre contient ${written(MAX_TOTAL_POINTS)} points d’itinéraires au plus ; cela en ferait ${written(points)}. Retirez d’abord un itinéraire.`,
      ),
    );
  }
  if (waypoints > MAX_TOTAL_WAYPOINTS) {
    throw new Error(
      either(
        `The watch holds ${MAX_TOTAL_WAYPOINTS} POIs along routes in all; this would make ${waypoints}. Remove a route first.`,
        `La montre contient ${MAX_TOTAL_WAYPOINTS} POI d’itinéraires au plus ; cela en ferait ${waypoints}. Retirez d’abord un itinéraire.`,
      ),
    );
  }
  return all;
}
