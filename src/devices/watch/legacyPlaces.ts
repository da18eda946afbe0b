import { asRecord, isRecord, records } from '../../phone/answers.ts';
import { e7, storedLatin, writeLatin } from './legacyFields.ts';

/** The list of the first generation that holds free places and those of routes alike. */

export const MAX_LIST_WAYPOINTS = 100;
const RECORD_SIZE = 48;
const WAYPOINT_TYPE = 17;

/** Backups write this record as it stands: names and order are part of that file. */
export interface LegacyWaypoint {
  name: string;
  /** "" for a free place. */
  routeName: string;
  lat_e7: number;
  lon_e7: number;
  type: number;
  ctime_year: number;
  ctime_month: number;
  ctime_day: number;
  ctime_hour: number;
  ctime_minute: number;
  ctime_second: number;
}

/** As the watch's link tells it; some watches number the places of a route. */
export interface ListedWaypoint extends LegacyWaypoint {
  index: number;
}

const TEXTS = ['name', 'routeName'] as const;
const NUMBERS = [
  'lat_e7',
  'lon_e7',
  'type',
  'ctime_year',
  'ctime_month',
  'ctime_day',
  'ctime_hour',
  'ctime_minute',
  'ctime_second',
] as const;

export const isWaypoint = (value: unknown): value is LegacyWaypoint =>
  isRecord(value) &&
  TEXTS.every((key) => typeof value[key] === 'string') &&
  NUMBERS.every((key) => Number.isInteger(value[key]));

const number = (value: unknown): number => Number(value ?? 0) || 0;

export const listedWaypoints = (json: string): ListedWaypoint[] =>
  records(asRecord(JSON.parse(json)).waypoints).map((entry) => ({
    name: String(entry.name ?? ''),
    routeName: String(entry.routeName ?? ''),
    lat_e7: number(entry.lat_e7) | 0,
    lon_e7: number(entry.lon_e7) | 0,
    type: number(entry.type) & 255,
    ctime_year: number(entry.ctime_year),
    ctime_month: number(entry.ctime_month),
    ctime_day: number(entry.ctime_day),
    ctime_hour: number(entry.ctime_hour),
    ctime_minute: number(entry.ctime_minute),
    ctime_second: number(entry.ctime_second),
    index: number(entry.index),
  }));

/** Their times of creation tell the order along the route. */
export const legacyRouteWaypoints = (
  routeName: string,
  waypoints: readonly { name: string; lat: number; lon: number }[],
): LegacyWaypoint[] =>
  waypoints.map(({ name, lat, lon }, i) => ({
    name: storedLatin(name),
    routeName,
    lat_e7: e7(lat),
    lon_e7: e7(lon),
    type: WAYPOINT_TYPE,
    ctime_year: 1970,
    ctime_month: 1,
    ctime_day: 1,
    ctime_hour: 0,
    ctime_minute: Math.floor(i / 60),
    ctime_second: i % 60,
  }));

/** The whole list as the watch takes it. */
export function encodeWaypoints(waypoints: readonly LegacyWaypoint[]): Uint8Array {
  const image = new Uint8Array(RECORD_SIZE * waypoints.length);
  const view = new DataView(image.buffer);
  waypoints.forEach((waypoint, i) => {
    const at = RECORD_SIZE * i;
    writeLatin(image, at, waypoint.name);
    writeLatin(image, at + 16, waypoint.routeName);
    view.setInt32(at + 32, waypoint.lat_e7, true);
    view.setInt32(at + 36, waypoint.lon_e7, true);
    view.setUint8(at + 40, waypoint.type);
    view.setUint16(at + 41, waypoint.ctime_year, true);
    view.setUint8(at + 43, waypoint.ctime_month);
    view.setUint8(at + 44, waypoint.ctime_day);
    view.setUint8(at + 45, waypoint.ctime_hour);
    view.setUint8(at + 46, waypoint.ctime_minute);
    view.setUint8(at + 47, waypoint.ctime_second);
  });
  return image;
}
