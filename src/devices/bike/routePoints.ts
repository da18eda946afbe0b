import { haversineM, type Place } from '../../base/geodesy.ts';
import { plainXml, visitPoints } from '../../library/formats/gpxPoints.ts';

export interface BikeRoutePoint extends Place {
  /** Metres; 0 when the file tells none. */
  ele: number;
}

/** The points of all routes and tracks of a GPX text, in document order. */
export function parseGpxPoints(gpx: string): BikeRoutePoint[] {
  const points: BikeRoutePoint[] = [];
  visitPoints(plainXml(gpx).replaceAll('rtept', 'trkpt'), (lat, lon, ele) =>
    points.push({ lat, lon, ele: ele || 0 }),
  );
  return points;
}

export const TOO_SHORT = 'GPX has fewer than 2 points';

/** Every so many points and the last one: at most one more than `most`. All of them when `most` is 0. */
export function decimate<Point>(points: readonly Point[], most: number): readonly Point[] {
  if (most <= 0 || points.length <= most) return points;
  const step = Math.ceil(points.length / most);
  return points.filter((_, i) => i % step === 0 || i === points.length - 1);
}

/** Metres along the points. */
export function routeLengthM(points: readonly Place[]): number {
  let lengthM = 0;
  for (let i = 1; i < points.length; i++) {
    const [from, to] = [points[i - 1]!, points[i]!];
    lengthM += haversineM(from.lat, from.lon, to.lat, to.lon);
  }
  return lengthM;
}
