import { describe, expect, test } from 'vitest';
import { straightRoute } from '../test/straightRoute.ts';
import { moonUp } from './hardHours.ts';
import { type SleepPlan, type SleepRequest, sleepFromBody } from './nightSleep.ts';
import type { SkyEvents } from './skyDay.ts';

/** From the Rhône northward at 10 km/h, from eight in the morning on. */
const points = straightRoute(600, { stepKm: 1 });
const control = (km: number, changes: object = {}) => {
  const arrival = new Date(Date.UTC(2024, 8, 1, 8 + km / 10)).toISOString().slice(0, 19);
  return { label: `km ${km}`, distance_km: km, arrival_dt: arrival, margin_s: null, ...changes };
};
const plan = (body: SleepRequest): SleepPlan => {
  const answer = sleepFromBody({ points, tz: 2, start_dt: '2024-09-01T08:00:00', ...body });
  if (!answer.ok) throw new Error(answer.error);
  return answer;
};

// Cold and dark, the hours from three on are all as hard as can be: the first one counts.
test('each night has a window around its hardest hour', () => {
  const controls = [control(180), control(400), control(600)];
  const weather = [0, 200, 400].map((km) => ({ km, temp_c: km / 25 }));
  const { windows, ...totals } = plan({ controls, suggested_total_s: 5400, weather });
  expect(totals).toMatchObject({ n_nights: 3, total_sleep_s: 5400 });
  expect(windows[0]).toEqual({
    night: 1,
    start_local: '02:37',
    end_local: '03:22',
    start_dt: '2024-09-02T02:37:30',
    duration_s: 2700,
    dusk_dt: '2024-09-01T20:20:00',
    dawn_dt: '2024-09-02T07:00:00',
    km: 186.2,
    near_control: 'km 180',
    temp_c: 8,
    moon_illumination: 0,
    reason: 'body-clock low, dark, cold (8 °C)',
    cutoff_ok: true,
    tightest_margin_after_s: null,
  });
  // The nearest control is more than 20 km away.
  expect(windows[1]).toMatchObject({ night: 2, near_control: null });
});

test('a window is never shorter than half an hour, and tells when it costs a control', () => {
  const controls = [control(300, { margin_s: 1500 }), control(600, { margin_s: 9000 })];
  const [first, second] = plan({ controls, suggested_total_s: 2400 }).windows;
  expect(first).toMatchObject({ duration_s: 1800, cutoff_ok: false, tightest_margin_after_s: 1500 });
  expect(second).toMatchObject({ cutoff_ok: true, tightest_margin_after_s: 9000 });
});

test('who rests through the night lies where the rest began', () => {
  const passed = ['2024-09-01T22:00:00', '2024-09-02T06:00:00'].map((dt) => ({ km: 140, dt }));
  const [window] = plan({ controls: [control(600, { passed })] }).windows;
  expect(window).toMatchObject({ km: 140 });
});

test('the sleep itself makes the ride longer: a night that is nearly over without it has time enough', () => {
  const [window] = plan({ controls: [control(180)], suggested_total_s: 3 * 3600 }).windows;
  expect(window).toMatchObject({ start_local: '23:30', end_local: '02:30', duration_s: 3 * 3600 });
});

test('who leaves in the dark of the evening has that night to sleep in, when it is the only one', () => {
  const evening = { start_dt: '2024-12-01T20:00:00', tz: 1 };
  const finish = (km: number, arrival_dt: string) => ({ ...control(km), arrival_dt });
  const [only] = plan({ ...evening, controls: [finish(300, '2024-12-02T14:00:00')] }).windows;
  expect(only?.start_dt).toMatch(/^2024-12-02T0[34]/);
  const [next] = plan({ ...evening, controls: [finish(600, '2024-12-03T14:00:00')] }).windows;
  expect(next?.start_dt).toMatch(/^2024-12-03T0[34]/);
});

describe('no window', () => {
  test('in the dark hours in which the ride begins', () => {
    const early = { start_dt: '2024-12-01T04:00:00', tz: 1 };
    const finish = (km: number, arrival_dt: string) => ({ ...control(km), arrival_dt });
    expect(plan({ ...early, controls: [finish(200, '2024-12-01T15:30:00')] }).windows).toEqual([]);
    const [window, ...others] = plan({ ...early, controls: [finish(600, '2024-12-02T20:00:00')] }).windows;
    expect(window).toMatchObject({ night: 1, start_dt: expect.stringMatching(/^2024-12-02T0[34]/) });
    expect(others).toEqual([]);
  });
  test('on a day ride', () => {
    expect(plan({ controls: [control(100)] })).toEqual({
      ok: true,
      windows: [],
      note: expect.stringContaining('No usable night'),
    });
  });
  test('shortly before the finish, though the night counts', () => {
    expect(plan({ controls: [control(140)] })).toMatchObject({ n_nights: 1, windows: [] });
  });
  test.each<[SleepRequest, string]>([
    [{}, 'need a route and at least a finish control'],
    [{ controls: [control(100, { arrival_dt: null })] }, 'finish is not after start'],
    [{ controls: [control(100)], start_dt: 'now' }, "Invalid isoformat string: 'now'"],
  ])('for a request without what it needs', (body, error) => expect(() => plan(body)).toThrow(error));
});

test.each([
  [60, 600, [600], [30, 700]],
  [900, 300, [200, 1000], [600]],
  [900, null, [1000], [800]],
  [null, 300, [200], [400]],
])('a moon that rises at %s and sets at %s is up in between', (moonrise, moonset, up, down) => {
  const events = { moon_min: { moonrise, moonset, transit: null } } as SkyEvents;
  expect([...up, ...down].filter((minute) => moonUp(events, minute))).toEqual(up);
});
