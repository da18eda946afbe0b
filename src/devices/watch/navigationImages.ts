import { firstBytes } from '../../base/letters.ts';
import type { WatchRoute } from '../../phone/modules/ambitUsb.ts';
import {
  LONGEST_NAME,
  NAME_SIZE,
  NO_ALTITUDE,
  POINT_SIZE,
  POINTS_AT,
  RECORDS_AT,
  ROUTE_HEADER_SIZE,
  ROUTE_MAGIC,
  SPHERE_RADIUS_M,
} from './navigationRegions.ts';
import { type PartWrite, watchPart } from './watchParts.ts';

/**
 * The bytes that the watch's link writes into the regions of an Ambit3 when it sends routes. The app only hands over a
 * list, but it has to know the bytes: they show whether a list was cut short or another phone has written it.
 */

const WAYPOINT_FORM = 822;
const WAYPOINT_SIZE = 54;

/**
 * The regions in the order in which they are written, each with the bytes that these routes produce. Needs an open
 * link.
 */
export const withRoutes = (
  regions: readonly PartWrite[],
  routes: readonly WatchRoute[],
): Promise<PartWrite[]> =>
  Promise.all(
    regions.toReversed().map(async ({ part, address, before }) => {
      const image = part === 'Routes' ? routeImage(routes) : waypointImage(routes);
      const isCovered = image.length <= before.length;
      const held = isCovered ? before : await watchPart(part).read(address, image.length);
      return { part, address, before: held, images: [image] };
    }),
  );

const radians = (degrees: number): number => (degrees * Math.PI) / 180;
const e7 = (degrees: number): number => Math.round(degrees * 1e7);
const wholeMetres = (metres: number): number => Math.max(0, Math.round(metres));

function setName(image: Uint8Array, at: number, name: string): void {
  image.set(new TextEncoder().encode(firstBytes(name, LONGEST_NAME)), at);
}

function routeImage(routes: readonly WatchRoute[]): Uint8Array {
  const pointCount = routes.reduce((sum, { points }) => sum + points.length, 0);
  const image = new Uint8Array(POINTS_AT + POINT_SIZE * pointCount);
  const view = new DataView(image.buffer);
  view.setUint16(0, ROUTE_MAGIC, true);
  view.setUint16(4, routes.length, true);
  let point = 0;
  for (const [index, { name, points, distanceM, timestampSec, ascentM, descentM }] of routes.entries()) {
    const at = RECORDS_AT + ROUTE_HEADER_SIZE * index;
    const { lat, lon } = points[0] ?? { lat: 0, lon: 0 };
    setName(image, at, name);
    view.setUint32(at + 16, point, true);
    view.setUint16(at + 20, points.length, true);
    view.setUint32(at + 22, wholeMetres(distanceM), true);
    view.setInt32(at + 26, e7(lat), true);
    view.setInt32(at + 30, e7(lon), true);
    view.setUint32(at + 34, timestampSec, true);
    view.setUint16(at + 48, wholeMetres(ascentM), true);
    view.setUint16(at + 50, wholeMetres(descentM), true);
    const circleRadiusM = SPHERE_RADIUS_M * Math.cos(radians(lat));
    for (const { lat: pointLat, lon: pointLon, alt } of points) {
      const pointAt = POINTS_AT + POINT_SIZE * point++;
      view.setInt32(pointAt, Math.round(radians(pointLon - lon) * circleRadiusM), true);
      view.setInt32(pointAt + 4, Math.round(radians(pointLat - lat) * SPHERE_RADIUS_M), true);
      const height = alt === null ? NO_ALTITUDE : Math.min(wholeMetres(alt), NO_ALTITUDE - 1);
      view.setUint16(pointAt + 8, height, true);
    }
  }
  return image;
}

function waypointImage(routes: readonly WatchRoute[]): Uint8Array {
  const waypoints = routes.flatMap(({ name: routeName, waypoints }) =>
    waypoints.map((waypoint, rank) => ({ ...waypoint, routeName, rank })),
  );
  const image = new Uint8Array(RECORDS_AT + WAYPOINT_SIZE * waypoints.length);
  const view = new DataView(image.buffer);
  view.setUint16(0, WAYPOINT_FORM, true);
  view.setUint16(2, waypoints.length, true);
  for (const [index, { name, routeName, lat, lon, rank }] of waypoints.entries()) {
    const at = RECORDS_AT + WAYPOINT_SIZE * index;
    view.setInt32(at, e7(lat), true);
    view.setInt32(at + 4, e7(lon), true);
    setName(image, at + 10, name);
    setName(image, at + 10 + NAME_SIZE, routeName);
    image[at + 49] = rank;
  }
  return image;
}
