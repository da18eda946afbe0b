import type { WatchRoute } from '../../phone/modules/ambitUsb.ts';
import { nearestPointIndex } from '../gpxRoute.ts';
import { pointsToGpx } from '../pointsToGpx.ts';
import { inOrder, type SpareWaypoints, spareWaypoints } from '../routeLimits.ts';
import { routeFromGpx } from '../watchRoute.ts';
import { buildRoutePins } from './buildRoutePins.ts';

export interface PinnedRoute extends SpareWaypoints {
  route: WatchRoute;
  /** Why it goes without pins. */
  note: string;
}

type Waypoints = WatchRoute['waypoints'];

const routeGpx = ({ name, points }: WatchRoute): string =>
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
    const hasHeights = route.points.some(({ alt }) => alt !== null);
    const points = hasHeights ? pinned.points : pinned.points.map((point) => ({ ...point, alt: null }));
    // The pins tell the route's ends.
    const own = spareWaypoints(route).places.map((at) => {
      const place = route.waypoints[at]!;
      return { ...place, pointIndex: nearest(pinned.points, place) };
    });
    const waypoints = inOrder([...pinned.waypoints, ...own]);
    return {
      route: { ...pinned, points, waypoints, distanceM, ascentM, descentM },
      pins: stats.pins,
      note: '',
      places: own.map((place) => waypoints.indexOf(place)),
    };
  } catch (error) {
    return { route, ...spareWaypoints(route), note: error instanceof Error ? error.message : '' };
  }
}

const nearest = (points: WatchRoute['points'], { lat, lon }: Waypoints[number]): number =>
  nearestPointIndex(
    points.map((point) => ({ latitude: point.lat, longitude: point.lon })),
    { latitude: lat, longitude: lon },
  );
