/*
 * Checks singular and plural forms in both languages, above all for numbers that get rounded.
 */
import { expect, test } from 'vitest';
import { countedBoth } from './plurals.ts';

// 1.96 is rounded to 2.0 before the French form is chosen, so it is plural.
test.each([
  [0, 0, '0 new entries', '0 nouvelle entrée'],
  [1, 0, '1 new entry', '1 nouvelle entrée'],
  [2, 0, '2 new entries', '2 nouvelles entrées'],
  [1.04, 1, '1.0 new entries', '1.0 nouvelle entrée'],
  [1.96, 1, '2.0 new entries', '2.0 nouvelles entrées'],
])('%s, to %s decimals', (count, decimals, english, french) => {
  const words = ['new entry|new entries', 'nouvelle entrée|nouvelles entrées'] as const;
  expect(countedBoth(count, ...words, decimals)).toEqual([english, french]);
});
