/*
 * Checks the conversion between editor rows and workout steps in both directions, then the rules
 * on top of it: repeats that pair up, what each device accepts, and the problems reported to the
 * user. Most cases start from a default step with a few members replaced, so a changed default can
 * shift expectations in several tests.
 */
import { describe, expect, test } from 'vitest';
import { capsFor, fitRows, fitsDevice } from './deviceCaps.ts';
import { defaultStep, defaultSteps, fromSchema, repeatsBalanced, toSchema, toWorkout } from './stepRows.ts';
import { workoutProblem } from './workoutProblem.ts';

/**
 * The row is frozen, so a function under test that wrote to its input would throw here. Members in
 * the changes win over the type given as second argument.
 */
const row = (changes: object, type = 'interval') => Object.freeze({ ...defaultStep(type), ...changes });

describe('rows and steps', () => {
  test('the default workout has three repeats', () => {
    // The values are in seconds: the default warm-up of 10 minutes is expected as 600. The
    // editor's rows hold minutes.
    const step = (typeName: string, value: number) => ({
      type: { typeName },
      duration: { durationName: 'time', value },
      target: { targetName: 'none' },
      notify: { light: true, limitLight: false },
    });
    // A name of spaces is trimmed to nothing and replaced by "Workout". The markers carry no
    // duration, target or notify.
    expect(toWorkout('  ', defaultSteps())).toEqual({
      name: 'Workout',
      steps: [
        step('warmup', 600),
        { type: { typeName: 'repeatStart', value: 3 } },
        step('interval', 240),
        step('recovery', 120),
        { type: { typeName: 'repeatEnd' } },
        step('cooldown', 300),
      ],
    });
  });

  // The value is multiplied by its unit first and rounded after that: 0.01 min is 0.6 s and
  // becomes 1. Four lengths of the 33 m pool are 132 m. A lap step gives 1 whatever number the row
  // holds, and NaN counts as 0.
  test.each([
    ['time_min', 1.5, 'time', 90],
    ['time_min', 0.01, 'time', 1],
    ['time_s', Number.NaN, 'time', 0],
    ['distance_km', 2, 'distance', 2000],
    ['lengths', 4, 'distance', 132],
    ['lap', 7, 'lap', 1],
    ['energy_kcal', 99.5, 'energy', 100],
    ['ascent_m', 300, 'ascent', 300],
    ['hr_above', 150, 'hr_above', 150],
  ])('%s %d ends by %s %d', (durationKind, durationValue, durationName, value) => {
    expect(toSchema(row({ durationKind, durationValue }), 33).duration).toEqual({ durationName, value });
  });

  test('limits may be typed in either order, and lights outside them need a target', () => {
    const banded = row({
      targetKind: 'hr',
      targetMin: 150,
      targetMax: 140,
      lightLimits: true,
      stepText: 'Go',
    });
    expect(toSchema(banded)).toMatchObject({
      target: { targetName: 'hr', valueRange: { min: 140, max: 150 } },
      text: 'Go',
      notify: { limitLight: true },
    });
    // toMatchObject ignores the order of members, so the order is checked on its own. It matters
    // because the JSON is written in it.
    expect(Object.keys(toSchema(banded))).toEqual(['type', 'duration', 'target', 'text', 'notify']);
    // The row asks for lights at the limits but has no target, so limitLight has to come out
    // false.
    expect(toSchema(row({ lightLimits: true })).notify).toEqual({ light: true, limitLight: false });
  });

  // The largest unit that divides the value without a remainder wins: 120 s are 2 min, but 90 s
  // stay seconds. 0 divides by 60 as well, so it shows as minutes. In the 25 m pool, 2000 m are 80
  // lengths, while 1010 m would be 40.4 and stay metres. An unknown name falls back to time_s with
  // its value unchanged.
  test.each([
    ['time', 90, '', ['time_s', 90]],
    ['time', 120, '', ['time_min', 2]],
    ['time', 0, '', ['time_min', 0]],
    ['distance', 2000, '', ['distance_km', 2]],
    ['distance', 2500, '', ['distance_m', 2500]],
    ['distance', 2000, 'pool', ['lengths', 80]],
    ['distance', 1010, 'pool', ['distance_m', 1010]],
    ['energy', 50, '', ['energy_kcal', 50]],
    ['unheard of', 5, '', ['time_s', 5]],
  ] as const)('%s %d is shown in its best unit', (durationName, value, swim, shown) => {
    const step = { type: { typeName: 'rest' }, duration: { durationName, value } };
    const { stepType, durationKind, durationValue, targetKind } = fromSchema(step, swim);
    expect([durationKind, durationValue]).toEqual(shown);
    expect([stepType, targetKind]).toEqual(['rest', 'none']);
  });

  // Rounding comes before the lower bound of 1, so 2.5 gives 3, and both 0 and -3 give 1.
  test.each([
    [0, 1],
    [-3, 1],
    [2.5, 3],
  ])('a repeat count of %d becomes %d', (repeatCount, value) => {
    expect(toSchema(row({ repeatCount }, 'repeatStart')).type.value).toBe(value);
  });

  test('a repeat without a count is shown with 2', () => {
    expect(fromSchema({ type: { typeName: 'repeatStart' } }).repeatCount).toBe(2);
  });
});

