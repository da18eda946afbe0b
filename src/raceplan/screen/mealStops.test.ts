import { expect, test } from 'vitest';
import { timelineFromBody } from '../engine/timeline.ts';
import { straightRoute } from '../test/straightRoute.ts';
import { mealStops } from './mealStops.ts';

// The rider goes at 15 km/h.
test.each<[string, number, string, number[], string[], number[]?]>([
  ['at the controls closest to mealtimes', 300, '06:00', [90, 118, 210], ['Lunch 90', 'Dinner 210']],
  ['at a control that the rider hasn’t left yet', 150, '06:00', [75], ['Lunch 75'], [3600]],
  ['on the way if there are no controls', 200, '08:00', [], ['Lunch 68', 'Dinner 173']],
  ['on each day of a ride that starts in the evening', 500, '20:00', [31], ['Lunch 248', 'Dinner 352']],
  ['none on a ride that is over before lunch', 60, '08:00', [], []],
])('%s', (_, length, start, kms, meals, stops_s) => {
  const cutoffs = kms.map((distance_km) => ({ distance_km }));
  const points = straightRoute(length);
  const event = { name: '', event_type: '', start_dt: `2024-06-01T${start}`, points, cutoffs };
  const answer = timelineFromBody({ event, stops_s });
  if (!answer.ok) throw new Error(answer.error);
  expect(mealStops(answer.timeline).map(({ label, km }) => `${label} ${km}`)).toEqual(meals);
});
