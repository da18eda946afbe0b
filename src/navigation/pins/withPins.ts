import type { WatchRoute } from '../../phone/modules/ambitUsb.ts';
import { pointsToGpx } from '../pointsToGpx.ts';
import { routeFromGpx } from '../watchRoute.ts';
import { buildRoutePins } from './buildRoutePins.ts';

export interface PinnedRoute {
  route: WatchRoute;
  /** Without those at the route's ends; none when the route goes without pins. */
  pins: number | null;
  /** Why it does. */
  note: string;
}

export const routeGpx = ({ name, points }: WatchRoute): string =>
  pointsToGpx(
    name,
    points.map(({ lat, lon, alt }) => ({ lat, lon, ele: alt })),
  );

/** The route with its direction pins as waypoints, or as it was. */
export function withPins(route: WatchRoute): PinnedRoute {
  try {
    const { gpx, stats } = buildRoutePins(routeGpx(route), { name: route.name, target: 'ambit' });
    const { distanceM, ascentM, descentM, timestampSec } = route;
    const pinned = routeFromGpx(gpx, route.name, timestampSec * 1000);
    return { route: { ...pinned, distanceM, ascentM, descentM }, pins: stats.pins, note: '' };
  } catch (error) {
    return { route, pins: null, note: error instanceof Error ? error.message : '' };
  }
}
