import { base64ToBytes, viewOf } from '../../base/bytes.ts';
import type { Place, RoutePoint } from '../../base/geodesy.ts';
import { escaped, GPX_HEAD, position } from '../../library/formats/gpxText.ts';
import type { LegacyWaypoint } from './legacyPlaces.ts';
import { endOfText, readWatchText } from './watchText.ts';

/**
 * The waypoint and route regions of the Ambit3 family; all numbers are little-endian.
 *
 *   waypoints   0 form | 2 count | 32 records …                                      form 820: 52 bytes, 822: 54 bytes
 *   a record    0 latitude | 4 longitude | (822: 2 more) | 8 name, 16 | 24 route's name, 16 | 40 end, with the rank in its byte 7
 *
 *   routes      0 13324 | 4 count | 32 headers, 52 each, room for 50 | 2632 the points of all routes …
 *   a header    0 name, 16 | 16 first point | 20 points | 22 metres | 26 latitude | 30 longitude | 34 time of its last change in seconds | 48 ascent | 50 descent
 *   a point     0 metres east | 4 metres north of the header's position | 8 height, 30000 for none
 */

export const AMBIT3_WAYPOINT_BASE = 20480;
export const AMBIT3_WAYPOINT_REGION_SIZE = 16384;
export const AMBIT3_ROUTE_BASE = 1360000;
export const AMBIT3_ROUTE_REGION_SIZE = 130000;

export interface NavRoute {
  name: string;
  points: RoutePoint[];
  distanceM: number;
  ascentM: number;
  descentM: number;
}

export interface NavWaypoint extends Place {
  name: string;
  /** "" for a waypoint that belongs to no route. */
  routeName: string;
  /** Its position along its route. */
  rank?: number;
}

export interface WatchNavigation {
  routes: NavRoute[];
  waypoints: NavWaypoint[];
  /** All places on a first-generation watch. Only those of routes with a line of their own name their route. */
  legacyPlaces?: LegacyWaypoint[];
}

const WAYPOINT_RECORD_SIZES: Record<number, number> = { 820: 52, 822: 54 };
export const ROUTE_MAGIC = 13324;
export const RECORDS_AT = 32;
export const ROUTE_HEADER_SIZE = 52;
export const POINTS_AT = 2632;
export const POINT_SIZE = 12;
export const NAME_SIZE = 16;
/** The longest name of a route or waypoint, in letters. It counts in bytes where a letter takes more than one. */
export const LONGEST_NAME = NAME_SIZE - 1;
export const NO_ALTITUDE = 30000;
export const SPHERE_RADIUS_M = 20001600 / Math.PI;

const readNulString = (bytes: Uint8Array, start: number, fieldLength: number): string =>
  readWatchText(bytes, start, endOfText(bytes, start, Math.min(start + fieldLength, bytes.length)));

/** Either region may be cut short. Only complete entries are decoded. */
export const decodeNavigation = (waypointRegion: string, routeRegion: string): WatchNavigation => ({
  routes: decodeRoutes(routeRegion),
  waypoints: decodeWaypoints(waypointRegion),
});

function decodeWaypoints(base64: string): NavWaypoint[] {
  const bytes = base64ToBytes(base64);
  const view = viewOf(bytes);
  const recordSize = bytes.length >= 4 && WAYPOINT_RECORD_SIZES[view.getUint16(0, true)];
  if (!recordSize) return [];
  const waypoints: NavWaypoint[] = [];
  const namesAt = recordSize - 44;
  for (let index = 0; index < view.getUint16(2, true); index++) {
    const at = RECORDS_AT + recordSize * index;
    if (at + recordSize > bytes.length) break;
    waypoints.push({
      name: readNulString(bytes, at + namesAt, NAME_SIZE) || 'Waypoint',
      routeName: readNulString(bytes, at + namesAt + NAME_SIZE, NAME_SIZE),
      lat: view.getInt32(at, true) / 1e7,
      lon: view.getInt32(at + 4, true) / 1e7,
      rank: view.getUint8(at + namesAt + 39),
    });
  }
  return waypoints;
}

