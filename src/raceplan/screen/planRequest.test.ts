import { expect, test } from 'vitest';
import { parseIso } from '../engine/wallClock.ts';
import type { RacePlanUi } from '../racePlanUi.ts';
import { emptyControl, freeName, freshAnswers } from './answers.ts';
import { notUnderstood } from './controlDoubts.ts';
import { planRequest, startIso } from './planRequest.ts';

const answers = (given: Partial<RacePlanUi>): RacePlanUi => ({
  ...freshAnswers(0),
  gpx: '<gpx/>',
  startDate: '2024-06-01',
  startTime: '06:00',
  ...given,
});

test.each([
  ['2024-06-01', '06:00', '2024-06-01T06:00:00'],
  ['1/6/2024', ' 7:30 ', '2024-06-01T07:30:00'],
  ['2024-06-31', '06:00', null],
  ['2024-06-01', '5', '2024-06-01T05:00:00'],
  ['2024-06-01', '5h00', '2024-06-01T05:00:00'],
  ['2024-06-01', '5.30', '2024-06-01T05:30:00'],
  ['2024-06-01', '5 pm', '2024-06-01T17:00:00'],
  ['2024-06-01', '530', null],
  ['2024-06-01', '25:00', null],
  ['2024-06-01', '', null],
])('a start on "%s" at "%s"', (startDate, startTime, iso) => {
  expect(startIso(answers({ startDate, startTime }))).toBe(iso);
});

test('closing times follow each other along the route, in whatever order they were typed', () => {
  const rows = [
    ['First', '100', '14:30'],
    ['Last', '400', '13:00'],
    ['', 'abc', '23:00'],
    ['', '250,5', '03:10'],
    ['Odd', '300', '9:75'],
    ['Second', '200', '22:30'],
  ];
  const controls = rows.map(([label = '', km = '', hours = '']) => ({ ...emptyControl, label, km, hours }));
  expect(planRequest(answers({ controls }))?.event?.cutoffs).toEqual([
    { label: 'First', distance_km: 100, cutoff_dt: '2024-06-01T14:30:00' },
    { label: 'Last', distance_km: 400, cutoff_dt: '2024-06-02T13:00:00' },
    { label: 'Control 4', distance_km: 250.5, cutoff_dt: '2024-06-02T03:10:00' },
    { label: 'Odd', distance_km: 300 },
    { label: 'Second', distance_km: 200, cutoff_dt: '2024-06-01T22:30:00' },
  ]);
});

test('two controls at one place share their times', () => {
  const controls = ['100', '100', '200'].map((km, i) => ({
    ...emptyControl,
    km,
    hours: i < 2 ? '12:40' : '19:20',
  }));
  const cutoffs = planRequest(answers({ controls }))?.event?.cutoffs ?? [];
  expect(cutoffs.map(({ cutoff_dt }) => cutoff_dt)).toEqual([
    '2024-06-01T12:40:00',
    '2024-06-01T12:40:00',
    '2024-06-01T19:20:00',
  ]);
});

test('what is typed for a control but can’t be used is reported', () => {
  const controls = [
    { label: 'C1', km: '47', opens: '724', hours: '9h09' },
    { ...emptyControl, km: '150', opens: '60', hours: '24:00' },
    { ...emptyControl, label: 'C3', hours: '19:27' },
    emptyControl,
    { ...emptyControl, km: '201,9' },
  ];
  expect(notUnderstood(answers({ controls }))).toEqual(['C1 (724)', 'Control 2 (60, 24:00)', 'C3 (km ?)']);
});

test('two limits may be a day or more apart, and limits at the start don’t affect the others', () => {
  const rows = [
    ['0', '06:00', '06:00'],
    ['200', '11:53', '19:20'],
    ['603', '00:48', '22:00'],
  ];
  const controls = rows.map(([km = '', opens = '', hours = '']) => ({ ...emptyControl, km, opens, hours }));
  const [, second, last] = planRequest(answers({ controls }))!.event!.cutoffs!;
  expect(second).toMatchObject({ open_dt: '2024-06-01T11:53:00', cutoff_dt: '2024-06-01T19:20:00' });
  expect(last).toMatchObject({ open_dt: '2024-06-02T00:48:00', cutoff_dt: '2024-06-02T22:00:00' });
  const [only] = planRequest(answers({ controls: controls.slice(2) }))!.event!.cutoffs!;
  expect(only).toEqual({ ...last, label: 'Control 1' });
});

// In France the clocks go back from three to two, in England from two to one.
test.each([
  ['France', '03', ['02:30', '02:12', '05:00'], 2],
  ['England', '02', ['01:30', '01:12', '04:00'], 1],
])('limits in the hour that comes twice in %s are in the same night', (_, hour, hours, tz) => {
  const controls = hours.map((text, i) => ({ ...emptyControl, km: String(300 + 10 * i), hours: text }));
  const clock_change = { at: parseIso(`2026-10-25T${hour}:00:00`), forwardS: -3600 };
  const request = planRequest(answers({ controls, startDate: '2026-10-24' }), { tz, clock_change });
  const offsets = [tz, tz - 1, tz - 1];
  expect(request!.event!.cutoffs!.map(({ cutoff_dt }) => cutoff_dt)).toEqual(
    hours.map((text, i) => `2026-10-25T${text}:00+0${offsets[i]}:00`),
  );
});

