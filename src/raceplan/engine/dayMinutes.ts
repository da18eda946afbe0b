import { twoDigits } from '../../base/figures.ts';
import { DAY_MIN } from './wallClock.ts';

/** Times of day without a day, in minutes after midnight. */

/** How much later one is than another, at most half a day. */
export function laterBy(a: number, b: number): number {
  const later = (((a - b) % DAY_MIN) + DAY_MIN) % DAY_MIN;
  return later > DAY_MIN / 2 ? later - DAY_MIN : later;
}

/** "07:05", also after midnight. */
export const clockText = (minutes: number): string =>
  `${twoDigits(Math.floor(minutes / 60) % 24)}:${twoDigits(minutes % 60)}`;
