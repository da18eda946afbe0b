/*
 * Turns routes into the bytes of the watch's route memory and back. To add routes,
 * `appendLegacyRoutes` copies the held records and points, packs the new ones behind them, writes
 * the head and, if asked, thins the lines; it returns a new image and leaves the given one alone.
 * Reading starts from the head, whose counts say how many records to visit, and each record says
 * which points are its own. Writing and reading share one earth radius and the same centre per
 * route, so metres turn back into nearly the same degrees.
 */
import { base64ToBytes, viewOf } from '../../base/bytes.ts';
import { written } from '../../base/figures.ts';
import { haversineM, lengthM, longitudeBeside, type Place, RAD } from '../../base/geodesy.ts';
import { either } from '../../base/language.ts';
import { sumOf } from '../../base/lists.ts';
import { e7, writeLatin } from '../../devices/watch/legacyFields.ts';
import type { NavRoute } from '../../devices/watch/navigationRegions.ts';
import { endOfText } from '../../devices/watch/watchText.ts';
import { MAX_TOTAL_POINTS } from '../routeLimits.ts';

/**
 * The route memory of the first generation: a head, a table of routes, and all points in metres from the centre
 * of their route. All numbers are little-endian.
 *
 *   region      0 0x3008 | 3 1 | 4 routes | 8 points | 12 checksum | 32 records, room for 50 | 2432 the points …
 *   a record    0 name, 16 | 16 first point | 20 points | 22 metres | 26 latitude | 30 longitude of the middle |
 *   48 bytes    34 farthest east | 38 farthest north | 42 0xFFFF | 44 0xFFFF
 *   a point     0 metres east | 4 metres north
 */

export const ROUTE_REGION_ADDR = 270_000;
export const HEAD_SIZE = 32;
/**
 * The head's 32 bytes plus 50 records of 48. The points start here however few routes there are,
 * so adding a record never moves them.
 */
const POINTS_OFFSET = 2432;
const POINT_SIZE = 8;

const HEAD_MAGIC = 0x3008;
const RECORD_SIZE = 48;
const NAME_SIZE = 16;
const MAX_ROUTES = 50;
const MAX_ROUTE_POINTS = 1000;
/**
 * Routes already on a watch are read with this radius too, so another value would stretch or
 * shrink them around their centres.
 */
const EARTH_RADIUS_M = 6_367_000;
const DEGREES_PER_M = 1 / (EARTH_RADIUS_M * RAD);

/**
 * Both counts are for the region as a whole, and `pointCount` alone decides its size.
 */
export interface RouteRegionHead {
  routeCount: number;
  pointCount: number;
}

/** From the head to the end of the last point. */
export const regionSize = (pointCount: number): number => POINTS_OFFSET + POINT_SIZE * pointCount;

/**
 * The distance is stored as given and not worked out from the points, so it stays the same when
 * points are dropped.
 */
export interface NewLegacyRoute {
  name: string;
  points: readonly Place[];
  distanceM: number;
}

/** Null when the region holds no routes. */
export function headOf(image: Uint8Array): RouteRegionHead | null {
  const view = viewOf(image);
  // The length comes first, because reading a number beyond the end of a view throws.
  if (image.length < HEAD_SIZE || view.getUint16(0, true) !== HEAD_MAGIC) return null;
  return { routeCount: view.getUint16(4, true), pointCount: view.getUint32(8, true) };
}

/** Whether the region is complete and matches its checksum. */
export function isWholeRegion(image: Uint8Array): boolean {
  const head = headOf(image);
  // More than 50 records would reach into the points.
  if (!head || head.routeCount > MAX_ROUTES) return false;
  const pointsEnd = regionSize(head.pointCount);
  if (image.length < pointsEnd) return false;
  const records = image.subarray(HEAD_SIZE, HEAD_SIZE + RECORD_SIZE * head.routeCount);
  // Only the records in use and the points count; the unused room between them may hold anything.
  return viewOf(image).getUint16(12, true) === checksum(records, image.subarray(POINTS_OFFSET, pointsEnd));
}

export const parseHead = (base64: string): RouteRegionHead | null => headOf(base64ToBytes(base64));

/** Reads whatever is completely inside the image. The watch stores no heights. */
export function parseRoutes(base64: string): NavRoute[] {
  const image = base64ToBytes(base64);
  const view = viewOf(image);
  const routes: NavRoute[] = [];
  for (let index = 0; index < (headOf(image)?.routeCount ?? 0); index++) {
    const at = HEAD_SIZE + RECORD_SIZE * index;
    if (at + RECORD_SIZE > image.length) break;
    const points = routePoints(view, at);
    // A route without a readable point is left out, so a position in the result can differ from
    // the one in the table.
    if (!points.length) continue;
    const name = image.subarray(at, endOfText(image, at, at + NAME_SIZE));
    routes.push({
      name: String.fromCharCode(...name).trim(),
      points,
      distanceM: view.getUint32(at + 22, true),
      ascentM: 0,
      descentM: 0,
    });
  }
  return routes;
}

