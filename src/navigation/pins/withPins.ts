import type { RoutePoint } from '../../base/geodesy.ts';
import type { WatchRoute } from '../../phone/modules/ambitUsb.ts';
import { parseRouteGpx, placesOnRoute } from '../gpxRoute.ts';
import { MAX_TOTAL_WAYPOINTS } from '../routeLimits.ts';
import { hashText, textOfGpx } from '../storedGpx.ts';
import { computeDistanceAscentDescent, thinnedRoute, tiedTo } from '../watchRoute.ts';
import type { OptionalWaypoints } from '../waypointRoom.ts';
import { analyzePins } from './analyzePins.ts';
import { ENDS, heaviest, makePins, type RoutePin } from './makePins.ts';
import { leastNeededFirst, type WeighedWaypoint } from './optionalPins.ts';
import { WEIGHT } from './pinWords.ts';

/** A route in the form that a watch accepts, with its direction pins among its waypoints. */
export interface PinnedRoute {
  route: WatchRoute;
  optional: OptionalWaypoints;
  /** The greatest distance between the road and the thinned line. */
  offRoadM: number;
  /** Identifies the GPX text that it was made from. */
  hash: string;
}

export function withPins(source: string | Uint8Array, fallbackName: string, nowMs: number): PinnedRoute {
  const xml = textOfGpx(source);
  const { name, points, turns } = parseRouteGpx(xml, fallbackName);
  const analysis = analyzePins(points, turns);
  const all = makePins(analysis, 'ambit');
  // The line needs its points itself, so none is spent on a pin that no watch would get.
  const { line, pins } = lineWithPins(points, analysis.cum, heaviest(all, MAX_TOTAL_WAYPOINTS / 2));
  const places = tiedTo(line, placesOnRoute(xml)).map((place) => ({
    ...place,
    kind: 'place' as const,
    weight: WEIGHT.place,
  }));
  // A watch announces them in the order of the route.
  const waypoints = [...pins, ...places].sort((a, b) => a.at - b.at);
  const { route, offRoadM } = thinnedRoute({ name, points: line, waypoints }, nowMs);
  const optional = waypoints.flatMap(({ kind, weight }, at): WeighedWaypoint[] =>
    weight < ENDS ? [{ at, weight, kind: kind === 'ok' || kind === 'place' ? kind : 'direction' }] : [],
  );
  return {
    route: { ...route, ...computeDistanceAscentDescent(points) },
    optional: {
      order: leastNeededFirst(optional),
      allPins: all.filter(({ kind, weight }) => kind !== 'ok' && weight < ENDS).length,
    },
    offRoadM,
    hash: hashText(xml),
  };
}

/** The line with a point for each pin, so that a watch ties the pin to the right pass of a place. */
function lineWithPins(points: readonly RoutePoint[], cum: Float64Array, pins: readonly RoutePin[]) {
  const line: RoutePoint[] = [];
  const tied: (RoutePin & { at: number })[] = [];
  let next = 0;
  points.forEach((point, i) => {
    for (let pin = pins[next]; pin && pin.along <= cum[i]!; pin = pins[++next]) {
      tied.push({ ...pin, at: line.length });
      if (pin.along < cum[i]!) line.push({ lat: pin.lat, lon: pin.lon, ele: line.at(-1)?.ele ?? null });
    }
    line.push(point);
  });
  return { line, pins: tied };
}
