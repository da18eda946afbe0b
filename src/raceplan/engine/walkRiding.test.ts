import { expect, test } from 'vitest';
import { Alertness } from './alertness.ts';
import { noRideWindow } from './noRideHours.ts';
import { rideClock } from './rideClock.ts';
import { walkRiding } from './walkRiding.ts';
import { hhmm, iso, ndt } from './wallClock.ts';

const HOUR = 3600;
const evening = (hour: number, minute = 0) => ndt(2024, 6, 1, hour, minute);

test.each([
  [evening(3, 30), 3.5, '2024-06-02T03:30:00'],
  [evening(3, 29), 3.5, '2024-06-01T03:30:00'],
  [evening(12), 23.999, '2024-06-02T00:00:00'],
])('after %d, the clock next shows %d at %s', (time, hour, next) =>
  expect(iso(rideClock().nextAt(hour, time))).toBe(next),
);

const window = noRideWindow({ start_h: 23, end_h: 5 });
const summary = ({ arrival, rests, riddenS }: ReturnType<typeof walkRiding>) =>
  [hhmm(arrival), riddenS / HOUR, ...rests.map(({ start, end }) => `${hhmm(start)}-${hhmm(end)}`)].join(' ');

test('a leg is ridden around the hours of rest', () => {
  const walk = walkRiding(evening(21), 4 * HOUR, { window });
  expect(summary(walk)).toBe('07:00 4 23:00-05:00');
  expect(walk.rests[0]?.afterS).toBe(2 * HOUR);
  // Arriving in those hours adds no rest, unless the rider wants to ride on.
  expect(summary(walkRiding(evening(21), 2 * HOUR, { window }))).toBe('23:00 2');
});

test('a rider who starts in those hours rides until the clock is next checked', () => {
  const short = noRideWindow({ start_h: 23, end_h: 3.5 });
  expect(summary(walkRiding(evening(23, 30), 6 * HOUR, { window: short, isFirstLeg: true }))).toBe('05:30 6');
  expect(summary(walkRiding(evening(23, 30), 6 * HOUR, { window: short }))).toBe('09:30 6 23:30-03:30');
  const model = new Alertness(22, 6, 0);
  const walk = walkRiding(evening(23, 30), HOUR, { window: short, isFirstLeg: true, model });
  expect(walk.rests.map(({ start }) => hhmm(start))).toEqual(['23:40']);
});

test('stops take place when they are due, even right before a rest and after the last metre', () => {
  const stop = (afterS: number) => ({ afterS, lengthS: HOUR / 2 });
  expect(summary(walkRiding(evening(21), 2 * HOUR, { stops: [stop(HOUR), stop(3 * HOUR)] }))).toBe('00:00 2');
  expect(summary(walkRiding(evening(21, 30), 2 * HOUR, { window, stops: [stop(HOUR)] }))).toBe(
    '06:00 2 23:00-05:00',
  );
  expect(summary(walkRiding(evening(21), 0))).toBe('21:00 0');
});

// The times follow the clock at the start.
test.each([
  ['forward', 2, 1, 3.5, '06:30 6 23:00-02:30'],
  ['back', 3, -1, 3.5, '08:30 6 23:00-04:30'],
  // A rider who got up at half past two doesn't sleep again when clocks show two for the second time.
  ['back', 3, -1, 2.5, '06:30 6 23:00-02:30'],
])('when clocks go %s in the night, the hours of rest follow them', (_, hour, forwardH, end_h, expected) => {
  const clock = rideClock({ clock_change: { at: ndt(2024, 6, 2, hour), forwardS: forwardH * HOUR } });
  const window = noRideWindow({ start_h: 23, end_h }, clock);
  expect(summary(walkRiding(evening(21), 6 * HOUR, { window }))).toBe(expected);
});