function routePoints(view: DataView, recordAt: number): NavRoute['points'] {
  const first = view.getUint32(recordAt + 16, true);
  const count = view.getUint16(recordAt + 20, true);
  const lat = view.getInt32(recordAt + 26, true) / 1e7;
  const lon = view.getInt32(recordAt + 30, true) / 1e7;
  // A degree of longitude gets shorter away from the equator. At 45° north, 78 m east are 0.00070
  // degrees along the equator but 0.00099 here.
  const narrowing = Math.cos(lat * RAD);
  const points: NavRoute['points'] = [];
  for (let index = first; index < first + count; index++) {
    const at = POINTS_OFFSET + POINT_SIZE * index;
    if (at + POINT_SIZE > view.byteLength) break;
    const east = view.getInt32(at, true) * DEGREES_PER_M;
    points.push({
      lat: lat + view.getInt32(at + 4, true) * DEGREES_PER_M,
      lon: longitudeBeside(lon + (narrowing ? east / narrowing : 0), 0),
      ele: null,
    });
  }
  return points;
}

/** Whole metres. */
export const routeDistanceM = (points: readonly Place[]): number =>
  Math.trunc(lengthM(points, EARTH_RADIUS_M));

const apartM = (a: Place, b: Place): number => haversineM(a.lat, a.lon, b.lat, b.lon, EARTH_RADIUS_M);

/**
 * Returns the region with these routes added; the existing ones stay byte for byte. If there isn't room for all points,
 * `kept` lists the points that stay in each route.
 */
export function appendLegacyRoutes(
  current: Uint8Array | null,
  routes: readonly NewLegacyRoute[],
  kept?: readonly (readonly number[])[],
): Uint8Array {
  const head = (current && headOf(current)) ?? { routeCount: 0, pointCount: 0 };
  // This has to come before packing: a 51st record would be written over the first points, and a
  // route without points has no middle.
  checkRoutes(head, routes);
  const routeCount = head.routeCount + routes.length;
  const pointCount = routes.reduce((sum, { points }) => sum + points.length, head.pointCount);
  const image = new Uint8Array(regionSize(pointCount));
  const pointsEnd = regionSize(head.pointCount);
  // Held records can be copied unchanged because new points go behind the old ones, so each `first
  // point` still fits.
  if (current && head.routeCount) {
    image.set(current.subarray(HEAD_SIZE, HEAD_SIZE + RECORD_SIZE * head.routeCount), HEAD_SIZE);
    image.set(current.subarray(POINTS_OFFSET, pointsEnd), POINTS_OFFSET);
  }
  // Counts points of the whole region, not bytes. With 3 points held, new routes of 2 and 4 points
  // start at 3 and 5, and the total is 9.
  let firstPoint = head.pointCount;
  routes.forEach((route, i) => {
    packRoute(image, HEAD_SIZE + RECORD_SIZE * (head.routeCount + i), firstPoint, route);
    firstPoint += route.points.length;
  });

  // The checksum covers records and points, so the head can only be written once both are in
  // place.
  setHead(image, routeCount, pointCount);
  const next = kept ? withPoints(image, kept) : image;
  // The total is checked after thinning, since dropping points may be just what makes the routes
  // fit.
  checkPoints(next);
  return next;
}

function setHead(image: Uint8Array, routeCount: number, pointCount: number): void {
  const view = viewOf(image);
  view.setUint16(0, HEAD_MAGIC, true);
  view.setUint8(3, 1);
  view.setUint16(4, routeCount, true);
  view.setUint32(8, pointCount, true);
  const records = image.subarray(HEAD_SIZE, HEAD_SIZE + RECORD_SIZE * routeCount);
  // Takes the points up to the end of the image, so the image must be exactly as long as
  // `regionSize` says; otherwise `isWholeRegion` gets another sum.
  view.setUint16(12, checksum(records, image.subarray(POINTS_OFFSET)), true);
}

/**
 * Returns the region with only the `kept` points of each route. Routes without points aren't in `kept`. Points that
 * stay don't move.
 */
function withPoints(image: Uint8Array, kept: readonly (readonly number[])[]): Uint8Array {
  const { routeCount } = headOf(image)!;
  const pointCount = sumOf(kept.map(({ length }) => length));
  const next = new Uint8Array(regionSize(pointCount));
  // Names, distances and centres are taken over as they are. The points are offsets from those
  // centres, so they can be copied without converting them.
  next.set(image.subarray(0, POINTS_OFFSET));
  const [view, nextView] = [viewOf(image), viewOf(next)];
  const pointAt = (index: number) => POINTS_OFFSET + POINT_SIZE * index;
  let point = 0;
  let route = 0;
  for (let index = 0; index < routeCount; index++) {
    const at = HEAD_SIZE + RECORD_SIZE * index;
    const first = view.getUint32(at + 16, true);
    // `kept` has an entry for held routes as well as new ones, in table order. The counter moves
    // on only for a route with points, which keeps the two in step.
    const own = view.getUint16(at + 20, true) ? kept[route++]! : [];
    nextView.setUint32(at + 16, point, true);
    nextView.setUint16(at + 20, own.length, true);
    // The kept points close up. If the first route keeps points 0 and 2 of its 3, the second one
    // starts at 2 instead of 3.
    for (const i of own)
      next.set(image.subarray(pointAt(first + i), pointAt(first + i + 1)), pointAt(point++));
  }
  setHead(next, routeCount, pointCount);
  return next;
}

