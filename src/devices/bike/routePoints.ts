import type { Place } from '../../base/geodesy.ts';
import { either } from '../../base/language.ts';
import { plainXml, visitPoints } from '../../library/formats/gpxPoints.ts';

export interface BikeRoutePoint extends Place {
  /** Metres; 0 when the file tells none. */
  ele: number;
}

/** The points of all routes and tracks of a GPX text, in document order; the same ones as the Route screen shows. */
export function parseGpxPoints(gpx: string): BikeRoutePoint[] {
  const points: BikeRoutePoint[] = [];
  visitPoints(plainXml(gpx).replaceAll('rtept', 'trkpt'), (lat, lon, ele) =>
    points.push({ lat, lon, ele: ele || 0 }),
  );
  return points;
}

/** The outermost degrees as the points tell them: the devices know no longitude past 180, also over the date line. */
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

/** Every so many points and the last one: at most one more than `most`. All of them when `most` is 0. */
export function decimate<Point>(points: readonly Point[], most: number): readonly Point[] {
  if (most <= 0 || points.length <= most) return points;
  const step = Math.ceil(points.length / most);
  return points.filter((_, i) => i % step === 0 || i === points.length - 1);
}
