import { either } from './language.ts';

/** A change over the whole series counts as steady up to this share of its range. */
const STEADY = 0.25;

/**
 * Describes how a series develops, for people who can't see its line. `range` is the distance between its lowest and
 * highest usual value.
 */
export function trendWord(values: readonly number[], range: number): string {
  const change = changeOf(values);
  if (Math.abs(change) <= STEADY * range) return either('steady', 'stable');
  return change > 0 ? either('rising', 'en hausse') : either('falling', 'en baisse');
}

/** The change from the first value to the last, along the straight line that fits all values best. */
function changeOf(values: readonly number[]): number {
  const middle = (values.length - 1) / 2;
  const mean = values.reduce((sum, value) => sum + value, 0) / values.length;
  const rise = values.reduce((sum, value, i) => sum + (i - middle) * (value - mean), 0);
  const run = values.reduce((sum, _, i) => sum + (i - middle) ** 2, 0);
  return run ? (rise / run) * (values.length - 1) : 0;
}
