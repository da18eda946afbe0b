import { climbedTo } from './climbing.ts';
import { roundHalfEven } from './rounding.ts';
import { cumulativeDistances, type RoutePoint } from './routePoints.ts';

/** The stretch from one control to the next. */
export interface RouteSegment {
  start_km: number;
  end_km: number;
  distance_km: number;
  ascent_m: number;
  descent_m: number;
}

/** Rounds a distance, so that equal results are the same point of the route. */
export const placeOf = (km: number): number => roundHalfEven(km, 6);

/** Divides the route at the given distances. Empty for a route without length. */
export function segmentRoute(points: readonly RoutePoint[], cutsKm: readonly number[]): RouteSegment[] {
  const routeKm = cumulativeDistances(points).totalM / 1000;
  if (routeKm <= 0) return [];
  const cuts = new Set(cutsKm.filter((km) => km > 0 && km < routeKm).map(placeOf));
  const ends = [...[...cuts].sort((a, b) => a - b), routeKm];
  return ends.map((end_km, i) => {
    const start_km = ends[i - 1] ?? 0;
    const [from, to] = [climbedTo(points, start_km), climbedTo(points, end_km)];
    return {
      start_km,
      end_km,
      distance_km: end_km - start_km,
      ascent_m: to.upM - from.upM,
      descent_m: to.downM - from.downM,
    };
  });
}
