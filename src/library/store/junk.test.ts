import { expect, test } from 'vitest';
import { isJunkActivity } from './junk.ts';

test.each([
  [119, 99.9, true],
  ['119', undefined, true],
  [120, 0, false],
  [0, 100, false],
])('%s s and %s m are junk: %s', (durationS, distanceM, junk) => {
  expect(isJunkActivity(durationS, distanceM)).toBe(junk);
});
