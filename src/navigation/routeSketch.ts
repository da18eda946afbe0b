import type { Place } from '../base/geodesy.ts';
import { parseRouteGpx } from './gpxRoute.ts';
import { simplifyRoute } from './simplifyRoute.ts';
import { textOfGpx } from './storedGpx.ts';
import { computeDistanceAscentDescent } from './watchRoute.ts';

/** What a list shows of a route. */
export interface RouteSketch {
  name: string;
  /** Only enough of them to show the shape. */
  points: Place[];
  /** The number of points in the file. */
  pointCount: number;
  distanceM: number;
  ascentM: number;
  descentM: number;
}

const MOST_POINTS = 500;

export function sketchRoute(source: string | Uint8Array, fallbackName: string): RouteSketch {
  const { name, points } = parseRouteGpx(textOfGpx(source), fallbackName);
  const shape = simplifyRoute(points, MOST_POINTS) ?? [];
  return {
    name,
    points: shape.map((at) => points[at]!),
    pointCount: points.length,
    ...computeDistanceAscentDescent(points),
  };
}