test.each<[string, string, string]>([
  ['625', '60:00', '2026-10-26T17:00:00+01:00'],
  ['1400', '116:40', '2026-10-29T01:40:00+01:00'],
  // As a time of day, it may mean the day before.
  ['625', '17:00', '2026-10-25T17:00:00+01:00'],
])('km %s closes at "%s", even if the clocks go back', (km, hours, closes) => {
  const controls = [{ ...emptyControl, km, hours, opens: hours }];
  const clock_change = { at: parseIso('2026-10-25T03:00:00'), forwardS: -3600 };
  const request = planRequest(answers({ controls, startDate: '2026-10-24' }), { tz: 2, clock_change });
  expect(request!.event!.cutoffs![0]).toMatchObject({ cutoff_dt: closes });
  expect(notUnderstood(answers({ controls }))).toEqual([]);
});

// For a start at six.
test.each<[string, string[], string[]]>([
  ['40:00', ['10:00', '20:04', '28:20', '40:00'], ['01T16:00', '02T02:04', '02T10:20', '02T22:00']],
  ['50:00', ['12:30', '25:00', '35:30', '50:00'], ['01T18:30', '02T07:00', '02T17:30', '03T08:00']],
])('before a finish after %s, there may be times of day or hours since the start', (_, hours, closings) => {
  const clocks = [...closings.slice(0, 3).map((text) => text.slice(3)), hours.at(-1)!];
  for (const typed of [hours, clocks]) {
    const km = ['150', '301', '425', '601'];
    const controls = typed.map((text, i) => ({ ...emptyControl, km: km[i]!, hours: text }));
    const cutoffs = planRequest(answers({ controls }))!.event!.cutoffs!;
    expect(cutoffs.map(({ cutoff_dt }) => String(cutoff_dt).slice(8, 16))).toEqual(closings);
  }
});

test('if two days are possible, a limit is on the one that fits a brevet', () => {
  const controls = [
    { ...emptyControl, km: '632', hours: '00:48' },
    { ...emptyControl, km: '1200', hours: '00:00' },
  ];
  const cutoffs = planRequest(answers({ controls }))!.event!.cutoffs!;
  expect(cutoffs.map(({ cutoff_dt }) => cutoff_dt)).toEqual(['2024-06-03T00:48:00', '2024-06-05T00:00:00']);
});

// The limits of a 300 km brevet that starts at six.
test.each<[string, string[], string[]]>([
  ['too late', ['12:40', '22:20', '19:20', '02:00'], ['01T12:40', '01T22:20', '01T19:20', '02T02:00']],
  ['too early', ['12:40', '06:00', '19:20', '02:00'], ['01T12:40', '02T06:00', '01T19:20', '02T02:00']],
  ['the first', ['05:40', '16:00', '19:20', '02:00'], ['02T05:40', '01T16:00', '01T19:20', '02T02:00']],
])('a wrong limit doesn’t move another one to another day: %s', (_, hours, closings) => {
  const km = ['100', '150', '200', '302'];
  const controls = hours.map((text, i) => ({ ...emptyControl, km: km[i]!, hours: text }));
  const cutoffs = planRequest(answers({ controls }))!.event!.cutoffs!;
  expect(cutoffs.map(({ cutoff_dt }) => String(cutoff_dt).slice(8, 16))).toEqual(closings);
});

test('a control that opens before anyone can get there opens on the same day', () => {
  const controls = [{ ...emptyControl, km: '200', opens: '07:00' }];
  const [control] = planRequest(answers({ controls, startTime: '08:00' }))!.event!.cutoffs!;
  expect(control!.open_dt).toBe('2024-06-01T07:00:00');
});

test.each([
  [
    'planned stops are part of the total',
    { stopTotal: '2h30' },
    { stop_total_s: 9000, is_total_with_planned: true },
  ],
  ['without a total, the usual share counts', { stopTotal: '' }, { stop_profile: { ratio: 0.18 } }],
  [
    'a speed of 0 counts as missing',
    { baseSpeed: '0' },
    { athlete: { speed_profile: { base_speed_kmh: 22 } } },
  ],
  [
    'hours that can’t be read are replaced',
    { noRideOn: true, noRideFrom: '7', noRideTo: 'x' },
    { no_ride: { start_h: 7, end_h: 3.5 } },
  ],
])('%s', (_, given, request) => {
  const plannedStops = [
    { label: 'Lunch', km: '100', min: '30' },
    { label: 'Dinner', km: '200', min: '40' },
    { label: 'No length', km: '300', min: '' },
  ];
  expect(planRequest(answers({ plannedStops, ...given }))).toMatchObject({
    stop_events: [
      { km: 100, duration_s: 1800 },
      { km: 200, duration_s: 2400 },
    ],
    ...request,
  });
});

test('the suggested name for a plan isn’t taken', () => {
  expect(freeName('Brevet', ['Tour'])).toBe('Brevet');
  expect(freeName('Brevet', ['Brevet', 'Brevet (2)', 'Tour'])).toBe('Brevet (3)');
});
