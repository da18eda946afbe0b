/*
 * Checks the clocks that a ride gets from its starting place, and how ride times turn into text
 * and back. `clocksAt` finds the zone, its offset and a change of clocks in the weeks after the
 * start, and `rideClock` uses these to convert. Ride times count on evenly from the local start,
 * so only the displayed text jumps when clocks change.
 */
import { expect, test } from 'vitest';
import { clocksAt } from './placeClock.ts';
import { rideClock } from './rideClock.ts';
import { addSeconds, hhmm, parseIso } from './wallClock.ts';

const at = (lat: number, lon: number, start: string) => clocksAt({ lat, lon, ele: null }, parseIso(start));

// The starts are far enough from any change of clocks for `clock_change` to be null. St John's
// shows that the sign also applies to the minutes: -(3 + 30/60) is -3.5.
test.each([
  ['Australia/Hobart', 11, -42.9, 147.3, '2026-12-19T06:00:00'],
  ['Asia/Kolkata', 5.5, 28.6, 77.2, '2026-12-19T06:00:00'],
  ['America/St_Johns', -3.5, 47.56, -52.7, '2026-12-19T06:00:00'],
  ['Europe/Paris', 2, 48.1, -1.7, '2026-08-16T18:00:00'],
  ['Europe/London', 0, 51.5, -0.1, '2026-12-19T06:00:00'],
])('in %s clocks are %d h ahead', (zone, tz, lat, lon, start) =>
  expect(at(lat, lon, start)).toEqual({ zone, tz, clock_change: null }),
);

const [FRANCE, NEWFOUNDLAND, HOBART] = [
  [48.1, -1.7] as const,
  [47.56, -52.7] as const,
  [-42.9, 147.3] as const,
];

// Each row has a local start, the hours since then, and the text expected at that point. Six hours
// after 20:00 in France would be 02:00, which clocks skip, so they show 03:00. A start at 02:30 in
// that gap is read with the old offset and shown as 03:30.
test.each<[string, readonly [number, number], string, number, string]>([
  ['France', FRANCE, '2026-03-28T20:00:00', 5.99, '2026-03-29T01:59:24+01:00'],
  ['France', FRANCE, '2026-03-28T20:00:00', 6, '2026-03-29T03:00:00+02:00'],
  ['France, from a skipped hour', FRANCE, '2026-03-29T02:30:00', 0, '2026-03-29T03:30:00+02:00'],
  ['France', FRANCE, '2026-10-24T20:00:00', 6.5, '2026-10-25T02:30:00+02:00'],
  ['France', FRANCE, '2026-10-24T20:00:00', 7.5, '2026-10-25T02:30:00+01:00'],
  ['Newfoundland', NEWFOUNDLAND, '2026-10-31T20:00:00', 5, '2026-11-01T01:00:00-02:30'],
  ['Newfoundland', NEWFOUNDLAND, '2026-10-31T20:00:00', 6, '2026-11-01T01:00:00-03:30'],
  ['Hobart', HOBART, '2026-10-03T20:00:00', 8, '2026-10-04T05:00:00+11:00'],
])(
  'in %s clocks change on the way, and the text of each time is unambiguous',
  (_, place, start, hours, text) => {
    const clock = rideClock(at(...place, start));
    const time = addSeconds(parseIso(start), hours * 3600);
    expect(clock.text(time)).toBe(text);
    expect(clock.time(text)).toBe(time);
    expect(clock.utcMs(time)).toBe(Date.parse(text));
    // Without its offset, the text stands for the first time at which clocks show it.
    const first = clock.time(text.slice(0, 19));
    // In a repeated hour the bare text fits two times. For the row at 7.5 hours it gives the one
    // at 6.5 hours, 3600 s too early. Elsewhere `first` is the time itself.
    expect([first, addSeconds(first, 3600)]).toContain(time);
  },
);

test('clocks show each time in a repeated hour twice, and all others once a day', () => {
  const clock = rideClock(at(...FRANCE, '2026-10-24T20:00:00'));
  const next = (from: string, hour: number) => clock.text(clock.nextAt(hour, clock.time(from)));
  expect(next('2026-10-25T01:00:00+02:00', 2.5)).toBe('2026-10-25T02:30:00+02:00');
  // `nextAt` has to move on from a time that already shows the wanted hour, here to the same
  // reading an hour later.
  expect(next('2026-10-25T02:30:00+02:00', 2.5)).toBe('2026-10-25T02:30:00+01:00');
  expect(hhmm(clock.shown(clock.nextAt(12.5, clock.time('2026-10-25T02:30:00+01:00'))))).toBe('12:30');
});
