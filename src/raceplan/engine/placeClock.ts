import zoneAt from '@photostructure/tz-lookup';
import { DAY_MS, HOUR_MS } from '../../base/calendarDays.ts';
import type { ClockChange } from './clockChange.ts';
import type { RoutePoint } from './routePoints.ts';
import { addSeconds, type NaiveDateTime } from './wallClock.ts';

/** The clock of the place where a ride starts, whatever the phone's clock shows. */
export interface PlaceClock {
  /** "Australia/Hobart" */
  zone: string;
  /** Hours by which it runs ahead of UTC at the start. */
  tz: number;
  /** None when summer time neither begins nor ends within the longest of rides. */
  change: ClockChange | null;
}

const LONGEST_RIDE_DAYS = 30;

/** `start` is what the clock there shows. */
export function clockAt({ lat, lon }: RoutePoint, start: NaiveDateTime): PlaceClock {
  const zone = zoneAt(lat, lon);
  const offsetH = offsetsOf(zone);
  const wallMs = start / 1000;
  const tz = offsetH(wallMs - offsetH(wallMs) * HOUR_MS);
  const startMs = wallMs - tz * HOUR_MS;
  const isChanged = (ms: number) => offsetH(ms) !== tz;
  const day = Array.from({ length: LONGEST_RIDE_DAYS }, (_, i) => startMs + (i + 1) * DAY_MS).find(isChanged);
  if (day === undefined) return { zone, tz, change: null };
  let [before, after] = [day - DAY_MS, day];
  while (after - before > 1000) {
    const middle = (before + after) / 2;
    if (isChanged(middle)) after = middle;
    else before = middle;
  }
  const afterStartS = Math.round((after - startMs) / 1000);
  return {
    zone,
    tz,
    change: { at: addSeconds(start, afterStartS), forwardS: (offsetH(after) - tz) * 3600 },
  };
}

/** Hours by which clocks there run ahead of UTC at an instant. */
function offsetsOf(zone: string): (ms: number) => number {
  const format = new Intl.DateTimeFormat('en', { timeZone: zone, timeZoneName: 'longOffset' });
  return (ms) => {
    const name = format.formatToParts(ms).find(({ type }) => type === 'timeZoneName')?.value ?? '';
    const [, sign, hours, minutes] = /([+-])(\d\d):(\d\d)/.exec(name) ?? [];
    return (sign === '-' ? -1 : 1) * (Number(hours ?? 0) + Number(minutes ?? 0) / 60);
  };
}
