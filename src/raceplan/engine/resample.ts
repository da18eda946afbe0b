import { bearing } from '../../base/geodesy.ts';
import { cumulativeDistances, placeAlong, type RoutePoint } from './routePoints.ts';

export interface RouteSample extends RoutePoint {
  /** From the start. */
  distM: number;
}

/** A point every `stepM` along the route, and the last point if more than a quarter of a step is left. */
export function resample(points: readonly RoutePoint[], stepM: number): RouteSample[] {
  const distances = cumulativeDistances(points);
  const { totalM } = distances;
  const samples: RouteSample[] = [];
  for (let distM = 0; distM <= totalM + 0.000001; distM += stepM) {
    const { next, part } = placeAlong(distances, distM);
    const [from, to] = [points[next - 1]!, points[next]!];
    const between = (a: number, b: number) => a + (b - a) * part;
    samples.push({
      lat: between(from.lat, to.lat),
      lon: between(from.lon, to.lon),
      ele: from.ele === null || to.ele === null ? null : between(from.ele, to.ele),
      distM,
    });
  }
  if (totalM - samples.at(-1)!.distM > stepM / 4) samples.push({ ...points.at(-1)!, distM: totalM });
  return samples;
}

/** The direction from a sample to the next one. The last sample has the same direction as the one before it. */
export function headingAt(samples: readonly RouteSample[], i: number, points: readonly RoutePoint[]): number {
  const from = Math.min(i, samples.length - 2);
  return from < 0 ? bearing(points[0]!, points.at(-1)!) : bearing(samples[from]!, samples[from + 1]!);
}
