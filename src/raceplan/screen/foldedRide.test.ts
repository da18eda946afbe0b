import { expect, test } from 'vitest';
import type { SleepWindow } from '../engine/nightSleep.ts';
import type { RideTimeline } from '../engine/timeline.ts';
import { foldedRide } from './foldedRide.ts';

const control = (index: number, distance_km: number, departs: string, margin_s: number | null = null) => ({
  index,
  distance_km,
  depart_dt: `2024-06-${departs}:00`,
  margin_s,
});
const window = { km: 320, start_dt: '2024-06-02T01:00:00', duration_s: 7200 } as SleepWindow;

test.each([
  ['at the control nearest to the night', [control(0, 280, '01T23:00'), control(1, 360, '02T04:00')], 280],
  [
    'but not if the next one is missed',
    [control(0, 280, '01T23:00'), control(1, 360, '02T04:00', 3600)],
    360,
  ],
  ['on the way without any near', [control(0, 60, '01T09:00'), control(1, 600, '02T14:00')], 320],
])('riders sleep %s', (_, controls, km) => {
  const timeline = {
    controls: [...controls, control(2, 700, '02T20:00')],
    distance_km: 700,
    elapsed_time_s: 140_000,
  };
  const sleepPlan = { windows: [window] };
  const ride = foldedRide({}, { timeline: timeline as RideTimeline, sleepS: 7200, sleepPlan, wind: null });
  expect(ride.sleep_windows).toMatchObject([{ km, duration_s: 7200 }]);
});
