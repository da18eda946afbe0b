import { concat, le16, le32 } from '../../base/bytes.ts';
import type { WatchRoute } from '../../phone/modules/ambitUsb.ts';
import { e7, utf8Field } from './byteParts.ts';
import { ROUTES, WAYPOINTS } from './models.ts';

const EARTH_M = 20001600 / Math.PI;
const HEADERS_AT = 32;
const POINTS_AT = 2632;
const NO_ALTITUDE = 30000;

const radians = (degrees: number) => (degrees * Math.PI) / 180;
const whole = (value: number) => Math.max(0, Math.round(value));
/** The watch cuts names after 15 bytes. */
const storedName = (name: string) => utf8Field(name, 16, 15);

/**
 * Encodes the watch's route memory. Points are in whole metres from the route's first point, so that a route that is
 * read and written back stays where it is.
 */
export function encodeRoutes(routes: readonly WatchRoute[]): Uint8Array {
  const pointCount = routes.reduce((sum, { points }) => sum + points.length, 0);
  const image = new Uint8Array(POINTS_AT + 12 * pointCount);
  image.set([...le16(13324), 0, 0, ...le16(routes.length)]);
  let firstPoint = 0;
  routes.forEach((route, i) => {
    const [origin] = route.points;
    const east = EARTH_M * Math.cos(radians(origin?.lat ?? 0));
    image.set(
      concat(
        storedName(route.name),
        le32(firstPoint),
        le16(route.points.length),
        le32(whole(route.distanceM)),
        e7(origin?.lat ?? 0),
        e7(origin?.lon ?? 0),
        le32(route.timestampSec),
        new Uint8Array(10),
        le16(whole(route.ascentM)),
        le16(whole(route.descentM)),
      ),
      HEADERS_AT + 52 * i,
    );
    route.points.forEach(({ lat, lon, alt }, k) => {
      const [x, y] = [radians(lon - origin!.lon) * east, radians(lat - origin!.lat) * EARTH_M];
      const height = alt === null ? NO_ALTITUDE : Math.min(whole(alt), NO_ALTITUDE - 1);
      image.set(
        [...le32(Math.round(x)), ...le32(Math.round(y)), ...le16(height), 0, 0],
        POINTS_AT + 12 * (firstPoint + k),
      );
    });
    firstPoint += route.points.length;
  });
  return image;
}

interface StoredWaypoint {
  name: string;
  routeName: string;
  latitude: number;
  longitude: number;
  rank: number;
}

export const routeWaypoints = (routes: readonly WatchRoute[]): StoredWaypoint[] =>
  routes.flatMap(({ name: routeName, waypoints }) =>
    waypoints.map(({ name, lat, lon }, rank) => ({ name, routeName, latitude: lat, longitude: lon, rank })),
  );

export function encodeWaypoints(waypoints: readonly StoredWaypoint[]): Uint8Array {
  return concat(
    le16(822),
    le16(waypoints.length),
    new Uint8Array(28),
    ...waypoints.map(({ name, routeName, latitude, longitude, rank }) =>
      concat(
        e7(latitude),
        e7(longitude),
        [0, 0],
        storedName(name),
        storedName(routeName),
        new Uint8Array(7),
        [rank & 255],
        new Uint8Array(4),
      ),
    ),
  );
}

/** Whether the watch has room for these routes and their waypoints. */
export function routesFit(routes: readonly WatchRoute[]): boolean {
  return (
    routes.length <= 50 &&
    encodeRoutes(routes).length <= ROUTES.size &&
    encodeWaypoints(routeWaypoints(routes)).length <= WAYPOINTS.size
  );
}
