import { twoDigits, wholeNumber, wrapped } from '../../base/figures.ts';
import { DAY_MIN } from './wallClock.ts';

/** Times of day without a day, in minutes after midnight. */

/** How much later one is than another, at most half a day. */
export function laterBy(a: number, b: number): number {
  const later = wrapped(a - b, DAY_MIN);
  return later > DAY_MIN / 2 ? later - DAY_MIN : later;
}

/** As the clock shows them, also those of the day before or after: "07:05". */
export function clockText(minutes: number): string {
  const minute = wrapped(wholeNumber(minutes), DAY_MIN);
  return `${twoDigits(Math.floor(minute / 60))}:${twoDigits(minute % 60)}`;
}
