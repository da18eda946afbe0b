import { expect, test } from 'vitest';
import type { GpxMetadata } from '../formats/activityGpx.ts';
import type { ActivityRow } from './activityStore.ts';
import { ALL_METRICS, buildMetrics, type ListMetrics, metricsAvailableFor, metricValue } from './metrics.ts';

test.each<[string, keyof ListMetrics, number, string]>([
  ['distance', 'distanceM', 12345, '12.3\u00a0km'],
  ['distance', 'distanceM', 99999, '100.0\u00a0km'],
  ['distance', 'distanceM', 100000, '100\u00a0km'],
  ['distance', 'distanceM', 0, ''],
  ['duration', 'durationS', 0, '--'],
  ['duration', 'durationS', 59, '0\u00a0min'],
  ['duration', 'durationS', 5400, '1h\u00a030m'],
  ['recovery', 'recoveryS', 0, ''],
  ['pace', 'paceSecPerKm', 305, '5:05 /km'],
  ['pace', 'paceSecPerKm', 299.6, '5:00 /km'],
  ['avgSpeed', 'avgSpeedMh', 25500, '25.5 km/h'],
  ['peakTe', 'peakTe', 35, '3.5'],
  ['avgHr', 'avgHr', 142.5, '142.5 bpm'],
  ['poolLengths', 'poolLengths', 40, '40'],
  ['unknown', 'distanceM', 5, ''],
])('%s of %s %d reads "%s"', (key, field, value, text) => {
  expect(metricValue({ [field]: value } as unknown as ListMetrics, key)).toBe(text);
});

test('only foot sports have a pace, and it matches the duration shown', () => {
  const row = { distance_m: 10000, duration_s: 3000, energy_kcal: 7 } as ActivityRow;
  const of = (activity_type: string, cached: Partial<GpxMetadata> | null) =>
    buildMetrics({ ...row, activity_type }, cached as GpxMetadata | null);
  expect(of('Running', null)).toMatchObject({ paceSecPerKm: 300, avgSpeedMh: 12000, energyKcal: 7 });
  expect(of('Running', { movingS: 2900, energyKcal: 500 })).toMatchObject({
    paceSecPerKm: 300,
    energyKcal: 500,
  });
  expect(of('Cycling', { movingS: 2900 }).paceSecPerKm).toBe(0);
});

test('a column offers only what no other column shows', () => {
  const keys = metricsAvailableFor(['distance', 'duration'], 0).map(({ key }) => key);
  expect(keys).toHaveLength(ALL_METRICS.length - 1);
  expect(keys.slice(0, 2)).toEqual(['distance', 'pace']);
});
