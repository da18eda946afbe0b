import { rideClock } from './rideClock.ts';
import { addSeconds, clockHour, type NaiveDateTime } from './wallClock.ts';

/** Hours of the day in which the rider rests, from 0 to 24; the start may be later than the end. */
export interface NoRideHours {
  start_h: number;
  end_h: number;
}

export type NoRideWindow = NonNullable<ReturnType<typeof noRideWindow>>;

/** The length of the shortest day, when summer time begins. */
const DAY_S = 23 * 3600;

/** Applies these hours to the clocks of a ride. Null when an hour is missing or both are the same. */
export function noRideWindow(given: Partial<NoRideHours> | null | undefined, { nextAt } = rideClock()) {
  if (typeof given?.start_h !== 'number' || typeof given.end_h !== 'number') return null;
  const hours: NoRideHours = { start_h: clockHour(given.start_h), end_h: clockHour(given.end_h) };
  if (hours.start_h === hours.end_h) return null;
  /**
   * Remembers the last result, because it is needed for every few minutes of a ride and stays valid until that time.
   */
  const next = (hour: number) => {
    let [from, to] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
    return (time: NaiveDateTime): NaiveDateTime => {
      if (time < from || time >= to) [from, to] = [time, nextAt(hour, time)];
      return to;
    };
  };
  const [startAfter, lastStart, endAfter] = [next(hours.start_h), next(hours.start_h), next(hours.end_h)];
  return {
    hours,
    startAfter,
    /** When the rest at that time ends; null when the rider may ride. */
    restUntil(time: NaiveDateTime): NaiveDateTime | null {
      // The hour alone isn't enough: a rider who got up in an hour that the clocks repeat doesn't go back to bed.
      const start = lastStart(addSeconds(time, -DAY_S));
      const end = endAfter(start);
      return start <= time && time < end ? end : null;
    },
  };
}
