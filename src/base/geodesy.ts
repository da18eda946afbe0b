import { wrapped } from './figures.ts';

/** Distances and headings between places on the earth. */

/** Degrees (WGS84). */
export interface Place {
  lat: number;
  lon: number;
}

/** A place on a track. */
export interface TrackPlace extends Place {
  /** Set on the first place after an unrecorded stretch: no line leads there. */
  isStart?: boolean;
}

export interface RoutePoint extends TrackPlace {
  /** Metres; null where unknown. */
  ele: number | null;
}

export const RAD = Math.PI / 180;

/** Metres. Where a device or a file format assumes another radius, its own code passes that one. */
export const EARTH_RADIUS_M = 6_371_000;

/**
 * Shifts a longitude by full turns until it is next to another one, past 180 on the far side of the date line. This
 * keeps a track that crosses the line in one piece.
 */
export const longitudeBeside = (lon: number, other: number): number =>
  lon + 360 * Math.round((other - lon) / 360);

/** The points that `isStart` marks. */
export function startsAmong(points: readonly Pick<TrackPlace, 'isStart'>[]): number[] {
  const starts: number[] = [];
  points.forEach(({ isStart }, at) => {
    if (isStart && at) starts.push(at);
  });
  return starts;
}

/** Returns a function that takes a track's longitudes in turn and shifts each next to the one before it. */
export function longitudeUnwrapper(): (lon: number) => number {
  let last: number | undefined;
  return (lon) => {
    last = longitudeBeside(lon, last ?? lon);
    return last;
  };
}

/** Metres along the great circle. */
export function haversineM(
  lat1: number,
  lon1: number,
  lat2: number,
  lon2: number,
  radiusM = EARTH_RADIUS_M,
): number {
  const north = Math.sin(((lat2 - lat1) * RAD) / 2);
  const east = Math.sin(((lon2 - lon1) * RAD) / 2);
  const a = north * north + Math.cos(lat1 * RAD) * Math.cos(lat2 * RAD) * east * east;
  return 2 * radiusM * Math.atan2(Math.sqrt(a), Math.sqrt(1 - a));
}

/** Metres along the points. */
export const lengthM = (points: readonly Place[], radiusM?: number): number =>
  points.reduce((sum, { lat, lon }, at) => {
    const before = points[at - 1];
    return before ? sum + haversineM(before.lat, before.lon, lat, lon, radiusM) : 0;
  }, 0);

/** The bounding box of a track. Its longitudes go past 180 where the track crosses the date line. */
export function boundsOf(points: readonly Place[]) {
  const bounds = { south: Infinity, north: -Infinity, west: Infinity, east: -Infinity };
  const unwrapped = longitudeUnwrapper();
  for (const { lat, lon: given } of points) {
    const lon = unwrapped(given);
    bounds.south = Math.min(bounds.south, lat);
    bounds.north = Math.max(bounds.north, lat);
    bounds.west = Math.min(bounds.west, lon);
    bounds.east = Math.max(bounds.east, lon);
  }
  return bounds;
}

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

/** Up to this many degrees apart, the radii at the middle latitude give the distance to a hundredth of a millimetre. */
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

export const degrees360 = (degrees: number): number => wrapped(degrees, 360);

/** Initial heading from one place to another, 0 to 360; identical places give north. */
export function bearing(a: Place, b: Place): number {
  const deltaLon = (b.lon - a.lon) * RAD;
  const lat1 = a.lat * RAD;
  const lat2 = b.lat * RAD;
  const east = Math.sin(deltaLon) * Math.cos(lat2);
  const north = Math.cos(lat1) * Math.sin(lat2) - Math.sin(lat1) * Math.cos(lat2) * Math.cos(deltaLon);
  return degrees360(Math.atan2(east, north) / RAD);
}

/** The angle between two headings, 0 to 180. */
export function angleDiff(a: number, b: number): number {
  const apart = Math.abs(a - b) % 360;
  return apart > 180 ? 360 - apart : apart;
}

/** The distance covered up to each point, every leg counted. */
export function distancesGeo(points: readonly Place[]): Float64Array {
  const distances = new Float64Array(points.length);
  for (let i = 1; i < points.length; i++) {
    distances[i] = distances[i - 1]! + distGeo(points[i - 1]!, points[i]!);
  }
  return distances;
}
