/*
 * Checks the alertness model against fixed numbers over a long day, then its starting state and
 * its limits.
 */
import { expect, test } from 'vitest';
import { Alertness, band } from './alertness.ts';
import { ndt } from './wallClock.ts';

const at = (hour: number) => ndt(2024, 6, 1, hour);

test('alertness and speed of a rider who got up at six and stays awake', () => {
  const rider = new Alertness(22, 6);
  const seen = [];
  let hour = 6;
  for (const next of [6, 22, 28, 30]) {
    rider.awake((next - hour) * 3600);
    hour = next;
    rider.record(at(hour));
    seen.push([
      hour,
      Number(rider.alertness(at(hour)).toFixed(1)),
      Number(rider.speedFactor(at(hour)).toFixed(3)),
    ]);
  }
  // At 6 the pressure is 0.15 and the body clock cos(150°) = -0.866, so sleepiness is 0.105 + 0.26
  // = 0.365 and alertness 63.5.
  expect(seen).toEqual([
    [6, 63.5, 1],
    [22, 54.7, 1],
    [28, 17.8, 0.857],
    [30, 19.9, 0.866],
  ]);
  // At 30 the body clock is rising again, so the low of 28 stands.
  expect(rider.minAt).toBe(at(28));
  rider.sleep(8 * 3600);
  expect(rider.speedFactor(at(38))).toBe(1);
});

test.each([
  ['riders are rested at the start', null, 0],
  ['riders may also say how long they have been awake', 3, 3],
])('%s', (_, givenH, awakeH) => {
  // A bedtime of -2 is 22.
  const rider = new Alertness(-2, 6, givenH);
  const fresh = new Alertness();
  fresh.awake(awakeH * 3600);
  expect(rider.z(at(12))).toBeCloseTo(fresh.z(at(12)), 12);
});

test('alertness is at most 100, and its bands end at 45 and 35', () => {
  // Unclamped it would be 119.5: 100 × (1 - (0.105 - 0.3)).
  expect(new Alertness().alertness(at(16))).toBe(100);
  expect([45, 44.9, 35, 34.9].map(band)).toEqual(['fine', 'tired', 'tired', 'dangerous']);
});
