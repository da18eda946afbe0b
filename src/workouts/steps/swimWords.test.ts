/*
 * Checks the swim texts and the adaptation of steps to a swim: distances to pool lengths, strokes
 * to words and back, and the rule that only texts the app wrote are rewritten. The rows are
 * frozen, so fitRow has to work on a copy.
 */
import { expect, test } from 'vitest';
import { defaultStep } from './stepRows.ts';
import { fitRow, lengthsFor, retext, stepText, swimCaps, wordOf } from './swimWords.ts';

const step = (durationKind: string, durationValue: number, text = '') =>
  Object.freeze({ ...defaultStep('interval'), durationKind, durationValue, stepText: text });

// 100 / 33.3333333 is a hair above 3 and within the tolerance, so it counts as 3 lengths. 50 / 33
// is about 1.5 and gives null, as do a pool or a distance of 0.
test.each([
  [100, 25, 4],
  [50, 33, null],
  [100, 33.3333333, 3],
  [50, 0, null],
  [0, 25, null],
])('%d m in a %d m pool are %s lengths', (metres, pool, lengths) => {
  expect(lengthsFor(metres, pool)).toBe(lengths);
});

// Distances are always written in metres, so 4 lengths of 25 m read "100m". An unknown language
// falls back to English, an unknown stroke gives an empty text, and a lap or a value of 0 leaves
// the word alone.
test.each([
  ['free', 'fr', step('distance_km', 0.5), 'Crawl 500m'],
  ['back', 'pt', step('lengths', 4), 'Costas 100m'],
  ['rest', 'en', step('time_s', 30), 'Rest 30s'],
  ['breast', 'fr', step('time_min', 2), 'Brasse 2min'],
  ['free', 'de', step('distance_m', 12.345), 'Freestyle 12.35m'],
  ['kick', 'en', step('lap', 5), 'Kick'],
  ['kick', 'en', step('time_min', 0), 'Kick'],
  ['crouch', 'en', step('lap', 5), ''],
])('writes the stroke "%s" in the language "%s"', (word, language, row, text) => {
  expect(stepText(word, language, row, 25)).toBe(text);
});

// "Crawl" is both Portuguese and French, and Portuguese comes first in the list. Only the first
// word counts, so "Front crawl" isn't recognized.
test.each([
  ['  brasse 100m', { id: 'breast', lang: 'fr' }],
  ['CRAWL', { id: 'free', lang: 'pt' }],
  ['Front crawl', null],
  ['', null],
])('"%s" contains the stroke %o', (text, word) => {
  expect(wordOf(text)).toEqual(word);
});

// A text counts as the app's own only if writing it again for the old row gives exactly the same
// string. The lower-case "crawl 50m" fails that and is kept.
test.each([
  ['Crawl 50m', step('distance_m', 100, 'Crawl 50m'), 25, 'Crawl 100m'],
  ['Crawl easy', step('distance_m', 100, 'Crawl easy'), 25, 'Crawl easy'],
  ['crawl 50m', step('distance_m', 100, 'crawl 50m'), 25, 'crawl 50m'],
])('updates the text "%s" after the step has changed', (text, after, pool, next) => {
  expect(retext(step('distance_m', 50, text), after, pool)).toBe(next);
});

test('a text with pool lengths changes with the pool', () => {
  const row = step('lengths', 4, 'Crawl 100m');
  // The row is the same before and after. Only the pool differs, and 4 lengths of 50 m are 200 m.
  expect(retext(row, row, 25, 50)).toBe('Crawl 200m');
});

// Open water has no lengths, so 4 of them become 100 m. Energy can't be turned into metres, so
// that step ends by lap with the value 0. Dropping a target also clears its limits and their
// light.
test.each([
  ['open', step('lengths', 4, 'Kick 100m'), { durationKind: 'distance_m', durationValue: 100 }],
  ['pool', step('energy_kcal', 90, 'Kick'), { durationKind: 'lap', durationValue: 0, stepText: 'Kick' }],
  [
    'pool',
    { ...step('lap', 0), targetKind: 'hr', targetMin: 120, lightLimits: true },
    { targetKind: 'none', targetMin: 0, lightLimits: false },
  ],
] as const)('adapts a step to swimming (%s)', (kind, row, fitted) => {
  expect(fitRow(row, swimCaps(kind)!, 25)).toMatchObject(fitted);
});
