import zoneAt from '@photostructure/tz-lookup';
import { DAY_MS, HOUR_MS } from '../../base/calendarDays.ts';
import type { Clocks } from './rideClock.ts';
import type { RoutePoint } from './routePoints.ts';
import { addSeconds, type NaiveDateTime } from './wallClock.ts';

const LONGEST_RIDE_DAYS = 30;

/** The clocks of a ride that starts at that place, whatever the phone's clock shows. `start` is local time there. */
export function clocksAt({ lat, lon }: RoutePoint, start: NaiveDateTime): Required<Clocks> {
  const zone = zoneAt(lat, lon);
  const offsetH = offsetsOf(zone);
  const wallMs = start / 1000;
  const tz = offsetH(wallMs - offsetH(wallMs) * HOUR_MS);
  const startMs = wallMs - tz * HOUR_MS;
  const isChanged = (ms: number) => offsetH(ms) !== tz;
  // The search includes the start itself, which may be at a time that the clocks skip.
  const day = Array.from({ length: LONGEST_RIDE_DAYS + 1 }, (_, i) => startMs + i * DAY_MS).find(isChanged);
  if (day === undefined) return { zone, tz, clock_change: null };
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
    clock_change: { at: addSeconds(start, afterStartS), forwardS: (offsetH(after) - tz) * 3600 },
  };
}

/** Returns a function that gives the hours by which local clocks are ahead of UTC at an instant. */
function offsetsOf(zone: string): (ms: number) => number {
  const format = new Intl.DateTimeFormat('en', { timeZone: zone, timeZoneName: 'longOffset' });
  return (ms) => {
    const name = format.formatToParts(ms).find(({ type }) => type === 'timeZoneName')?.value ?? '';
    const [, sign, hours, minutes] = /([+-])(\d\d):(\d\d)/.exec(name) ?? [];
    return (sign === '-' ? -1 : 1) * (Number(hours ?? 0) + Number(minutes ?? 0) / 60);
  };
}
