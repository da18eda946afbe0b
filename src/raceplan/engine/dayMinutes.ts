import { twoDigits, wholeNumber, wrapped } from '../../base/figures.ts';
import { DAY_MIN } from './wallClock.ts';

/** Times of day without a day, in minutes after midnight. */

/** How much later `a` is than `b`: at most half a day, and below 0 when it is earlier. */
export function laterBy(a: number, b: number): number {
  const later = wrapped(a - b, DAY_MIN);
  return later > DAY_MIN / 2 ? later - DAY_MIN : later;
}

/** What the clock shows, "07:05". The minutes may also belong to the day before or after. */
export function clockText(minutes: number): string {
  const minute = wrapped(wholeNumber(minutes), DAY_MIN);
  return `${twoDigits(Math.floor(minute / 60))}:${twoDigits(minute % 60)}`;
}
