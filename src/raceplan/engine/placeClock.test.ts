import { expect, test } from 'vitest';
import { onTheWall, timesShown } from './clockChange.ts';
import { clockAt } from './placeClock.ts';
import { iso, parseIso } from './wallClock.ts';

const at = (lat: number, lon: number, start: string) => clockAt({ lat, lon, ele: null }, parseIso(start));

test.each([
  ['Australia/Hobart', 11, -42.9, 147.3, '2026-12-19T06:00:00'],
  ['Asia/Kolkata', 5.5, 28.6, 77.2, '2026-12-19T06:00:00'],
  ['America/St_Johns', -3.5, 47.56, -52.7, '2026-12-19T06:00:00'],
  ['Europe/Paris', 2, 48.1, -1.7, '2026-08-16T18:00:00'],
  ['Europe/London', 0, 51.5, -0.1, '2026-12-19T06:00:00'],
])('in %s clocks are %d h ahead', (zone, tz, lat, lon, start) =>
  expect(at(lat, lon, start)).toEqual({ zone, tz, change: null }),
);

test.each([
  ['begins', '2026-03-28T20:00:00', '2026-03-29T02:00:00', '03:00', '04:30'],
  ['ends', '2026-10-24T20:00:00', '2026-10-25T03:00:00', '02:00', '04:30'],
])('summer time %s on the way', (_, start, changes, shown, closes) => {
  const { change } = at(48.1, -1.7, start);
  const first = parseIso(changes);
  expect(iso(change!.at)).toBe(changes);
  expect(iso(onTheWall(first, change)).slice(11, 16)).toBe(shown);
  expect(iso(onTheWall(first - 1, change)).slice(11, 13)).toBe(iso(first - 1).slice(11, 13));
  const wall = parseIso(`${changes.slice(0, 10)}T${closes}:00`);
  expect(timesShown(wall, change).map((time) => onTheWall(time, change))).toEqual([wall]);
});
