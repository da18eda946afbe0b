/*
 * Pins the sleep score to worked figures, for full nights and for nights of which only the
 * duration is known, and checks the arithmetic of hours around midnight.
 */
import { expect, test } from 'vitest';
import { computeSleepScore, midSleepHour, midSleepSd, type SleepScoreInput } from './sleepScore.ts';

const restful: SleepScoreInput = {
  durationMin: 480,
  efficiencyPct: 90,
  wasoMin: 20,
  lightPct: 50,
  deepPct: 20,
  remPct: 22,
  onsetHourLocal: 23,
  midSleepSdHours: 0.5,
  regularityDays: 7,
};
/**
 * Four nights are too few for regularity to count. Deep sleep is 8% of 420 minutes, 33.6, which is
 * below 40 and sets the lowest cap, 0.6.
 */
const broken: SleepScoreInput = {
  durationMin: 420,
  efficiencyPct: 85,
  wasoMin: 50,
  lightPct: 60,
  deepPct: 8,
  remPct: 12,
  onsetHourLocal: 1.5,
  midSleepSdHours: 1,
  regularityDays: 4,
};

// For 5.5 hours, duration gives 0.325 and continuity 0.932. Their weighted mean 0.568 times the
// cap 0.667 is 37.85.
test.each([
  ['a restful night', restful, 91, 'good', undefined],
  ['a broken night', broken, 31.54, 'poor', 'n3'],
  ['no sleep at all', { durationMin: 0 }, 18, 'poor', 'tst'],
  ['5.5 hours', { durationMin: 330 }, 37.85, 'poor', 'tst'],
  ['7 hours', { durationMin: 420 }, 100, 'good', undefined],
  ['10 hours', { durationMin: 600 }, 74.82, 'average', undefined],
  ['10.5 hours', { durationMin: 630 }, 56.78, 'poor', undefined],
  ['more than that', { durationMin: 631 }, 36, 'poor', undefined],
])('the score of %s', (_, night, score, state, bottleneck) => {
  const result = computeSleepScore(night);
  expect(result?.score).toBeCloseTo(score, 2);
  expect([result?.state, result?.bottleneck]).toEqual([state, bottleneck]);
});

test('hours are compared across midnight', () => {
  expect([midSleepHour(23, 480), midSleepHour(19, 480)]).toEqual([3, 23]);
  expect(midSleepSd([23.5, 0.5, 1])).toBeCloseTo(0.6236, 4);
  expect(midSleepSd([3])).toBeNull();
  expect(computeSleepScore({ ...restful, durationMin: null })).toBeNull();
});
