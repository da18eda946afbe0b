/*
 * Checks the speed that the pace curve gives for a climb density, its inverse, and the baseline
 * plan that is built from a request body. `curveSpeedKmh` takes the higher of an exponential loss
 * and a walking pace, so the cases fall on both sides of that choice. `estimateLeg` adds the
 * rounding and the fallback for riders without a speed.
 */
import { expect, test } from 'vitest';
import { planFromBody } from './baselinePlan.ts';
import { curveSpeedKmh, estimateLeg, flatSpeedKmh, type SpeedProfile } from './pace.ts';

const profile = (base_speed_kmh: number): SpeedProfile => ({
  base_speed_kmh,
  confidence: 'medium',
  model_source: 'personal',
  n_recent_rides: 4,
});

test('climbing slows a rider down along the curve', () => {
  // The loss is (1000 / 300) ** 1.2, about 4.24 km/h, and 25 * exp(-4.24 / 25) is about 21.1. The
  // time comes from the unrounded speed: 21.1 itself would give 17,061.6 s.
  expect(estimateLeg([100, 1000, 0], profile(25))).toEqual({
    moving_time_s: 17_062.2,
    avg_speed_kmh: 21.1,
    confidence: 'medium',
    model_source: 'personal',
  });
  // Riding 115 km up and down the Ventoux takes less than eleven hours.
  expect(115 / curveSpeedKmh(25, 3750)).toBeCloseTo(10.5, 1);
  // The climb alone takes less than four. A slightly faster rider is never slower.
  expect(21.5 / curveSpeedKmh(25, 7440)).toBeLessThan(4);
  // Both riders are on the walking branch here, at about 7.8 and 7.1 km/h.
  expect(curveSpeedKmh(9, 1000)).toBeGreaterThan(curveSpeedKmh(8, 1000));
  // A walker.
  expect(curveSpeedKmh(5, 750)).toBeCloseTo(4.7, 1);
  expect(curveSpeedKmh(3, 0)).toBe(3);
  // A base speed of 0 counts as none, so the placeholder of 15 km/h replaces the profile.
  expect(estimateLeg([15, 0, 0], profile(0))).toMatchObject({
    moving_time_s: 3600,
    model_source: 'placeholder',
  });
});

test.each([0, 500, 2000, 4000, 8000])(
  'the speed on the flat follows from the average with %i m of ascent in 100 km',
  (density) => {
    // With a base of 10 and 8000 m, walking decides: 1 / (1/10 + 8000/100/600) is about 4.3 km/h.
    // The inverse then has to pick its walking branch too.
    for (const baseKmh of [10, 16, 25, 35])
      expect(flatSpeedKmh(curveSpeedKmh(baseKmh, density), density)).toBeCloseTo(baseKmh, 6);
  },
);

test('the baseline plan is one leg, and says what speed the first closing time needs', () => {
  // Degrees of latitude in one kilometre, on a sphere with a radius of 6371 km.
  const km = 180 / (Math.PI * 6371);
  const points = [0, 100].map((at) => ({ lat: 45 + at * km, lon: 5, ele: null }));
  // The later time comes first on purpose of the check: 100 km by 12:00 is 6 hours at 16.7 km/h,
  // while 20:00 would need only 7.1.
  const cutoffs = ['20:00', '12:00'].map((time) => ({ cutoff_dt: `2024-06-01T${time}:00` }));
  const event = { name: 'Race', event_type: 'BRM', start_dt: '2024-06-01T06:00:00', points, cutoffs };
  const athlete = { weight_kg: 70, speed_profile: profile(25) };
  expect(planFromBody({ event, athlete })).toMatchObject({
    ok: true,
    plan: {
      event: { cutoffs: [{ cutoff_dt: '2024-06-01T20:00:00' }, {}] },
      bike: { load_weight_kg: 5 },
      finish_eta_dt: '2024-06-01T10:00:00',
      required_avg_speed_kmh: 16.7,
      summary: { distance_km: 100, finish_time: '10:00' },
    },
  });
  expect(planFromBody({ event, athlete: null })).toEqual({
    ok: false,
    error: "AthleteInputs.__init__() missing 1 required positional argument: 'weight_kg'",
  });
});
