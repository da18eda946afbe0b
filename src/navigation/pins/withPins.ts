import type { WatchRoute } from '../../phone/modules/ambitUsb.ts';
import { parseRouteGpx } from '../gpxRoute.ts';
import type { SpareWaypoints } from '../routeLimits.ts';
import { textOfGpx } from '../storedGpx.ts';
import { computeDistanceAscentDescent, thinnedRoute } from '../watchRoute.ts';
import { buildRoutePins } from './buildRoutePins.ts';
import type { RoutePin } from './makePins.ts';

/** A route as a watch takes it, with its direction pins among its waypoints. */
export interface PinnedRoute {
  route: WatchRoute;
  spare: SpareWaypoints;
  /** How far the road lies off the line at its worst. */
  offRoadM: number;
}

export function withPins(source: string | Uint8Array, fallbackName: string, nowMs: number): PinnedRoute {
  const xml = textOfGpx(source);
  const { name, points } = parseRouteGpx(xml, fallbackName);
  const { gpx, pins } = buildRoutePins(xml, { name, target: 'ambit' });
  const { route, offRoadM } = thinnedRoute(gpx, name, nowMs);
  // The file has the pins first; a watch announces all waypoints in the order of the route.
  const marks = route.waypoints
    .map((waypoint, at) => ({ waypoint, pin: pins[at] }))
    .sort((a, b) => a.waypoint.pointIndex - b.waypoint.pointIndex);
  const weight = (at: number) => marks[at]!.pin?.weight ?? 0;
  const positions = (isOne: (kind?: RoutePin['kind']) => boolean) =>
    [...marks.keys()].filter((at) => isOne(marks[at]!.pin?.kind)).sort((a, b) => weight(a) - weight(b));
  return {
    route: {
      ...route,
      ...computeDistanceAscentDescent(points),
      waypoints: marks.map(({ waypoint }) => waypoint),
    },
    spare: {
      oks: positions((kind) => kind === 'ok'),
      pins: positions((kind) => kind === 'turn' || kind === 'decision' || kind === 'merged'),
      places: positions((kind) => !kind).reverse(),
    },
    offRoadM,
  };
}
