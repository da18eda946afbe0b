import type { Place } from '../../base/geodesy.ts';
import { either } from '../../base/language.ts';
import { plainXml, visitPoints } from '../../library/formats/gpxPoints.ts';

export interface BikeRoutePoint extends Place {
  /** Metres; 0 if the file has none. */
  ele: number;
}

/** The points of all routes and tracks in a GPX text, in document order. They are the same as on the Route screen. */
export function parseGpxPoints(gpx: string): BikeRoutePoint[] {
  const points: BikeRoutePoint[] = [];
  visitPoints(plainXml(gpx).replaceAll('rtept', 'trkpt'), (lat, lon, ele) =>
    points.push({ lat, lon, ele: ele || 0 }),
  );
  return points;
}

/**
 * The outermost coordinates. They aren't adjusted at the date line, because the
 * devices accept no longitude beyond 180.
 */
export function edgesOf(points: readonly Place[]) {
  const edges = { north: -Infinity, south: Infinity, east: -Infinity, west: Infinity };
  for (const { lat, lon } of points) {
    edges.north = Math.max(edges.north, lat);
    edges.south = Math.min(edges.south, lat);
    edges.east = Math.max(edges.east, lon);
    edges.west = Math.min(edges.west, lon);
  }
  return edges;
}

export const tooShortText = () => either('GPX has fewer than 2 points', 'Ce GPX a moins de 2 points');

/** Keeps points at regular steps, and the last one: at most one more than `most`. Keeps all of them if `most` is 0. */
export function decimate<Point>(points: readonly Point[], most: number): readonly Point[] {
  if (most <= 0 || points.length <= most) return points;
  const step = Math.ceil(points.length / most);
  return points.filter((_, i) => i % step === 0 || i === points.length - 1);
}
