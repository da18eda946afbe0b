import { expect, test } from 'vitest';
import { timelineFromBody } from '../engine/timeline.ts';
import { straightRoute } from '../test/straightRoute.ts';
import { mealStops } from './mealStops.ts';

// At 15 km/h.
test.each<[string, number, string, number[], string[]]>([
  ['at the first controls from 13:00 and from 20:00 on', 300, '06:00', [90, 118, 243], ['118', '243']],
  ['only a lunch when one control is the first for both', 300, '06:00', [90, 243], ['243']],
  ['on the way to the finish', 200, '08:00', [], ['75', '180']],
  ['where the rider still is at that time', 120, '08:00', [74], ['74']],
  ['none for a ride that is over by then', 60, '08:00', [], []],
])('%s', (_, length, start, kms, meals) => {
  const cutoffs = kms.map((distance_km) => ({ distance_km }));
  const points = straightRoute(length);
  const event = { name: '', event_type: '', start_dt: `2024-06-01T${start}`, points, cutoffs };
  const answer = timelineFromBody({ event, stop_events: [{ km: 74, duration_s: 1800 }] });
  if (!answer.ok) throw new Error(answer.error);
  expect(mealStops(answer.timeline).map(({ km }) => km)).toEqual(meals);
});
