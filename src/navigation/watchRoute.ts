import { climbedAlong } from '../base/climbing.ts';
import { wholeNumber } from '../base/figures.ts';
import { haversineM } from '../base/geodesy.ts';
import { firstLetters } from '../base/letters.ts';
import { LONGEST_NAME } from '../devices/watch/navigationRegions.ts';
import type { WatchRoute } from '../phone/modules/ambitUsb.ts';
import { phone } from '../phone/phone.ts';
import { type GpxRoutePoint, nearestPointIndex, parseRouteGpx } from './gpxRoute.ts';
import { offLineM, simplifyRoute } from './simplifyRoute.ts';

const MOST_POINTS = 1000;

/**
 * A GPX text as the watch takes it: thinned, with each waypoint tied to a point of the route. Its name stays whole until
 * a watch is known that it goes to.
 */
export const routeFromGpx = (xml: string, fallbackName: string, nowMs?: number): WatchRoute =>
  thinnedRoute(xml, fallbackName, nowMs).route;

/** `offRoadM`: how far the road lies off the thinned line at its worst. */
export function thinnedRoute(
  xml: string,
  fallbackName: string,
  nowMs: number = phone().clock.now(),
): { route: WatchRoute; offRoadM: number } {
  const { name, points, waypoints } = parseRouteGpx(xml, fallbackName);
  const tied = waypoints.map((waypoint) => nearestPointIndex(points, waypoint));
  // No watch takes so many, and the line needs its points, too.
  const kept = simplifyRoute(points, MOST_POINTS, tied.slice(0, MOST_POINTS / 2))!;
  const thinned = kept.map((at) => points[at]!);
  const places = new Map(kept.map((from, to) => [from, to]));
  const route = {
    name,
    points: thinned.map(({ latitude, longitude, elevation }) => ({
      lat: latitude,
      lon: longitude,
      alt: elevation === null ? null : wholeNumber(elevation),
    })),
    waypoints: waypoints.map((waypoint, i) => ({
      lat: waypoint.latitude,
      lon: waypoint.longitude,
      name: firstLetters(waypoint.name, LONGEST_NAME),
      pointIndex: places.get(tied[i]!) ?? nearestPointIndex(thinned, waypoint),
    })),
    ...computeDistanceAscentDescent(points),
    timestampSec: Math.floor(nowMs / 1000),
  };
  return { route, offRoadM: offLineM(points, kept) };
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
