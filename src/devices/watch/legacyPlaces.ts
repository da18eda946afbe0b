import type { Place } from '../../base/geodesy.ts';
import { asRecord, isRecord, records } from '../../phone/answers.ts';
import { e7, storedLatin, writeLatin } from './legacyFields.ts';

/** First-generation watches keep free places and the places of routes in one list. */

export const MAX_LIST_WAYPOINTS = 100;
const RECORD_SIZE = 48;
const WAYPOINT_TYPE = 17;

/** The type and offset of each number in a record. The numbers follow two names of 16 bytes each. */
const NUMBERS = {
  lat_e7: ['Int32', 32],
  lon_e7: ['Int32', 36],
  type: ['Uint8', 40],
  ctime_year: ['Uint16', 41],
  ctime_month: ['Uint8', 43],
  ctime_day: ['Uint8', 44],
  ctime_hour: ['Uint8', 45],
  ctime_minute: ['Uint8', 46],
  ctime_second: ['Uint8', 47],
} as const;
type Numbers = Record<keyof typeof NUMBERS, number>;
const FIELDS = Object.entries(NUMBERS) as [keyof Numbers, (typeof NUMBERS)[keyof Numbers]][];

/** Backups save this record unchanged, so its names and their order are part of the file format. */
export interface LegacyWaypoint extends Numbers {
  name: string;
  /** "" for a free place. */
  routeName: string;
}

/** A waypoint as the watch reports it. Some watches number the places of a route. */
export interface ListedWaypoint extends LegacyWaypoint {
  index: number;
}

export const isWaypoint = (value: unknown): value is LegacyWaypoint =>
  isRecord(value) &&
  [value.name, value.routeName].every((text) => typeof text === 'string') &&
  FIELDS.every(([key]) => Number.isInteger(value[key]));

export const listedWaypoints = (json: string): ListedWaypoint[] =>
  records(asRecord(JSON.parse(json)).waypoints).map((entry) => {
    const number = (key: string) => Number(entry[key] ?? 0) | 0;
    const numbers = Object.fromEntries(FIELDS.map(([key]) => [key, number(key)])) as Numbers;
    return {
      name: String(entry.name ?? ''),
      routeName: String(entry.routeName ?? ''),
      ...numbers,
      type: numbers.type & 255,
      index: number('index'),
    };
  });

export const placeOf = ({ lat_e7, lon_e7 }: LegacyWaypoint): Place => ({
  lat: lat_e7 / 1e7,
  lon: lon_e7 / 1e7,
});

/** The creation times are made up: they only define the order along the route. */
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

/** The whole list in the watch's own format. */
export function encodeWaypoints(waypoints: readonly LegacyWaypoint[]): Uint8Array {
  const image = new Uint8Array(RECORD_SIZE * waypoints.length);
  const view = new DataView(image.buffer);
  waypoints.forEach((waypoint, i) => {
    const at = RECORD_SIZE * i;
    writeLatin(image, at, waypoint.name);
    writeLatin(image, at + 16, waypoint.routeName);
    for (const [key, [type, offset]] of FIELDS) view[`set${type}`](at + offset, waypoint[key], true);
  });
  return image;
}
