import { clamp } from '../../base/figures.ts';
import { haversineM, type RoutePoint } from '../../base/geodesy.ts';
import { oncePer } from '../../base/oncePer.ts';

export type { RoutePoint } from '../../base/geodesy.ts';

/** How far along a route its points are. */
export interface Distances {
  /** Metres from the start for each point. Empty for fewer than two points. */
  along: Float64Array;
  totalM: number;
}

export interface GivenRoute {
  points?: readonly RoutePoint[] | null;
  gpx?: string | null;
}

/** The route of a request: its list of points, or else its GPX text. */
export function pointsOf({ points, gpx }: GivenRoute): readonly RoutePoint[] {
  if (points?.length || !gpx) return points ?? [];
  return parseGpxPoints(gpx);
}

let lastRead: { text: string; points: readonly RoutePoint[] } | undefined;

/**
 * The track points of a GPX text, else its route points, else its waypoints. Every request of a plan contains the same
 * text of several megabytes, so the last result is kept.
 */
export function parseGpxPoints(text: string): readonly RoutePoint[] {
  if (lastRead?.text !== text) lastRead = { text, points: readPoints(text) };
  return lastRead.points;
}

function readPoints(text: string): RoutePoint[] {
  for (const name of ['trkpt', 'rtept', 'wpt']) {
    const points = pointsNamed(name, text);
    if (points.length) return points;
  }
  return [];
}

/** Searches the text without parsing it, so that errors around the points don't matter. */
function pointsNamed(name: string, text: string): RoutePoint[] {
  const tags = pointTags(name);
  const points: RoutePoint[] = [];
  for (let tag = tags.exec(text); tag; tag = tags.exec(text)) {
    const lat = decimal(tag[1]);
    const lon = decimal(tag[2]);
    if (lat !== null && lon !== null) points.push({ lat, lon, ele: decimal(tag[3]) });
  }
  return points;
}

/** Finds latitude, longitude and elevation of each point. One search for all three takes half the time. */
function pointTags(name: string): RegExp {
  const attribute = (key: string) => String.raw`(?=[^<>]*?\s${key}\s*=\s*["']([^"'<>]*))`;
  const begin = String.raw`<(?:[\w.-]+:)?${name}(?=[\s/>])${attribute('lat')}${attribute('lon')}[^<>]*>`;
  // Up to the end of the point, or to the next point if the end is missing.
  const inside = String.raw`(?<!/>)(?:(?!${name}[\s>])[^])*?`;
  const elevation = String.raw`<(?:[\w.-]+:)?ele(?:\s[^<>]*)?>([^<]*)<`;
  return new RegExp(`${begin}(?:${inside}${elevation})?`, 'g');
}

function decimal(text: string | undefined): number | null {
  const value = Number(text);
  return text?.trim() && Number.isFinite(value) ? value : null;
}

export const cumulativeDistances = oncePer((points: readonly RoutePoint[]): Distances => {
  const along = new Float64Array(points.length < 2 ? 0 : points.length);
  for (let i = 1; i < along.length; i++) {
    const [from, to] = [points[i - 1]!, points[i]!];
    along[i] = along[i - 1]! + (to.isStart ? 0 : haversineM(from.lat, from.lon, to.lat, to.lon));
  }
  return { along, totalM: along.at(-1) ?? 0 };
});

/** The index of the point nearest to that distance along the route; the first of two that are equally near. */
export function nearestAlong({ along }: Distances, metres: number): number {
  const next = firstFrom(along, metres);
  if (next === 0) return 0;
  const before = along[next - 1]!;
  if (next < along.length && along[next]! - metres < metres - before) return next;
  return firstFrom(along, before);
}

/** Returns a function that finds the point nearest to a distance along the route. */
export function pointFinder(points: readonly RoutePoint[]): (km: number) => RoutePoint {
  const distances = cumulativeDistances(points);
  return (km) => points[nearestAlong(distances, km * 1000)]!;
}

/** A position between two points of a route: the index of the second one, and the fraction of the way to it. */
export interface PlaceAlong {
  next: number;
  part: number;
}

export function placeAlong(distances: Distances, metres: number): PlaceAlong {
  const { along } = distances;
  return placeBefore(distances, Math.min(Math.max(1, firstFrom(along, metres)), along.length - 1), metres);
}

/** Like `placeAlong`, for callers that already know the next point. */
export function placeBefore({ along }: Distances, next: number, metres: number): PlaceAlong {
  const [from, to] = [along[next - 1]!, along[next]!];
  return { next, part: to > from ? clamp((metres - from) / (to - from), 0, 1) : 1 };
}

/** Interpolates between values that are known for each point. */
export const valueAt = (values: Float64Array, { next, part }: PlaceAlong): number =>
  values[next - 1]! + (values[next]! - values[next - 1]!) * part;

/** The index of the first of the ascending values that isn't below `value`. Their count if all are. */
export const firstFrom = (ascending: Float64Array, value: number): number =>
  firstWhere(ascending.length, (i) => ascending[i]! >= value);

/**
 * The first index for which `isReached` is true, as it must be for all later ones. Returns `count` if there is none.
 */
export function firstWhere(count: number, isReached: (i: number) => boolean): number {
  let [low, high] = [0, count];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (isReached(middle)) high = middle;
    else low = middle + 1;
  }
  return low;
}
