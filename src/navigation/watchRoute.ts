import { climbedAlong } from '../base/climbing.ts';
import { wholeNumber } from '../base/figures.ts';
import { haversineM } from '../base/geodesy.ts';
import { either } from '../base/language.ts';
import { firstLetters } from '../base/letters.ts';
import type { WatchRoute } from '../phone/modules/ambitUsb.ts';
import { phone } from '../phone/phone.ts';
import { type GpxRoutePoint, nearestPointIndex, parseRouteGpx, placesOnRoute } from './gpxRoute.ts';
import { LONGEST_NAME, MAX_TOTAL_WAYPOINTS } from './routeLimits.ts';
import { simplifyRoute } from './simplifyRoute.ts';

const MOST_POINTS = 1000;

/**
 * A GPX text as the watch takes it: thinned, with each waypoint tied to a point of the route. Its name stays whole until
 * a watch is known that it goes to.
 */
export function routeFromGpx(
  xml: string,
  fallbackName: string,
  nowMs: number = phone().clock.now(),
): WatchRoute {
  const { name, points, waypoints: ends } = parseRouteGpx(xml, fallbackName);
  const own = placesOnRoute(xml);
  const waypoints = own.length ? own : ends;
  const tied = waypoints.map((waypoint) => nearestPointIndex(points, waypoint));
  // More places than that get onto no watch, and need no point of their own.
  const kept = simplifyRoute(points, MOST_POINTS, tied.slice(0, MAX_TOTAL_WAYPOINTS));
  if (!kept) {
    throw new Error(
      either(
        `This route has too many bends for the ${MOST_POINTS} points that a watch takes.`,
        `Cet itinéraire a trop de virages pour les ${MOST_POINTS} points qu’accepte la montre.`,
      ),
    );
  }
  const places = new Map(kept.map((from, to) => [from, to]));
  return {
    name,
    points: kept.map((at) => {
      const { latitude, longitude, elevation } = points[at]!;
      return { lat: latitude, lon: longitude, alt: elevation === null ? null : wholeNumber(elevation) };
    }),
    waypoints: waypoints.map((waypoint, i) => ({
      lat: waypoint.latitude,
      lon: waypoint.longitude,
      name: firstLetters(waypoint.name, LONGEST_NAME),
      pointIndex: places.get(tied[i]!) ?? 0,
    })),
    ...computeDistanceAscentDescent(points),
    timestampSec: Math.floor(nowMs / 1000),
  };
}

/** Whole metres. */
export function computeDistanceAscentDescent(points: readonly GpxRoutePoint[]) {
  const along = new Float64Array(points.length);
  for (let at = 1; at < points.length; at++) {
    const [from, to] = [points[at - 1]!, points[at]!];
    along[at] = along[at - 1]! + haversineM(from.latitude, from.longitude, to.latitude, to.longitude);
  }
  const heights = points.map(({ elevation }) => elevation);
  const { up, down } = climbedAlong(heights, along);
  const [distanceM, ascentM, descentM] = [along, up, down].map((metres) => wholeNumber(metres.at(-1) ?? 0));
  return { distanceM: distanceM!, ascentM: ascentM!, descentM: descentM! };
}
