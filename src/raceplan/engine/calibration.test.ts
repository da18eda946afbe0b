/*
 * Checks with worked figures how past rides, a recorded ride, a self-rating or a weight become a
 * speed on the flat, and how stops are shared out and learned. The `ride` helper supplies a ride
 * that calibrates, so that a case changes just what it is about. Many figures lie right at a
 * limit, so moving a constant in `calibration.ts` by a little fails a test here.
 */
import { describe, expect, test } from 'vitest';
import {
  buildSpeedProfile,
  type CalibrationRide,
  calibrateFromHistory,
  isCalibrationRide,
  physicsPriorBase,
  stopRatioFromRides,
  windowRides,
} from './calibration.ts';
import { calibrateFitSummary, secondsInMotion } from './recordedRide.ts';
import { distributeStops, suggestSleepS } from './restStops.ts';
import { record, suggest } from './stopLearner.ts';

const ride = (changes: CalibrationRide = {}): CalibrationRide => ({
  distance_km: 100,
  moving_time_s: 4 * 3600,
  ...changes,
});

// 7800 s for 100 km is 46.2 km/h, above the highest plausible speed of 45. The last two rows lie
// on both sides of the limit for stops: 11,000 of 20,000 s in motion leaves exactly 45 % stopped,
// which still counts.
test.each([
  [{}, true],
  [{ distance_km: 59.9 }, false],
  [{ moving_time_s: 7800 }, false],
  [{ ascent_m: 4001 }, false],
  [{ sport: 'Gravel ' }, false],
  [{ is_group: true }, false],
  [{ moving_time_s: 11_000, elapsed_time_s: 20_000 }, true],
  [{ moving_time_s: 10_999, elapsed_time_s: 20_000 }, false],
])('a road ride with %j calibrates: %s', (changes, counts) =>
  expect(isCalibrationRide(ride(changes))).toBe(counts),
);

// Counting back from 1 June 2024, 120 days hold one ride, 240 hold two and 480 hold four. With the
// unreadable date "once" there are never three dated rides, so the whole list comes back, undated
// ride included. Three rides on the latest day are enough for the first period.
test('the period grows until it contains three rides', () => {
  const dates = ['2024-06-01', '2023-11-14', '2023-08-06', '2023-04-28'];
  const rides = dates.map((date) => ride({ date }));
  expect(windowRides(rides)).toHaveLength(4);
  expect(windowRides(rides.slice(0, 2).concat(ride({ date: 'once' })))).toHaveLength(3);
  expect(windowRides([...rides, ...rides.slice(0, 1), ...rides.slice(0, 1)])).toHaveLength(3);
});

