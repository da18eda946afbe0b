/*
 * Checks how splitDays divides a route by distance and by effort, and what it does with too few
 * legs.
 */
import { expect, test } from 'vitest';
import { straightRoute } from '../test/straightRoute.ts';
import { splitDays } from './daySplit.ts';

test('days of even effort take equally long, and days of even distance take longer if they climb more', () => {
  // 2,000 m up in the first half.
  const route = straightRoute(200, { elevation: (km) => Math.min(km, 100) * 20 });
  const split = (count: number, mode: 'distance' | 'effort') =>
    splitDays(route, count, mode, 25).map(({ distKm, ascentM, hours }) => [
      Math.round(distKm),
      ascentM,
      Math.round(hours),
    ]);
  // At 25 km/h on average, 200 km take 8 hours: 5 with the climb and 3 without, or 4 and 4 by
  // effort.
  expect(split(2, 'distance')).toEqual([
    [100, 1999, 5],
    [100, 0, 3],
  ]);
  expect(split(2, 'effort')).toEqual([
    [88, 1759, 4],
    [112, 240, 4],
  ]);
  expect(split(1, 'distance')).toEqual([]);
});

test('if there are more days than legs, some days have no distance', () => {
  // One step of 10 km gives two points, so the first day takes the only leg.
  const days = splitDays(straightRoute(10, { stepKm: 10 }), 3, 'distance', 20);
  expect(days.map(({ startIdx, endIdx }) => [startIdx, endIdx])).toEqual([
    [0, 1],
    [1, 1],
    [1, 1],
  ]);
});
