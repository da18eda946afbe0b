/*
 * Checks the time in the dark on a 300 km ride in December, with and without a sleep on the way.
 */
import { expect, test } from 'vitest';
import { straightRoute } from '../test/straightRoute.ts';
import { darkSecondsOf } from './darkHours.ts';

const points = straightRoute(300);
const rest = { km: 150, start: '2024-12-12T00:00:00', end: '2024-12-12T03:00:00' };

// The sun sets at about 16:50 there, and rises at 8:05.
test.each([
  ['by day', '2024-12-11T09:00:00', '2024-12-11T16:00:00', [], 0],
  ['from before dawn', '2024-12-11T05:00:00', '2024-12-11T16:00:00', [], 3],
  ['through the night and into the day', '2024-12-11T20:00:00', '2024-12-12T12:00:00', [], 12],
  ['through the night with a sleep', '2024-12-11T20:00:00', '2024-12-12T12:00:00', [rest], 9],
])('the hours in the dark on a ride %s', (_, start_dt, arrival_dt, rests, hours) => {
  const finish = { label: null, distance_km: 300, arrival_dt, depart_dt: arrival_dt, rests };
  const controls = [{ ...finish, stop_s: 0, sleep_s: 0, passed: [] }];
  // With 0 digits, a difference of less than half an hour passes: 20:00 to 8:05 is 12.08 hours,
  // and 9.08 without the three-hour sleep.
  expect(darkSecondsOf({ points, start_dt, controls, tz: 1 }) / 3600).toBeCloseTo(hours, 0);
});
