/*
 * Checks the sky calculations against almanac times, then the darkness test at high latitudes, the
 * search for crossings, the limits of names and clock texts, and the sharing of days in the cache.
 * The table tests write their times as "HH:MM" separated by spaces and turn them into minutes for
 * comparison.
 */
import { expect, test } from 'vitest';
import { clockText } from './dayMinutes.ts';
import { AstroCache, crossings, isDark, phaseName, skyDay } from './skyDay.ts';
import { ndt } from './wallClock.ts';

const minutes = (clock: string) => Number(clock.slice(0, 2)) * 60 + Number(clock.slice(3));

type Day = [year: number, month: number, day: number];
type Spot = [lat: number, lon: number, tz: number];
const REYKJAVIK: Spot = [64.1466, -21.9426, 0];
const TROMSO: Spot = [69.6492, 18.9553, 1];

/** Almanac times to the minute: for the sun, civil twilight and the moon. */
test.each<[string, Day, Spot, string, number]>([
  ['London', [2024, 6, 20], [51.5074, -0.1278, 1], '04:43 21:21 03:55 22:09 20:34 02:49', 0.97],
  ['New York', [2024, 6, 20], [40.7128, -74.006, -4], '05:25 20:31 04:51 21:04 19:45 03:44', 0.977],
  ['Sydney', [2024, 6, 21], [-33.8688, 151.2093, 10], '07:00 16:54 06:32 17:22 15:50 06:09', 0.988],
  ['Paris', [2024, 12, 21], [48.8566, 2.3522, 1], '08:41 16:56 08:04 17:34 23:49 12:27', 0.64],
  ['Quito', [2024, 3, 20], [-0.1807, -78.4678, -5], '06:18 18:24 05:57 18:45 15:25 03:00', 0.822],
  ['Reykjavik', [2024, 6, 20], REYKJAVIK, '02:55 00:03', 0.971],
])('sun and moon rise and set over %s on time', (_, date, place, times, illumination) => {
  const { events } = skyDay(...date, ...place);
  const { sunrise, sunset, civil_dawn, civil_dusk } = events.sun_min;
  // The order must match the times in the table. A row with fewer times checks only the first
  // events, so Reykjavik covers just sunrise and sunset.
  const ours = [sunrise, sunset, civil_dawn, civil_dusk, events.moon_min.moonrise, events.moon_min.moonset];
  times.split(' ').forEach((time, i) => {
    // The method is less exact for the moon, because it assumes a greater distance.
    expect(Math.abs(ours[i]! - minutes(time))).toBeLessThan(i < 4 ? 1.5 : 5);
  });
  expect(Math.abs(events.moon_illumination - illumination)).toBeLessThan(0.01);
});

test.each<[string, Day, Spot, string, string]>([
  ['a summer night in Iceland', [2024, 6, 20], REYKJAVIK, '00:30 01:30 02:50', '00:01 03:00 12:00 23:50'],
  ['the polar day', [2024, 6, 20], TROMSO, '', '00:00 12:00'],
  ['the polar night', [2024, 12, 21], TROMSO, '00:00 11:40 20:00', ''],
  ['an ordinary day', [2024, 9, 22], [45, 5, 2], '07:10 19:50', '07:40 19:30'],
])('%s', (_, date, place, dark, light) => {
  const day = skyDay(...date, ...place);
  // Either list may be empty. Without the trim, the split would yield an empty text that counts as
  // minute 0.
  const times = `${dark} ${light}`.trim().split(' ');
  expect(times.filter((time) => isDark(day, minutes(time)))).toEqual(dark.split(' ').filter(Boolean));
});

// Altitudes are 4 minutes apart. From -1 to 3, zero is reached after a quarter of a step, at
// minute 1; from 1 to -1 it is halfway through the third step, at minute 10. Touching zero and
// rising again is no fall.
test('crossings are interpolated between two altitudes, or fall exactly on one', () => {
  expect(crossings([-1, 3, 1, -1], 0)).toEqual({ up: 1, down: 10 });
  expect(crossings([0, 2, 0, 5], 0)).toEqual({ up: 0, down: null });
  expect(crossings([1, 2], 0)).toEqual({ up: null, down: null });
});

// Upper bounds are exclusive, so 22.5 already has the next name, and 337.5 goes round to the
// first.
test('names and clock times at their limits', () => {
  expect([22.4, 22.5, 337.4, 337.5, -1].map(phaseName)).toEqual([
    'new moon',
    'waxing crescent',
    'waning crescent',
    'new moon',
    'new moon',
  ]);
  expect([719.5, -1, 1440].map(clockText)).toEqual(['12:00', '23:59', '00:00']);
});

// Latitudes 45.1 and 45.2 both round to 90 half degrees, and the hour plays no part in the key.
// `toBe` demands the very same object, not just equal values.
test('places near each other share a day', () => {
  const cache = new AstroCache(2);
  const day = cache.get(ndt(2024, 6, 1, 23), 45.1, 5.1);
  expect(cache.get(ndt(2024, 6, 1), 45.2, 5)).toBe(day);
  expect(cache.get(ndt(2024, 6, 2), 45.1, 5.1)).not.toBe(day);
});
