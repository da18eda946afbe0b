import { type ClockChange, onTheWall } from './clockChange.ts';
import { clockText } from './dayMinutes.ts';
import {
  addSeconds,
  DAY_MIN,
  diffSeconds,
  fields,
  type NaiveDateTime,
  ndt,
  weekdayName,
} from './wallClock.ts';

export type RideClock = ReturnType<typeof createRideClock>;

/** For a ride that is counted in minutes since midnight of its first day. */
export function createRideClock(date: { y: number; mo: number; d: number }, change?: ClockChange | null) {
  const midnight = ndt(date.y, date.mo, date.d);
  const timeAt = (minute: number): NaiveDateTime => addSeconds(midnight, minute * 60);
  const clockAt = (minute: number): string => {
    const time = timeAt(minute);
    return clockText(minute + diffSeconds(onTheWall(time, change), time) / 60);
  };
  return {
    timeAt,
    clockAt,
    /** "Fri 11:05" on a later day, where the clock alone would mislead. */
    dayAndClockAt: (minute: number): string =>
      minute < DAY_MIN
        ? clockAt(minute)
        : `${weekdayName(fields(timeAt(minute)).weekday)} ${clockAt(minute)}`,
  };
}