function decodeRoutes(base64: string): NavRoute[] {
  const bytes = base64ToBytes(base64);
  const view = viewOf(bytes);
  if (bytes.length < 6 || view.getUint16(0, true) !== ROUTE_MAGIC) return [];
  const routes: NavRoute[] = [];
  for (let index = 0; index < view.getUint16(4, true); index++) {
    const at = RECORDS_AT + ROUTE_HEADER_SIZE * index;
    if (at + ROUTE_HEADER_SIZE > bytes.length) break;
    routes.push({
      name: readNulString(bytes, at, NAME_SIZE) || `Route ${index + 1}`,
      points: routePoints(view, at),
      distanceM: view.getUint32(at + 22, true),
      ascentM: view.getUint16(at + 48, true),
      descentM: view.getUint16(at + 50, true),
    });
  }
  return routes;
}

/** Points are stored in metres east and north of the route's reference point. */
function routePoints(view: DataView, headerAt: number): RoutePoint[] {
  const firstPoint = view.getUint32(headerAt + 16, true);
  const count = view.getUint16(headerAt + 20, true);
  const lat = view.getInt32(headerAt + 26, true) / 1e7;
  const lon = view.getInt32(headerAt + 30, true) / 1e7;
  const circleRadiusM = SPHERE_RADIUS_M * Math.cos((lat * Math.PI) / 180);
  const points: RoutePoint[] = [];
  for (let index = 0; index < count; index++) {
    const at = POINTS_AT + POINT_SIZE * (firstPoint + index);
    if (at + POINT_SIZE > view.byteLength) break;
    const ele = view.getUint16(at + 8, true);
    points.push({
      lat: lat + ((view.getInt32(at + 4, true) / SPHERE_RADIUS_M) * 180) / Math.PI,
      lon: lon + ((view.getInt32(at, true) / circleRadiusM) * 180) / Math.PI,
      ele: ele === NO_ALTITUDE ? null : ele,
    });
  }
  return points;
}

/** The number of leading bytes of each region that show how much of it is in use. */
export const navHeaderReadLen = () => ({ waypointHeaderLen: 4, routeHeaderLen: POINTS_AT });

/** The number of bytes in use. If its first bytes don't show that, the whole region counts. */
export function navUsedSizes(
  waypointHead: string,
  routeHead: string,
  waypointRegionSize: number,
  routeRegionSize: number,
): { waypointUsed: number; routeUsed: number } {
  return {
    waypointUsed: Math.min(waypointRegionSize, usedByWaypoints(waypointHead) ?? waypointRegionSize),
    routeUsed: Math.min(routeRegionSize, usedByRoutes(routeHead) ?? routeRegionSize),
  };
}

function usedByWaypoints(base64: string): number | null {
  const view = viewOf(base64ToBytes(base64));
  const recordSize = view.byteLength >= 4 && WAYPOINT_RECORD_SIZES[view.getUint16(0, true)];
  return recordSize ? RECORDS_AT + recordSize * view.getUint16(2, true) + 4 : null;
}

function usedByRoutes(base64: string): number | null {
  const view = viewOf(base64ToBytes(base64));
  if (view.byteLength < 6 || view.getUint16(0, true) !== ROUTE_MAGIC) return null;
  let pointCount = 0;
  for (let index = 0; index < view.getUint16(4, true); index++) {
    const at = RECORDS_AT + ROUTE_HEADER_SIZE * index;
    if (at + 22 > view.byteLength) return null;
    pointCount = Math.max(pointCount, view.getUint32(at + 16, true) + view.getUint16(at + 20, true));
  }
  return POINTS_AT + POINT_SIZE * pointCount + POINT_SIZE;
}

export function navigationToGpx({ waypoints, routes }: WatchNavigation): string {
  return [...GPX_HEAD, ...waypoints.map(waypointLine), ...routes.flatMap(routeLines), '</gpx>'].join('\n');
}

function waypointLine({ name, routeName, lat, lon }: NavWaypoint): string {
  const route = routeName && `<desc>${escaped(routeName)}</desc>`;
  return `  <wpt ${position(lat, lon)}><name>${escaped(name)}</name>${route}<type>Waypoint</type></wpt>`;
}

function routeLines({ name, distanceM, ascentM, descentM, points }: NavRoute): string[] {
  const whole = [distanceM, ascentM, descentM].map(Math.round);
  return [
    '  <rte>',
    `    <name>${escaped(name)}</name>`,
    `    <extensions><distance>${whole[0]}</distance><ascent>${whole[1]}</ascent><descent>${whole[2]}</descent></extensions>`,
    ...points.map(({ lat, lon, ele }) => {
      const elevation = ele === null ? '' : `<ele>${Math.round(ele)}</ele>`;
      return `      <rtept ${position(lat, lon)}>${elevation}</rtept>`;
    }),
    '  </rte>',
  ];
}
