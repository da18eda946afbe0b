import { longitudeBeside, type Place, RAD } from '../base/geodesy.ts';

/** Metres east and north, by column. */
export interface PlaneLine {
  x: Float64Array;
  y: Float64Array;
}

const SPHERE_RADIUS_M = 6_378_100;

export const meanLatitude = (points: readonly Place[]): number =>
  points.reduce((sum, { lat }) => sum + lat, 0) / points.length;

/** Points of the earth on a plane that is true to scale at one latitude. */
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
 * The point between two others that lies farthest from the straight way between them. The first of equally far ones;
 * index -1 where none lies between.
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

/** How far a point lies from the straight way between two others, which ends at them. */
export function offLegM({ x, y }: PlaneLine, at: number, from: number, to: number): number {
  const east = x[to]! - x[from]!;
  const north = y[to]! - y[from]!;
  const dx = x[at]! - x[from]!;
  const dy = y[at]! - y[from]!;
  const part = Math.min(1, Math.max(0, (dx * east + dy * north) / (east * east + north * north || 1)));
  return Math.sqrt((dx - part * east) ** 2 + (dy - part * north) ** 2);
}

/** Asked millions of times on a long route: `Math.hypot` would take several times as long. */
export const distanceM = ({ x, y }: PlaneLine, a: number, b: number): number =>
  Math.sqrt((x[a]! - x[b]!) ** 2 + (y[a]! - y[b]!) ** 2);

/** From a point of one line to one of another. */
export const apartM = (line: PlaneLine, at: number, other: PlaneLine, there: number): number =>
  Math.sqrt((line.x[at]! - other.x[there]!) ** 2 + (line.y[at]! - other.y[there]!) ** 2);
