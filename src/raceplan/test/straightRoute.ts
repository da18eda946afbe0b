import { EARTH_RADIUS_M } from '../../base/geodesy.ts';
import type { RoutePoint } from '../engine/routePoints.ts';

const KM = 180 / (Math.PI * (EARTH_RADIUS_M / 1000));

/** A route due north from a place, with a point every `stepKm`. `elevation` returns metres for a distance in km. */
export function straightRoute(
  km: number,
  {
    stepKm = 0.1,
    from = { lat: 45, lon: 5 },
    elevation = () => 100,
  }: {
    stepKm?: number;
    from?: { lat: number; lon: number };
    elevation?: (km: number) => number | null;
  } = {},
): RoutePoint[] {
  const steps = Math.round(km / stepKm);
  return Array.from({ length: steps + 1 }, (_, i) => {
    const at = (km * i) / steps;
    return { lat: from.lat + at * KM, lon: from.lon, ele: elevation(at) };
  });
}