function checkRoutes({ routeCount }: RouteRegionHead, routes: readonly NewLegacyRoute[]): void {
  for (const { name, points } of routes) {
    if (points.length > MAX_ROUTE_POINTS) {
      throw new Error(
        either(
          `“${name}” has ${written(points.length)} points; the watch takes ${written(MAX_ROUTE_POINTS)} per route.`,
          `« ${name} » a ${written(points.length)} points ; la montre en accepte ${written(MAX_ROUTE_POINTS)} par itinéraire.`,
        ),
      );
    }
    if (!points.length) {
      throw new Error(either(`“${name}” has no points.`, `« ${name} » n’a aucun point.`));
    }
  }
  if (routeCount + routes.length > MAX_ROUTES) {
    throw new Error(
      either(
        `The watch holds ${MAX_ROUTES} routes and has ${routeCount}: remove some first.`,
        `La montre ne peut contenir que ${MAX_ROUTES} itinéraires et en a ${routeCount} : retirez-en d’abord.`,
      ),
    );
  }
}

/**
 * Needs an image whose head is already written, and counts held and new points together.
 */
function checkPoints(image: Uint8Array): void {
  const { pointCount: total } = headOf(image)!;
  if (total > MAX_TOTAL_POINTS) {
    throw new Error(
      either(
        `The watch holds ${written(MAX_TOTAL_POINTS)} route points in all; this would make ${written(total)}. Remove a route on the watch first.`,
        `La montre ne peut contenir que ${written(MAX_TOTAL_POINTS)} points d’itinéraire en tout ; cela en ferait ${written(total)}. Retirez d’abord un itinéraire sur la montre.`,
      ),
    );
  }
}

/** Writes the route's record, and its points from `firstPoint` on. */
function packRoute(image: Uint8Array, at: number, firstPoint: number, route: NewLegacyRoute): void {
  const { name, points, distanceM } = route;
  const view = viewOf(image);
  // Longitudes are counted on from the first point, past 180 if need be: 179.9 and -179.9 become
  // 179.9 and 180.1.
  const line = points.map(({ lat, lon }) => ({ lat, lon: longitudeBeside(lon, points[0]!.lon) }));
  const latE7 = middle(line.map(({ lat }) => e7(lat)));
  const lonE7 = middle(line.map(({ lon }) => e7(lon)));
  const centre = { lat: latE7 / 1e7, lon: lonE7 / 1e7 };
  let [mostEast, mostNorth] = [0, 0];
  line.forEach(({ lat, lon }, i) => {
    // Measured along the centre's parallel. A distance has no sign, so the comparison with the
    // centre supplies it; truncating first rounds both sides towards the centre.
    const east = Math.trunc(apartM(centre, { lat: centre.lat, lon })) * (e7(lon) < lonE7 ? -1 : 1);
    const north = Math.trunc(apartM(centre, { lat, lon: centre.lon })) * (e7(lat) < latE7 ? -1 : 1);
    mostEast = Math.max(mostEast, east);
    mostNorth = Math.max(mostNorth, north);
    view.setInt32(POINTS_OFFSET + POINT_SIZE * (firstPoint + i), east, true);
    view.setInt32(POINTS_OFFSET + POINT_SIZE * (firstPoint + i) + 4, north, true);
  });
  // The name fills at most 15 bytes of a fresh image, so a zero is left to end it.
  writeLatin(image, at, name);
  view.setUint32(at + 16, firstPoint, true);
  view.setUint16(at + 20, points.length, true);
  view.setUint32(at + 22, distanceM, true);
  view.setInt32(at + 26, latE7, true);
  // The middle may lie beyond 180 after the unrolling above, and is brought back into the usual
  // range here.
  view.setInt32(at + 30, e7(longitudeBeside(centre.lon, 0)), true);
  view.setInt32(at + 34, mostEast, true);
  view.setInt32(at + 38, mostNorth, true);
  view.setUint16(at + 42, 0xffff, true);
  view.setUint16(at + 44, 0xffff, true);
}

/**
 * Gives a whole number for whole numbers, with a half going up: 1 and 4 give 3. The list must not
 * be empty.
 */
function middle(values: readonly number[]): number {
  const [least, most] = [Math.min(...values), Math.max(...values)];
  return most - Math.floor((most - least) / 2);
}

/** CRC-16 with the polynomial 0x1021 and the initial value 0xFFFF, highest bit first. */
export function checksum(...parts: readonly Uint8Array[]): number {
  // Runs on from one part to the next, so records and points give the same sum as if they were
  // joined.
  let crc = 0xffff;
  for (const part of parts) {
    for (const byte of part) {
      crc ^= byte << 8;
      // Shifts work on 32 bits here, so the mask drops what moves out of the 16.
      for (let bit = 0; bit < 8; bit++) crc = (crc & 0x8000 ? (crc << 1) ^ 0x1021 : crc << 1) & 0xffff;
    }
  }
  return crc;
}
