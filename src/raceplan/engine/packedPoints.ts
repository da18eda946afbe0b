import type { RoutePoint } from './routePoints.ts';

/**
 * Latitude, longitude, elevation and whether it is a start, for each point in turn. Plain numbers reach a worker much
 * faster than records.
 */
export type PackedPoints = Float64Array;

const SIZE = 4;

export function packPoints(points: readonly RoutePoint[]): PackedPoints {
  const packed = new Float64Array(points.length * SIZE);
  points.forEach(({ lat, lon, ele, isStart }, i) => {
    packed.set([lat, lon, ele ?? Number.NaN, isStart ? 1 : 0], i * SIZE);
  });
  return packed;
}

export function unpackPoints(packed: PackedPoints): RoutePoint[] {
  const points: RoutePoint[] = [];
  for (let i = 0; i < packed.length; i += SIZE) {
    const ele = packed[i + 2]!;
    const point: RoutePoint = { lat: packed[i]!, lon: packed[i + 1]!, ele: Number.isNaN(ele) ? null : ele };
    if (packed[i + 3]) point.isStart = true;
    points.push(point);
  }
  return points;
}
