/*
 * Checks how typed durations become seconds in the workout's steps, and which entries are reported
 * as problems.
 */
import { expect, test } from 'vitest';
import { buildWorkout, DEFAULT_INTERVALS, intervalsProblem } from './intervalWorkout.ts';

/**
 * The marks of a repeat have no duration and drop out, and steps inside it are listed once.
 */
const secondsOf = (fields: object) =>
  buildWorkout({ ...DEFAULT_INTERVALS, ...fields }).steps.flatMap(({ duration }) => duration?.value ?? []);

test('a timer accepts durations as people type them, and refuses unreadable ones', () => {
  expect(secondsOf({ warmup: '1h', work: '30s', rest: '1:30', cooldown: '4’30' })).toEqual([
    3600, 30, 90, 270,
  ]);
  // Steps of no length are left out, except the work step, which falls back to 60 seconds.
  expect(secondsOf({ warmup: '', work: '0', rest: '0', cooldown: '' })).toEqual([60]);
  expect(intervalsProblem(DEFAULT_INTERVALS)).toBeNull();
  expect(intervalsProblem({ ...DEFAULT_INTERVALS, rest: 'two' })).toMatch(/^“two” isn’t a duration/);
  expect(intervalsProblem({ ...DEFAULT_INTERVALS, repeats: '100' })).toMatch(/up to 99/);
});
