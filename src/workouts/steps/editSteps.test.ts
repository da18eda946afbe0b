/*
 * Checks the edits of the step editor through their return values: cycling through choices,
 * writing stroke texts, finding the rows inside a repeat and changing the pool length. The lists
 * to cycle through come from the real device capabilities, so a change of their order there can
 * break the expectations here.
 */
import { expect, test } from 'vitest';
import { capsFor } from './deviceCaps.ts';
import { addRepeat, changeRow, forPool, inRepeat, nextOf, nextStroke, nextType } from './editSteps.ts';
import { defaultStep, defaultSteps } from './stepRows.ts';

test.each([
  ['interval', ['recovery', 'cooldown', 'repeatStart', 'repeatEnd', 'warmup']],
  ['rest', ['interval']],
])('tapping the type of a step goes on from %s', (stepType, types) => {
  // Each tap works on the row that the tap before it left. "rest" isn't in the list of types, so
  // it counts as the first one and goes on to the second, "interval".
  let row = defaultStep(stepType);
  const seen = types.map(() => {
    row = { ...row, stepType: nextType(row) };
    return row.stepType;
  });
  expect(seen).toEqual(types);
});

test('a value that the device doesn’t accept is followed by its second choice, or by the only one', () => {
  const { durations } = capsFor('magene');
  expect([nextOf(durations, 'distance_km'), nextOf(durations, 'time_s')]).toEqual(['time_s', 'time_min']);
  // A pool swim has "none" as its only target, so the index (0 + 1) % 1 leads back to it.
  expect(nextOf(capsFor('', 'pool').targets, 'hr')).toBe('none');
});

test('in the water, a stroke text changes with its step', () => {
  const row = { ...defaultStep('interval'), durationKind: 'distance_m', durationValue: 50 };
  const swim = { ...row, stepText: nextStroke(row, 'fr', 25) };
  expect(swim.stepText).toBe('Crawl 50m');
  expect(changeRow([swim], 0, { durationValue: 100 }, 'pool', 25)[0]?.stepText).toBe('Crawl 100m');
  // With no swim, changeRow leaves the text alone, even if it names the old distance.
  expect(changeRow([swim], 0, { durationValue: 100 }, '', 25)[0]?.stepText).toBe('Crawl 50m');
  expect(nextStroke(swim, 'fr', 25)).toBe('Brasse 50m');
  // "Repos" is the last stroke word, so the next one wraps round to the first.
  expect(nextStroke({ ...swim, stepText: 'Repos' }, 'fr', 25)).toBe('Crawl 50m');
});

test('steps inside a repeat are recognized', () => {
  // The new repeat goes in before the cool-down, which makes nine rows. The first line of flags
  // covers the default warm-up and repeat, the second the added repeat and the cool-down.
  expect(inRepeat(addRepeat(defaultSteps()))).toEqual([
    ...[false, false, true, true, false],
    ...[false, true, false, false],
  ]);
});

// 100 / 50 and 100 / 12.5 are whole numbers of lengths. 100 / 33 isn't, so that step changes to
// metres. The row already in metres comes back as it was.
test.each([
  [50, 'lengths', 2, 'Crawl 100m'],
  [33, 'distance_m', 100, 'Crawl 100m'],
  [12.5, 'lengths', 8, 'Crawl 100m'],
])('100 m in a 25 m pool stay 100 m in a %d m pool', (pool, durationKind, durationValue, stepText) => {
  const row = {
    ...defaultStep('interval'),
    durationKind: 'lengths',
    durationValue: 4,
    stepText: 'Crawl 100m',
  };
  const metres = { ...row, durationKind: 'distance_m', durationValue: 100 };
  expect(forPool([row, metres], 25, pool)).toEqual([
    { ...row, durationKind, durationValue, stepText },
    metres,
  ]);
});
