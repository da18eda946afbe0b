import { wholeNumber } from '../../base/figures.ts';

/** "15 min", and "2 h 30 min" from one hour on. */
export function durationText(hours: number): string {
  const minutes = wholeNumber(hours * 60);
  return minutes < 60 ? `${minutes} min` : `${Math.floor(minutes / 60)} h ${minutes % 60} min`;
}