describe('base speed', () => {
  // The ride of 20 hours averages 5 km/h and is dropped as implausible, so the median is that of
  // the ride of 4.5 hours.
  test('is the median of past rides', () => {
    const hours = [4, 4.5, 5, 20];
    const rides = hours.map((h) =>
      ride({ moving_time_s: h * 3600, ascent_m: 300, elapsed_time_s: h * 3960 }),
    );
    expect(calibrateFromHistory(rides)).toEqual({
      base_speed_kmh: 23.2,
      confidence: 'medium',
      model_source: 'personal',
      n_recent_rides: 3,
    });
    // 3960 s elapsed for 3600 s of riding is a tenth on top.
    expect(stopRatioFromRides(rides)).toMatchObject({ ratio: 0.1, source: 'personal', n_recent_rides: 3 });
    expect(stopRatioFromRides([])).toMatchObject({ ratio: 0.18, source: 'default' });
  });
  test('follows from the weight alone', () => {
    const bases = [[75], [75, 10, 5], [60]].map(
      ([kg = 0, ...rest]) => physicsPriorBase(kg, ...rest).base_speed_kmh,
    );
    expect(bases).toEqual([24.8, 24.7, 23.1]);
  });
  // The race is no calibration ride, so the self-rating decides, whatever its spaces and capitals.
  // "fast" is no known rating, which leaves the weight.
  test('comes from the best source available', () => {
    const sources = { rides: [ride({ is_race: true })], self_rating: ' Strong', weight_kg: 75 };
    expect(buildSpeedProfile(sources)).toMatchObject({ base_speed_kmh: 28, model_source: 'generic' });
    expect(buildSpeedProfile({ ...sources, self_rating: 'fast' })?.model_source).toBe('physics');
    expect(buildSpeedProfile({})).toBeNull();
  });
  test('follows from a recorded ride', () => {
    expect(
      calibrateFitSummary({ dist_m: 200_040, elapsed_s: 36_000.9, timer_s: 0.4, ascent_m: 3000 }),
    ).toEqual({
      ok: true,
      profile: { base_speed_kmh: 26.1, confidence: 'low', model_source: 'personal', n_recent_rides: 1 },
      ride: { distance_km: 200, ascent_m: 3000, moving_time_s: 36_000 },
    });
    // The run averages 8.4 km/h over 70 km, so neither its speed nor its length would rule it out.
    expect(calibrateFitSummary({ timer_s: 10 })).toMatchObject({
      error: expect.stringContaining('distance'),
    });
  });
  test.each([
    ['up a col', { dist_m: 14_000, timer_s: 4200, ascent_m: 1100 }, '60 km or more'],
    ['of a run', { dist_m: 70_000, timer_s: 30_000, is_bike: false }, 'bike ride'],
    ['in a car', { dist_m: 200_000, timer_s: 7200 }, '100 km/h'],
    ['up and down all day', { dist_m: 100_000, timer_s: 36_000, ascent_m: 4100 }, 'too steep'],
  ])('never comes from a recording %s', (_, summary, error) =>
    expect(calibrateFitSummary(summary)).toEqual({ ok: false, error: expect.stringContaining(error) }),
  );
  test('leaves out stops during which the device kept counting', () => {
    const seconds = Array.from({ length: 2401 }, (_, i) => i);
    // Ten minutes of riding at 9 m/s, twenty at a café with positions that drift a little, and ten more.
    const km = seconds.map((s) => (Math.min(s, 600) * 9 + Math.max(0, s - 1800) * 9 + s * 0.1) / 1000);
    expect(secondsInMotion(seconds, km)).toBe(1200);
    expect(secondsInMotion([0, 1, 900, 901, 930], [0, 0.01, 0.02, 0.03, 0.3])).toBe(30);
  });
});

// The legs add up to 16,200 s, and 18 % of that is 2916 s. 600 s for each of three stops leaves
// 1116 s, split 1 : 2 : 1 like the legs before them. At 10 % there are 1620 s, too few for 600 s
// each, so the shares are equal. A stop fixed at 9000 s uses up more than the total and leaves the
// others nothing.
test('longer legs get more of the stop time', () => {
  const legsS = [3600, 7200, 3600, 1800];
  expect(distributeStops(3, legsS)).toEqual([879, 1158, 879]);
  expect(distributeStops(3, legsS, 0.18, 600, new Map([[1, 0]]))).toEqual([1458, 0, 1458]);
  expect(distributeStops(3, legsS, 0.1)).toEqual([540, 540, 540]);
  expect(distributeStops(3, legsS, 0.1, 600, new Map([[0, 9000]]))).toEqual([9000, 0, 0]);
  expect([19.99, 20, 30, 40].map((hours) => suggestSleepS(hours * 3600))).toEqual([0, 3600, 10_800, 18_000]);
});

describe('stop hours', () => {
  const table = (...points: [km: number, hours: number][]) => ({
    points: points.map(([km, hours]) => ({ km, hours })),
  });
  test.each([
    ['nothing learned', table(), [90, 250, 1500], [0.5, 1.38, 24]],
    ['one ride', table([600, 10]), [400], [4.29]],
    ['two rides', table([200, 2], [400, 5]), [203, 300, 600], [2, 3.06, 12.25]],
    ['a short stop and a long one', table([200, 0.5], [230, 2]), [600], [7.87]],
    ['no stop on a short ride', table([100, 0]), [100, 600], [0, 3.5]],
  ])('with %s', (_, learned, kms, hours) =>
    expect(kms.map((km) => suggest(km, learned).hours)).toEqual(hours),
  );
  // The entries 24.5 km and 0.5 km away give way to the new one; the one 25.5 km away stays.
  test('a new choice replaces those for about the same length', () => {
    const before = table([162.5, 1], [187.5, 2], [212.5, 3], [237.5, 4]);
    expect(record(212.04, 2.505, before)).toEqual(table([162.5, 1], [212, 2.5], [237.5, 4]));
  });
});
