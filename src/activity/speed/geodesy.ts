import type { SpeedPoint } from '../../library/formats/fitActivity.ts';

type Place = Pick<SpeedPoint, 'lat' | 'lon'>;

const RAD = Math.PI / 180;

// The WGS-84 ellipsoid.
const A = 6_378_137;
const B = 6_356_752.314245179;
const F = 1 / 298.257223563;
const A2_MINUS_B2 = 272_331_606_107.5547;
const B2 = 40_408_299_984_661.445;

/** Metres between two places on the ellipsoid. */
export function distGeo(a: Place, b: Place): number {
  const isShort = Math.abs(a.lat - b.lat) < SHORT && Math.abs(a.lon - b.lon) < SHORT;
  return isShort && Math.abs(a.lat) < 80 ? shortDistance(a, b) : vincenty(a, b);
}

/** Degrees up to which the radii at the middle latitude give the distance to a hundredth of a millimetre. */
const SHORT = 1e-3;
const E2 = F * (2 - F);

function shortDistance(a: Place, b: Place): number {
  const middle = ((a.lat + b.lat) / 2) * RAD;
  const sin = Math.sin(middle);
  const w2 = 1 - E2 * sin * sin;
  const across = A / Math.sqrt(w2);
  const east = (b.lon - a.lon) * RAD * across * Math.cos(middle);
  const north = ((b.lat - a.lat) * RAD * across * (1 - E2)) / w2;
  return Math.sqrt(east * east + north * north);
}

/** Vincenty's inverse formula. */
function vincenty(a: Place, b: Place): number {
  if (a.lat === b.lat && a.lon === b.lon) return 0;
  const deltaLon = (b.lon - a.lon) * RAD;
  const u1 = Math.atan((1 - F) * Math.tan(a.lat * RAD));
  const u2 = Math.atan((1 - F) * Math.tan(b.lat * RAD));
  const sinU1 = Math.sin(u1);
  const cosU1 = Math.cos(u1);
  const sinU2 = Math.sin(u2);
  const cosU2 = Math.cos(u2);

  let lambda = deltaLon;
  let sinSigma = 0;
  let cosSigma = 0;
  let sigma = 0;
  let cos2Alpha = 0;
  let cos2SigmaM = 0;
  for (let round = 0; round < 100; round++) {
    const sinLambda = Math.sin(lambda);
    const cosLambda = Math.cos(lambda);
    const across = cosU2 * sinLambda;
    const along = cosU1 * sinU2 - sinU1 * cosU2 * cosLambda;
    sinSigma = Math.sqrt(across * across + along * along);
    if (sinSigma === 0) return 0;
    cosSigma = sinU1 * sinU2 + cosU1 * cosU2 * cosLambda;
    sigma = Math.atan2(sinSigma, cosSigma);
    const sinAlpha = (cosU1 * cosU2 * sinLambda) / sinSigma;
    cos2Alpha = 1 - sinAlpha * sinAlpha;
    cos2SigmaM = cos2Alpha === 0 ? 0 : cosSigma - (2 * sinU1 * sinU2) / cos2Alpha;
    const c = (F / 16) * cos2Alpha * (4 + F * (4 - 3 * cos2Alpha));
    const before = lambda;
    lambda =
      deltaLon +
      (1 - c) *
        F *
        sinAlpha *
        (sigma + c * sinSigma * (cos2SigmaM + c * cosSigma * (-1 + 2 * cos2SigmaM * cos2SigmaM)));
    if (Math.abs(lambda - before) <= 1e-12) break;
  }

  const uSquared = (cos2Alpha * A2_MINUS_B2) / B2;
  const seriesA = 1 + (uSquared / 16384) * (4096 + uSquared * (-768 + uSquared * (320 - 175 * uSquared)));
  const seriesB = (uSquared / 1024) * (256 + uSquared * (-128 + uSquared * (74 - 47 * uSquared)));
  const cosSquared = cos2SigmaM * cos2SigmaM;
  const deltaSigma =
    seriesB *
    sinSigma *
    (cos2SigmaM +
      (seriesB / 4) *
        (cosSigma * (-1 + 2 * cosSquared) -
          (seriesB / 6) * cos2SigmaM * (-3 + 4 * sinSigma * sinSigma) * (-3 + 4 * cosSquared)));
  return B * seriesA * (sigma - deltaSigma);
}

export const degrees360 = (degrees: number): number => ((degrees % 360) + 360) % 360;

/** Initial heading from one place to another, 0 to 360; identical places give north. */
export function bearing(a: Place, b: Place): number {
  const deltaLon = (b.lon - a.lon) * RAD;
  const lat1 = a.lat * RAD;
  const lat2 = b.lat * RAD;
  const east = Math.sin(deltaLon) * Math.cos(lat2);
  const north = Math.cos(lat1) * Math.sin(lat2) - Math.sin(lat1) * Math.cos(lat2) * Math.cos(deltaLon);
  return degrees360(Math.atan2(east, north) / RAD);
}

/** How far two headings lie apart, 0 to 180. */
export function angleDiff(a: number, b: number): number {
  const apart = Math.abs(a - b) % 360;
  return apart > 180 ? 360 - apart : apart;
}

/** Cumulative distance at each point, every leg counted. */
export function distancesGeo(points: readonly Place[]): Float64Array {
  const distances = new Float64Array(points.length);
  for (let i = 1; i < points.length; i++) {
    distances[i] = distances[i - 1]! + distGeo(points[i - 1]!, points[i]!);
  }
  return distances;
}

/** Computes once for a list, which must not change afterwards, and forgets with it. */
function oncePerList<T>(compute: (points: readonly SpeedPoint[]) => T) {
  const known = new WeakMap<readonly SpeedPoint[], T>();
  return (points: readonly SpeedPoint[]): T => {
    let result = known.get(points);
    if (result === undefined) {
      result = compute(points);
      known.set(points, result);
    }
    return result;
  };
}

/** Metres east and north of the first point. */
export const planLocal = oncePerList((points) => {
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

/** Tells whether two points of the list lie within 50 m; the plane settles all but the narrow cases. */
export function closeTest(points: readonly SpeedPoint[]): (i: number, j: number) => boolean {
  const { X, Y } = planLocal(points);
  return (i, j) => {
    const squared = (X[j]! - X[i]!) ** 2 + (Y[j]! - Y[i]!) ** 2;
    if (squared > SURELY_APART) return false;
    return squared < SURELY_CLOSE || distGeo(points[i]!, points[j]!) <= CLOSE_M;
  };
}

/** Running sums of the headings' unit vectors: the spread of any stretch is then read in constant time. */
const headingSums = oncePerList((points) => {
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

/** Number of headed legs between two points and the circular standard deviation of their headings. */
export function capsStats(points: readonly SpeedPoint[], i: number, j: number): { n: number; std: number } {
  const { cos, sin, count } = headingSums(points);
  const n = count[j]! - count[i]!;
  if (n === 0) return { n: 0, std: 0 };
  const length = Math.hypot(cos[j]! - cos[i]!, sin[j]! - sin[i]!) / n;
  return { n, std: length >= 1 ? 0 : Math.sqrt(-2 * Math.log(length)) / RAD };
}

/** Weighted mean of directions; `r` tells from 0 to 1 how well they agree. */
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
