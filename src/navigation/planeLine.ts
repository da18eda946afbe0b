import { longitudeBeside, type Place, RAD } from '../base/geodesy.ts';

/** Each point's metres east (`x`) and north (`y`). */
export interface PlaneLine {
  x: Float64Array;
  y: Float64Array;
}

const SPHERE_RADIUS_M = 6_378_100;

export const meanLatitude = (points: readonly Place[]): number =>
  points.reduce((sum, { lat }) => sum + lat, 0) / points.length;

/** Projects places onto a plane that is true to scale at one latitude. */
export function planeOf(
  points: readonly Place[],
  trueLatitude = meanLatitude(points),
  radiusM = SPHERE_RADIUS_M,
): PlaneLine {
  const line = { x: new Float64Array(points.length), y: new Float64Array(points.length) };
  const circleRadiusM = radiusM * Math.cos(trueLatitude * RAD);
  const first = points[0]?.lon ?? 0;
  points.forEach(({ lat, lon }, at) => {
    line.x[at] = circleRadiusM * longitudeBeside(lon, first) * RAD;
    line.y[at] = radiusM * lat * RAD;
  });
  return line;
}

/**
 * Of the points between two others, the one farthest from the straight line between these two. The first of
 * several equally far ones; index -1 if there are none.
 */
export function farthestBetween(line: PlaneLine, from: number, to: number) {
  let index = -1;
  let distanceM = -1;
  for (let at = from + 1; at < to; at++) {
    const apart = offLegM(line, at, from, to);
    if (apart > distanceM) {
      index = at;
      distanceM = apart;
    }
  }
  return { index, distanceM };
}

/** How far a point is from the straight line between two others, which ends at them. */
export function offLegM({ x, y }: PlaneLine, at: number, from: number, to: number): number {
  const east = x[to]! - x[from]!;
  const north = y[to]! - y[from]!;
  const dx = x[at]! - x[from]!;
  const dy = y[at]! - y[from]!;
  const part = Math.min(1, Math.max(0, (dx * east + dy * north) / (east * east + north * north || 1)));
  return Math.sqrt((dx - part * east) ** 2 + (dy - part * north) ** 2);
}

/** Called millions of times for a long route: `Math.hypot` would take several times as long. */
export const distanceM = ({ x, y }: PlaneLine, a: number, b: number): number =>
  Math.sqrt((x[a]! - x[b]!) ** 2 + (y[a]! - y[b]!) ** 2);

/** The distance of each point from the start, along the line. */
export function distancesAlong(line: PlaneLine): Float64Array {
  const along = new Float64Array(line.x.length);
  for (let at = 1; at < along.length; at++) along[at] = along[at - 1]! + distanceM(line, at - 1, at);
  return along;
}

/** The distance from a point of one line to a point of another. */
export const apartM = (line: PlaneLine, at: number, other: PlaneLine, there: number): number =>
  Math.sqrt((line.x[at]! - other.x[there]!) ** 2 + (line.y[at]! - other.y[there]!) ** 2);
