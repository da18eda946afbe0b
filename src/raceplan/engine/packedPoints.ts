import type { RoutePoint } from './routePoints.ts';

/** Latitude, longitude and elevation of each point in turn: passed to a worker, numbers are much lighter than records. */
export type PackedPoints = Float64Array;

export function packPoints(points: readonly RoutePoint[]): PackedPoints {
  const packed = new Float64Array(points.length * 3);
  points.forEach(({ lat, lon, ele }, i) => {
    packed.set([lat, lon, ele ?? Number.NaN], i * 3);
  });
  return packed;
}

export function unpackPoints(packed: PackedPoints): RoutePoint[] {
  const points: RoutePoint[] = [];
  for (let i = 0; i < packed.length; i += 3) {
    const ele = packed[i + 2]!;
    points.push({ lat: packed[i]!, lon: packed[i + 1]!, ele: Number.isNaN(ele) ? null : ele });
  }
  return points;
}
