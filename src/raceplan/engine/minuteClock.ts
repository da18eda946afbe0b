import { clockText } from './dayMinutes.ts';
import type { RideClock } from './rideClock.ts';
import {
  addSeconds,
  DAY_MIN,
  diffSeconds,
  fields,
  type NaiveDateTime,
  ndt,
  weekdayName,
} from './wallClock.ts';

export type MinuteClock = ReturnType<typeof minuteClock>;

/** Turns minutes since midnight of a ride's first day into times. */
export function minuteClock({ y, mo, d }: { y: number; mo: number; d: number }, { shown }: RideClock) {
  const midnight = ndt(y, mo, d);
  const timeAt = (minute: number): NaiveDateTime => addSeconds(midnight, minute * 60);
  const shownMin = (minute: number) => diffSeconds(shown(timeAt(minute)), midnight) / 60;
  const clockAt = (minute: number): string => clockText(shownMin(minute));
  return {
    timeAt,
    clockAt,
    /** How many midnights have passed by then. */
    dayAt: (minute: number): number => Math.floor(shownMin(minute) / DAY_MIN),
    /** "Fri 11:05" on a later day, where the clock alone would mislead. */
    dayAndClockAt: (minute: number): string =>
      shownMin(minute) < DAY_MIN
        ? clockAt(minute)
        : `${weekdayName(fields(shown(timeAt(minute))).weekday)} ${clockAt(minute)}`,
  };
}
