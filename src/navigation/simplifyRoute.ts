import { longitudeBeside, RAD } from '../base/geodesy.ts';
import { dpRank } from './importantPoints.ts';
import { farthestBetween, type PlaneLine } from './planeLine.ts';

/** Leaves out the points that a route's shape can do without. */

interface Position {
  latitude: number;
  longitude: number;
}

const SPHERE_RADIUS_M = 6_378_100;
const FIRST_TOLERANCE_M = 2;
const LARGEST_TOLERANCE_M = 131_072;

/**
 * Indices of the points that stay: both ends, those to keep, and whatever lies farther off than the tolerance.
 * Nothing in the app calls this yet.
 */
export const douglasPeucker = (
  points: readonly Position[],
  toleranceM: number,
  keep: readonly number[] = [],
  referenceLatitude = meanLatitude(points),
  radiusM = SPHERE_RADIUS_M,
): number[] => thin(project(points, referenceLatitude, radiusM), toleranceM, keep);

/** At the smallest of ever doubled tolerances that leaves few enough points; none when no tolerance does. */
export function simplifyRoute(
  points: readonly Position[],
  mostPoints: number,
  keep: readonly number[] = [],
  referenceLatitude = meanLatitude(points),
): number[] | null {
  if (points.length <= mostPoints) return [...points.keys()];
  const line = project(points, referenceLatitude, SPHERE_RADIUS_M);
  for (let toleranceM = FIRST_TOLERANCE_M; toleranceM <= LARGEST_TOLERANCE_M; toleranceM *= 2) {
    const left = thin(line, toleranceM, keep);
    if (left.length <= mostPoints) return left;
  }
  return null;
}

/** Indices of the points that matter most to the shape, as many as there may be. */
export const shapingPoints = (points: readonly Position[], mostPoints: number): number[] =>
  points.length <= mostPoints
    ? [...points.keys()]
    : dpRank(project(points, meanLatitude(points), SPHERE_RADIUS_M), [], mostPoints - 2);

const meanLatitude = (points: readonly Position[]): number =>
  points.reduce((sum, { latitude }) => sum + latitude, 0) / points.length;

function project(points: readonly Position[], referenceLatitude: number, radiusM: number): PlaneLine {
  const line = { x: new Float64Array(points.length), y: new Float64Array(points.length) };
  const circleRadiusM = radiusM * Math.cos(referenceLatitude * RAD);
  const first = points[0]?.longitude ?? 0;
  points.forEach(({ latitude, longitude }, at) => {
    line.x[at] = circleRadiusM * longitudeBeside(longitude, first) * RAD;
    line.y[at] = radiusM * latitude * RAD;
  });
  return line;
}

function thin(line: PlaneLine, toleranceM: number, keep: readonly number[]): number[] {
  const last = line.x.length - 1;
  const stays = new Uint8Array(last + 1);
  const anchors = [0, ...keep.filter((at) => at > 0 && at < last), last].sort((a, b) => a - b);
  for (const at of anchors) stays[at] = 1;
  const stretches = anchors.slice(1).map((to, before) => [anchors[before]!, to] as const);
  for (let next = stretches.pop(); next; next = stretches.pop()) {
    const [from, to] = next;
    const { index, distanceM } = farthestBetween(line, from, to);
    if (distanceM <= toleranceM) continue;
    stays[index] = 1;
    stretches.push([from, index], [index, to]);
  }
  return [...stays.keys()].filter((at) => stays[at]);
}
