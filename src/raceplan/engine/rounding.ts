import { either } from '../../base/language.ts';
import { median as medianOf } from '../../base/lists.ts';

/**
 * How the planner rounds: halves are rounded to the even neighbour, and only an exact binary half counts as one.
 * Weather along a route, sun and moon round halves upward instead, with `roundTo` of `base/figures.ts`.
 */

export function roundHalfEven(value: number, decimals = 0): number {
  if (!Number.isFinite(value)) return value;
  const size = Math.abs(value);
  const rounded = decimals ? withDecimals(size, decimals) : toWhole(size);
  return value < 0 && rounded > 0 ? -rounded : rounded;
}

/** Every time of a ride passes through here, and rounding by text would take too long. */
function toWhole(size: number): number {
  const whole = Math.floor(size);
  const rest = size - whole;
  return rest > 0.5 || (rest === 0.5 && whole % 2 === 1) ? whole + 1 : whole;
}

function withDecimals(size: number, decimals: number): number {
  // `toFixed` uses the exact value, too, but rounds halves up.
  const rounded = Number(size.toFixed(decimals));
  const lastPlace = 10 ** decimals;
  return isHalf(size, decimals) && Math.round(rounded * lastPlace) % 2 === 1
    ? Number((rounded - 1 / lastPlace).toFixed(decimals))
    : rounded;
}

/** A binary fraction is halfway between two decimals exactly when it is an odd multiple of this power of two. */
const isHalf = (size: number, decimals: number) => (size * 2 ** (decimals + 1)) % 2 === 1;

/** "-0.0" for a negative number that rounds to zero. */
export const fixedText = (value: number, decimals = 0): string =>
  (value < 0 ? '-' : '') +
  Math.abs(roundHalfEven(value, decimals)).toFixed(decimals).replace('.', either('.', ','));

/** Nothing in the app calls this yet. */
export function signedFixedText(value: number, decimals = 0): string {
  const text = fixedText(value, decimals);
  return text.startsWith('-') ? text : `+${text}`;
}

/** Throws if there are no values. */
export function median(values: readonly number[]): number {
  const middle = medianOf(values);
  if (middle === null) throw new Error('median of empty list');
  return middle;
}

/** Rounds each length to a multiple of the step, and keeps their total. */
export function inSteps(step: number, lengths: readonly number[]): number[] {
  let exact = 0;
  let returned = 0;
  return lengths.map((length) => {
    exact += length;
    // A sum of half a step must be exactly half, without the small errors of adding fractions.
    const steps = Math.round(Number((exact / step).toFixed(6)));
    const before = returned;
    returned = steps;
    return Number(((steps - before) * step).toFixed(1));
  });
}
