/*
 * Checks the planned sleeps of a ride at constant speed, where each distance stands for a known
 * time and the expected hours can be worked out by hand. `control` and `plan` build a request from
 * a few values. A refusal is thrown, so a test sees either a plan or an error text.
 */
import { expect, test } from 'vitest';
import { straightRoute } from '../test/straightRoute.ts';
import { type SleepPlan, type SleepRequest, sleepFromBody } from './nightSleep.ts';

/** North from the Rhône at 10 km/h, starting at eight in the morning. */
const points = straightRoute(600, { stepKm: 1 });
/**
 * Km 160 is reached 16 hours after 08:00, and `Date.UTC` carries hour 24 over to 2 September,
 * 00:00. It drops fractions of an hour, so distances should be multiples of 10. UTC serves only
 * for the sum: the first 19 characters are a local time without "Z".
 */
const control = (km: number, changes: object = {}) => {
  const arrival = new Date(Date.UTC(2024, 8, 1, 8 + km / 10)).toISOString().slice(0, 19);
  return { label: `km ${km}`, distance_km: km, arrival_dt: arrival, margin_s: null, ...changes };
};
const plan = (body: SleepRequest): SleepPlan => {
  const answer = sleepFromBody({ points, tz: 2, start_dt: '2024-09-01T08:00:00', ...body });
  if (!answer.ok) throw new Error(answer.error);
  return answer;
};

test('each sleep says when and where it is, and why', () => {
  const controls = [control(160), control(400), control(600)];
  // These are 0, 8 and 16 °C. The row at km 200 is the nearest to the sleep at km 160, and its 8
  // °C is just cold enough to be a reason.
  const weather = [0, 200, 400].map((km) => ({ km, temp_c: km / 25 }));
  const { windows, ...totals } = plan({ controls, suggested_total_s: 4 * 3600, weather });
  expect(totals).toMatchObject({ n_nights: windows.length, total_sleep_s: 4 * 3600 });
  expect(windows[0]).toEqual({
    night: 1,
    start_local: '00:00',
    end_local: expect.any(String),
    start_dt: '2024-09-02T00:00:00',
    duration_s: expect.any(Number),
    km: 160,
    near_control: 'km 160',
    temp_c: 8,
    moon_illumination: 0,
    reason: 'body-clock low, dark, cold (8 °C)',
    cutoff_ok: true,
    tightest_margin_after_s: null,
  });
});

test('without controls on the way, each night has its sleep', () => {
  const { windows } = plan({ controls: [control(600)], suggested_total_s: 6 * 3600 });
  // Keeps the day and the hour, such as "02T01".
  expect(windows.map(({ start_dt }) => start_dt.slice(8, 13))).toEqual(['02T01', '02T23', '03T22']);
});

test('a sleep that makes the rider miss a control says so', () => {
  const controls = [control(160, { margin_s: 1500 }), control(300, { margin_s: 1500 }), control(600)];
  const costly = { cutoff_ok: false, tightest_margin_after_s: 1500 };
  // With 1500 s to spare, 7200 s of sleep make the rider 5700 s late. The margin is still given as
  // it was before the sleep.
  expect(plan({ controls: controls.slice(0, 2), suggested_total_s: 7200 }).windows).toMatchObject([costly]);
  expect(plan({ controls, suggested_total_s: 7200 }).windows).toMatchObject([{ cutoff_ok: true }]);
});

// No total is given, so it counts as 0 and the answer has a note in place of the totals.
test('a ride that is over before sleep would help has none', () =>
  expect(plan({ controls: [control(100)] })).toEqual({ ok: true, windows: [], note: expect.any(String) }));

// `control(0)` is reached at the very moment of the start, which is refused as well.
test.each<[SleepRequest, string]>([
  [{}, 'need a route and at least a finish control'],
  [{ controls: [control(0)] }, 'finish is not after start'],
  [{ controls: [control(100)], start_dt: 'now' }, "Invalid isoformat string: 'now'"],
])('a request with %j is refused', (body, error) => expect(() => plan(body)).toThrow(error));
