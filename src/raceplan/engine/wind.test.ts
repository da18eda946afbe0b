import { expect, test } from 'vitest';
import { windDeltaKmh } from './wind.ts';

test.each([
  [10, -5],
  [20, -10],
  // 15 km/h remain, which is what the power for 25 km/h gives against such a wind.
  [30, -10],
  [-10, 3],
  [0.08, 0],
])('a headwind of %d km/h changes 25 km/h by %d', (headKmh, delta) =>
  expect(windDeltaKmh(headKmh, 25)).toBeCloseTo(delta, 5),
);
