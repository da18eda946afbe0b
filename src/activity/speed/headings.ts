import { bearing, degrees360, distGeo, RAD } from '../../base/geodesy.ts';
import { oncePer } from '../../base/oncePer.ts';
import type { SpeedPoint } from '../../library/formats/speedPoints.ts';

/** Metres east and north of the first point. */
const planLocal = oncePer((points: readonly SpeedPoint[]) => {
  const X = new Float64Array(points.length);
  const Y = new Float64Array(points.length);
  const first = points[0];
  if (!first) return { X, Y };
  const phi = first.lat * RAD;
  const perLatitude = 111132.92 - 559.82 * Math.cos(2 * phi) + 1.175 * Math.cos(4 * phi);
  const perLongitude = 111412.84 * Math.cos(phi) - 93.5 * Math.cos(3 * phi);
  points.forEach((point, i) => {
    X[i] = (point.lon - first.lon) * perLongitude;
    Y[i] = (point.lat - first.lat) * perLatitude;
  });
  return { X, Y };
});

const CLOSE_M = 50;
const SURELY_CLOSE = 48 ** 2;
const SURELY_APART = 52 ** 2;

/** Returns a function that says whether two points are within 50 m. Only close cases need an exact distance. */
export function closeTest(points: readonly SpeedPoint[]): (i: number, j: number) => boolean {
  const { X, Y } = planLocal(points);
  return (i, j) => {
    const squared = (X[j]! - X[i]!) ** 2 + (Y[j]! - Y[i]!) ** 2;
    if (squared > SURELY_APART) return false;
    return squared < SURELY_CLOSE || distGeo(points[i]!, points[j]!) <= CLOSE_M;
  };
}

/**
 * Running sums of the headings' unit vectors. With them, the spread of headings in any section takes constant time.
 */
const headingSums = oncePer((points: readonly SpeedPoint[]) => {
  const cos = new Float64Array(points.length);
  const sin = new Float64Array(points.length);
  const count = new Int32Array(points.length);
  for (let i = 1; i < points.length; i++) {
    const from = points[i - 1]!;
    const to = points[i]!;
    const advances = to.time > from.time;
    const heading = advances ? bearing(from, to) * RAD : 0;
    cos[i] = cos[i - 1]! + (advances ? Math.cos(heading) : 0);
    sin[i] = sin[i - 1]! + (advances ? Math.sin(heading) : 0);
    count[i] = count[i - 1]! + (advances ? 1 : 0);
  }
  return { cos, sin, count };
});

/** The number of legs with a heading between two points, and the circular standard deviation of their headings. */
export function capsStats(points: readonly SpeedPoint[], i: number, j: number): { n: number; std: number } {
  const { cos, sin, count } = headingSums(points);
  const n = count[j]! - count[i]!;
  if (n === 0) return { n: 0, std: 0 };
  const length = Math.hypot(cos[j]! - cos[i]!, sin[j]! - sin[i]!) / n;
  return { n, std: length >= 1 ? 0 : Math.sqrt(-2 * Math.log(length)) / RAD };
}

/** The weighted mean of directions. `r` says how well they agree, from 0 to 1. */
export function moyenneCirc(directions: readonly (readonly [degrees: number, weight: number])[]): {
  dir: number | null;
  r: number;
} {
  let cos = 0;
  let sin = 0;
  let total = 0;
  for (const [degrees, weight] of directions) {
    cos += Math.cos(degrees * RAD) * weight;
    sin += Math.sin(degrees * RAD) * weight;
    total += weight;
  }
  if (total <= 0) return { dir: null, r: 0 };
  return { dir: degrees360(Math.atan2(sin, cos) / RAD), r: Math.hypot(cos, sin) / total };
}
