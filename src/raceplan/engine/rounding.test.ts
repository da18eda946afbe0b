import { describe, expect, test } from 'vitest';
import { fixedText, median, roundHalfEven, signedFixedText } from './rounding.ts';

/** Rounds the exact decimal digits of a number as text: slow, but simple. */
function byDigits(value: number, decimals: number): number {
  const digits = Math.abs(value).toFixed(decimals + 60);
  const kept = digits.slice(0, digits.length - 60).replace(/\.$/, '');
  const dropped = digits.slice(-60);
  const half = `5${'0'.repeat(59)}`;
  const goesUp = dropped > half || (dropped === half && Number(kept.at(-1)) % 2 === 1);
  const rounded = Number((Number(kept) + (goesUp ? 10 ** -decimals : 0)).toFixed(decimals));
  return value < 0 && rounded ? -rounded : rounded;
}

test.each([
  [0.5, 0, 0],
  [1.5, 0, 2],
  [2.5, 0, 2],
  [-2.5, 0, -2],
  [0.125, 2, 0.12],
  [0.375, 2, 0.38],
  // The stored number is a little below the half.
  [2.675, 2, 2.67],
  [1.005, 2, 1],
  [300.25, 1, 300.2],
  [-0.04, 1, 0],
  [Number.NaN, 1, Number.NaN],
])('%d to %d decimals is %d', (value, decimals, rounded) =>
  expect(roundHalfEven(value, decimals)).toBe(rounded),
);

test('rounding agrees with the exact digits, at halves and next to them', () => {
  for (let i = 0; i < 4000; i++) {
    const half = ((i - 2000) * 5) / 2 ** (1 + (i % 7));
    for (const value of [half, half * (1 + Number.EPSILON), half / 3]) {
      for (const decimals of [0, 1, 2, 3, 6]) {
        expect(roundHalfEven(value, decimals)).toBe(byDigits(value, decimals));
      }
    }
  }
});

test('numbers as text keep their sign when they round to zero', () => {
  expect([-0.4, 0, -1.25].map((value) => fixedText(value, value === -1.25 ? 1 : 0))).toEqual([
    '-0',
    '0',
    '-1.2',
  ]);
  expect([0, 2.5, -3].map((value) => signedFixedText(value))).toEqual(['+0', '+2', '-3']);
});

describe('median', () => {
  test.each([
    [[3, 1, 2], 2],
    [[10, 9, 1, 2], 5.5],
  ])('of %j', (values, middle) => expect(median(values)).toBe(middle));
  test('of an empty list fails', () => expect(() => median([])).toThrow('median of empty list'));
});
