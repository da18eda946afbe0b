import { written } from '../base/figures.ts';
import { either } from '../base/language.ts';
import { firstBytes } from '../base/letters.ts';
import { LONGEST_NAME, type NavRoute, type WatchNavigation } from '../devices/watch/navigationRegions.ts';
import type { WatchRoute } from '../phone/modules/ambitUsb.ts';
import { nearestPointIndex } from './gpxRoute.ts';

/** The limits of the Ambit3 family's route memory. These watches only accept the whole list at once. */

export const MAX_ROUTES = 50;
/** First-generation watches have the same limit. */
export const MAX_TOTAL_POINTS = 10_000;
export const MAX_TOTAL_WAYPOINTS = 100;

/** The name as the watch stores it. To the watch, routes with the same stored name are one route. */
export const storedName = (name = '', mostBytes = LONGEST_NAME): string => firstBytes(name, mostBytes).trim();

/** All routes on the watch except the one with this name, in the form in which they are written back. */
export function existingRoutesToKeep(
  navigation: WatchNavigation,
  name: string,
  timestampSec: number,
): WatchRoute[] {
  const excluded = storedName(name);
  return navigation.routes
    .filter((route) => route.points.length > 1 && storedName(route.name) !== excluded)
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

/**
 * The route's own waypoints, in its order. If several routes share a name, the list has the waypoints of one route
 * after those of another, and the ranks start again with each route.
 */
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

/**
 * Ties each waypoint to its nearest point, searching onwards from the previous waypoint's point: the watch
 * announces them in the order of the route.
 */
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

/** The waypoints for a route that has none. */
function startAndEnd(points: RoutePoints): WatchRoute['waypoints'] {
  const at = (name: string, pointIndex: number) => {
    const { lat, lon } = points[pointIndex]!;
    return { name, lat, lon, pointIndex };
  };
  return [at('Start', 0), at('End', points.length - 1)];
}

const countPoints = (routes: readonly WatchRoute[]): number =>
  routes.reduce((sum, { points }) => sum + points.length, 0);

const countWaypoints = (routes: readonly WatchRoute[]): number =>
  routes.reduce((sum, { waypoints }) => sum + waypoints.length, 0);

/**
 * The watch's whole list with the new route at its end. It replaces a route with the same stored name.
 * Nothing in the app calls this yet.
 */
export const mergeRoutes = (navigation: WatchNavigation, route: WatchRoute): WatchRoute[] =>
  withinLimits([...existingRoutesToKeep(navigation, route.name, route.timestampSec), route]);

/** Returns the list unchanged, or throws if the watch can't hold it. The new route is the last one. */
export function withinLimits(all: WatchRoute[]): WatchRoute[] {
  const points = countPoints(all);
  const waypoints = countWaypoints(all);
  if (all.length > MAX_ROUTES) {
    throw new Error(
      either(
        `The watch holds ${MAX_ROUTES} routes; it has ${all.length - 1} already. Remove one first.`,
        `La montre ne peut contenir que ${MAX_ROUTES} itinéraires et en a déjà ${all.length - 1}. Retirez-en un d’abord.`,
      ),
    );
  }
  if (points > MAX_TOTAL_POINTS) {
    throw new Error(
      either(
        `The watch holds ${written(MAX_TOTAL_POINTS)} route points in all; this would make ${written(points)}. Remove a route first.`,
        `La montre ne peut contenir que ${written(MAX_TOTAL_POINTS)} points d’itinéraire en tout ; cela en ferait ${written(points)}. Retirez d’abord un itinéraire.`,
      ),
    );
  }
  if (waypoints > MAX_TOTAL_WAYPOINTS) {
    throw new Error(
      either(
        `The watch holds ${MAX_TOTAL_WAYPOINTS} POIs along routes in all; this would make ${waypoints}. Remove a route first.`,
        `La montre ne peut contenir que ${MAX_TOTAL_WAYPOINTS} POI d’itinéraire en tout ; cela en ferait ${waypoints}. Retirez d’abord un itinéraire.`,
      ),
    );
  }
  return all;
}