// "S S E E" fails although the counts match, because repeats may not be nested. "E S" fails at its
// first mark, and "S i" because the repeat is still open at the end.
test.each([
  ['', true],
  ['S i E', true],
  ['S S E E', false],
  ['E S', false],
  ['S i', false],
])('repeats "%s" pair up: %s', (marks, pairs) => {
  const types: Record<string, string> = { S: 'repeatStart', E: 'repeatEnd', i: 'interval' };
  // Splitting "" gives one empty mark, which has no type and is dropped, so the first case tests
  // an empty list.
  const rows = marks.split(' ').flatMap((mark) => (types[mark] ? defaultStep(types[mark]) : []));
  expect(repeatsBalanced(rows)).toBe(pairs);
});

test('each device accepts its own kinds of steps', () => {
  // The swim changes nothing for a bike computer, while the watch gets "lengths" from the pool
  // lists.
  expect(capsFor('magene', 'pool').durations).toEqual(['time_min', 'time_s']);
  expect(capsFor('', 'pool').durations).toContain('lengths');
  expect(capsFor('else').targets).toContain('pace');
  const rows = [
    row({ durationKind: 'distance_km', durationValue: 1, targetKind: 'hr' }),
    row({}, 'repeatEnd'),
  ];
  expect(['suunto', 'bryton', 'magene'].map((device) => fitsDevice(rows, device))).toEqual([
    true,
    true,
    false,
  ]);
  expect(fitsDevice([row({ durationKind: 'ascent_m' })], 'suunto')).toBe(false);
  // The pool lists have no distance_km, so 1 km becomes 1000 m. It isn't turned into 40 lengths,
  // since fitRow falls back to metres. The heart rate target goes because a swim accepts none.
  expect(fitRows(rows, 'suunto', 'pool', 25)[0]).toMatchObject({
    durationKind: 'distance_m',
    durationValue: 1000,
    targetKind: 'none',
  });
});

test.each([
  ['a length of 0', { durationValue: 0 }, /^Step 2: its length/],
  ['a length that can’t be read', { durationValue: Number.NaN }, /^Step 2: its length can’t be read/],
  ['a step that the Lap button ends', { durationKind: 'lap', durationValue: 0 }, null],
  ['a target without limits', { targetKind: 'hr' }, /^Step 2: its target/],
  ['only a lower limit', { targetKind: 'hr', targetMin: 150 }, null],
  ['only an upper limit', { targetKind: 'hr', targetMax: 150 }, null],
  ['20,000 repeats', { stepType: 'repeatStart', repeatCount: 20_000 }, /up to 99 rounds/],
])('%s gives the problem %s', (_, changes, problem) => {
  // A valid row comes first, so the row with the problem has to be reported as step 2. A repeat
  // start gets its end as well, so that the repeats pair up and the count is what remains to
  // complain about.
  const rows = [row({}), row(changes), ...('stepType' in changes ? [row({}, 'repeatEnd')] : [])];
  if (problem) expect(workoutProblem(rows, 'suunto', '')).toMatch(problem);
  else expect(workoutProblem(rows, 'suunto', '')).toBeNull();
});
