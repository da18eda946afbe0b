import { concat, viewOf } from '../../base/bytes.ts';
import { e7, latinField, utcBytes } from './byteParts.ts';

const RECORD = 48;

/** An entry in the place list of a first-generation watch. */
export function legacyWaypoint(
  name: string,
  latitude: number,
  longitude: number,
  type: number,
  madeMs: number,
) {
  return concat(
    latinField(name, 16, 15),
    new Uint8Array(16),
    e7(latitude),
    e7(longitude),
    [type],
    utcBytes(madeMs),
  );
}

/** The list as the watch's connection reports it. */
export function legacyNavigation(image: Uint8Array): string {
  const view = viewOf(image);
  const text = (at: number) => {
    const bytes = image.subarray(at, at + 16);
    const end = bytes.indexOf(0);
    return String.fromCharCode(...(end < 0 ? bytes : bytes.subarray(0, end)));
  };
  const waypoints = Array.from({ length: Math.floor(image.length / RECORD) }, (_, index) => {
    const at = index * RECORD;
    return {
      index,
      name: text(at),
      routeName: text(at + 16),
      lat_e7: view.getInt32(at + 32, true),
      lon_e7: view.getInt32(at + 36, true),
      type: view.getUint8(at + 40),
      ctime_year: view.getUint16(at + 41, true),
      ctime_month: view.getUint8(at + 43),
      ctime_day: view.getUint8(at + 44),
      ctime_hour: view.getUint8(at + 45),
      ctime_minute: view.getUint8(at + 46),
      ctime_second: view.getUint8(at + 47),
    };
  });
  return JSON.stringify({ waypoints });
}

export const isWaypointList = (image: Uint8Array): boolean =>
  image.length % RECORD === 0 && image.length / RECORD <= 100;
