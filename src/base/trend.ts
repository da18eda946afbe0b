import { either } from './language.ts';

/** A smaller change over the whole series is none, as a share of its range. */
const STEADY = 0.25;

/** How a series goes, for people who can't see its line. `range`: between its lowest and highest usual value. */
export function trendWord(values: readonly number[], range: number): string {
  const change = changeOf(values);
  if (Math.abs(change) <= STEADY * range) return either('steady', 'stable');
  return change > 0 ? either('rising', 'en hausse') : either('falling', 'en baisse');
}

/** Of the straight line that comes closest to all values, from the first one to the last. */
function changeOf(values: readonly number[]): number {
  const middle = (values.length - 1) / 2;
  const mean = values.reduce((sum, value) => sum + value, 0) / values.length;
  const rise = values.reduce((sum, value, i) => sum + (i - middle) * (value - mean), 0);
  const run = values.reduce((sum, _, i) => sum + (i - middle) ** 2, 0);
  return run ? (rise / run) * (values.length - 1) : 0;
}
