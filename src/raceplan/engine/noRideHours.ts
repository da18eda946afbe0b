import { type ClockChange, onTheWall, timesShown } from './clockChange.ts';
import { roundHalfEven } from './rounding.ts';
import { addSeconds, clockHour, hourOf, type NaiveDateTime, replaceHM } from './wallClock.ts';

/** Hours of the day in which the rider rests, from 0 to 24; the start may be later than the end. */
export interface NoRideHours {
  start_h: number;
  end_h: number;
}

/** None when an hour is missing or both are the same. */
export function noRideWindow(hours: Partial<NoRideHours> | null | undefined): NoRideHours | null {
  if (typeof hours?.start_h !== 'number' || typeof hours.end_h !== 'number') return null;
  const window = { start_h: clockHour(hours.start_h), end_h: clockHour(hours.end_h) };
  return window.start_h === window.end_h ? null : window;
}

export function inNoRide(
  time: NaiveDateTime,
  { start_h, end_h }: NoRideHours,
  change?: ClockChange | null,
): boolean {
  const hour = hourOf(onTheWall(time, change));
  return start_h < end_h ? start_h <= hour && hour < end_h : start_h <= hour || hour < end_h;
}

/** The first time after `time` at which the clock on the wall shows that hour, to the minute. */
export function atHour(time: NaiveDateTime, hour: number, change?: ClockChange | null): NaiveDateTime {
  const clock = clockHour(hour);
  const today = replaceHM(onTheWall(time, change), Math.floor(clock), roundHalfEven((clock % 1) * 60));
  return [today, addSeconds(today, 86_400)]
    .flatMap((wall) => timesShown(wall, change))
    .find((shown) => shown > time)!;
}
