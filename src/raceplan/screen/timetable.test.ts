/*
 * Checks that the pauses at a control are given in the new local time when the clocks change
 * during the stop there. Each case builds a timeline on a straight route and turns its first
 * control into text.
 */
import { expect, test } from 'vitest';
import { timelineFromBody } from '../engine/timeline.ts';
import { ndt } from '../engine/wallClock.ts';
import { straightRoute } from '../test/straightRoute.ts';
import { pausesAt } from './timetable.ts';

// Spring: 15:30 plus 10 h of riding is 01:30, and the hour's stop ends at 02:30, by then 03:30.
// Autumn: 16:30 leads to 02:30, and an hour later it is 02:30 again.
test.each([
  ['begins', '2026-03-28', { at: ndt(2026, 3, 29, 2), forwardS: 3600 }, '03:30–05:30'],
  ['ends', '2026-10-24', { at: ndt(2026, 10, 25, 3), forwardS: -3600 }, '02:30–04:30'],
])(
  'if summer time %s during a stop, the sleep after it is in the new local time',
  (_, day, change, sleep) => {
    // At 15 km/h, the rider is there half an hour before the clocks change.
    const start_dt = `${day}T${change.forwardS > 0 ? '15:30' : '16:30'}:00`;
    const points = straightRoute(300, { stepKm: 1 });
    const event = {
      name: '',
      event_type: '',
      start_dt,
      points,
      cutoffs: [{ label: 'C1', distance_km: 150 }],
    };
    const answer = timelineFromBody({
      event,
      clock_change: change,
      whole_minutes: true,
      stops_s: [3600],
      sleep_windows: [{ km: 150, duration_s: 7200 }],
    });
    if (!answer.ok) throw new Error(answer.error);
    expect(pausesAt(answer.timeline.controls[0]!)).toEqual(['stop 1h', `🌙 sleep 2h (${sleep})`]);
  },
);
