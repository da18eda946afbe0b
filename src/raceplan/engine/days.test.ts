/*
 * Tests how a timeline is divided into days by its rests, and how sleep options are searched and
 * ranked. The tests build on a 600 km ride that starts at 6:00 and covers 20 km an hour, which
 * makes 30 hours without a stop. The expected times and distances follow from that.
 */
import { expect, test } from 'vitest';
import { straightRoute } from '../test/straightRoute.ts';
import { daysFromBody } from './days.ts';
import { analyzeWaypoints } from './resupply.ts';
import { suggestSleepAsync } from './sleepOptions.ts';
import { type TimelineRequest, timelineFromBody } from './timeline.ts';

const points = straightRoute(600, { stepKm: 1 });
/**
 * `changes` replaces whole keys, so a test that changes the event has to spread the original one
 * into it.
 */
const ride = (changes: Partial<TimelineRequest> = {}): TimelineRequest => ({
  event: {
    name: 'Race',
    event_type: 'BRM',
    start_dt: '2024-06-01T06:00:00',
    points,
    cutoffs: [{ label: 'Half', distance_km: 300, cutoff_dt: '2024-06-02T02:00:00' }],
  },
  athlete: {
    weight_kg: 75,
    speed_profile: { base_speed_kmh: 20, confidence: 'low', model_source: 'generic', n_recent_rides: 0 },
  },
  ...changes,
});
const timelineOf = (changes: Partial<TimelineRequest>) => {
  const answer = timelineFromBody(ride(changes));
  if (!answer.ok) throw new Error(answer.error);
  return answer.timeline;
};
const hotel = (km: number, ...kms: number[]) =>
  ({ cat: 'shelter', kms: [km, ...kms], name: `Hotel ${km}`, lat: 45, lon: km, kind: 'Hotel' }) as never;

test('each long rest ends a day, and has a list of the nearest beds', () => {
  // Asked for at km 290, the sleep is held at the control at km 300, which is reached after 300 /
  // 20 = 15 hours.
  const timeline = timelineOf({ sleep_windows: [{ km: 290, duration_s: 3 * 3600 }] });
  // Within 20 km of km 300 are the passes at km 285, 315 and 318, but the one at 318 is the first
  // hotel again, so two beds remain. Km 321 is just too far.
  const pois = analyzeWaypoints(points, [hotel(285, 318), hotel(315), hotel(321)]);
  const report = daysFromBody({
    timeline: { ...timeline, sleep_suggested_s: 18_000 },
    pois: pois.ok ? pois : null,
  });
  expect(report).toMatchObject({
    nights: [
      {
        km: 300,
        start: '2024-06-01T21:00:00',
        end: '2024-06-02T00:00:00',
        source: 'planned sleep at Half',
        n_beds: 2,
        sleep_at: [{ name: 'Hotel 285', offset_km: -15 }, { name: 'Hotel 315' }],
      },
    ],
    days: [
      { from_km: 0, to_km: 300, start: '2024-06-01T06:00:00', end: '2024-06-01T21:00:00' },
      { from_km: 300, to_km: 600, start: '2024-06-02T00:00:00', end: '2024-06-02T15:00:00' },
    ],
    even_km: [300],
    lines: [
      'Sleep Sat 21:00–00:00 (3h) at km 300.',
      '   Nearest bed: Hotel 285, 15 km before (km 285). 2 beds within 20 km.',
      '3h of sleep is less than the ~5h that a ride this long usually needs.',
    ],
  });
});

test('a nap isn’t a night, but it counts as sleep', () => {
  // The sleeps are 3 hours at km 300 and 1 hour at km 500. Together they reach 75% of the
  // suggested 5 hours (3.75), which the 3 hours alone wouldn't.
  const sleep_windows = [3, 1].map((hours, i) => ({
    km: 300 + 200 * i,
    duration_s: hours * 3600,
    isOnTheWay: true,
  }));
  const timeline = { ...timelineOf({ sleep_windows }), sleep_suggested_s: 18_000 };
  expect(daysFromBody({ timeline })).toMatchObject({ nights: [{ hours: 3 }], warnings: [] });
});

test('two hours of rest are a night, less isn’t, and a night without a bed nearby gives a warning', () => {
  const resting = (end_h: number) => timelineOf({ no_ride: { start_h: 23, end_h } });
  // From 23:00 until 0.98 h is 1.98 hours, or 7128 s, just under the 7200 s of a night.
  expect(daysFromBody({ timeline: resting(0.98) })).toMatchObject({
    nights: [],
    days: [{ to_km: 600 }],
    lines: [],
  });
  const pois = analyzeWaypoints(points, [hotel(10)]);
  // Resting until 1:00 is exactly 7200 s, which is enough. By 23:00 the rider has covered 17 × 20
  // = 340 km, and the only hotel is far behind at km 10.
  const report = daysFromBody({ timeline: resting(1), pois: pois.ok ? pois : null });
  expect(report).toMatchObject({
    nights: [{ hours: 2, source: 'no-ride hours', no_bed: true }],
    lines: [
      expect.stringContaining('at km 340. For equally long days, it would be at km 300.'),
      '   No bed on the route within 20 km of km 340: plan to sleep outdoors, or elsewhere.',
      expect.any(String),
    ],
  });
  expect(daysFromBody({})).toEqual({ ok: false, error: "'timeline'" });
});

test('sleep options that keep the rider awake and on time are ranked by finish time', async () => {
  const progress: number[] = [];
  const answer = await suggestSleepAsync(ride(), (done) => progress.push(done));
  if (!answer.ok) throw new Error(answer.error);
  const { options, baseline, recommended, tried } = answer;
  expect([tried, progress.at(-1), options.length]).toEqual([50, 50, 7]);
  expect(baseline).toMatchObject({ bed: null, hours: 0, band: 'dangerous', nights: [] });
  // The first six are in order of finish time. The seventh is there because it keeps the rider
  // most awake.
  const fastest = options.slice(0, 6);
  expect(fastest.every(({ min_alertness }) => min_alertness! >= (recommended === 0 ? 45 : 35))).toBe(true);
  expect(fastest.map(({ elapsed_h }) => elapsed_h)).toEqual(fastest.map(({ elapsed_h }) => elapsed_h).sort());
  const mostAwake = Math.max(...options.map(({ min_alertness }) => min_alertness!));
  expect(options[6]?.min_alertness).toBe(mostAwake);
  expect(options[0]).toMatchObject({ nights: [{ nearest_bed: null }] });
});

test('with tight limits, naps that still meet them all come first', async () => {
  const { event } = ride();
  // This limit is 33 hours after the start, and riding takes 30 of them, so about 3 hours are left
  // for sleep.
  const cutoffs = [{ label: 'Home', distance_km: 600, cutoff_dt: '2024-06-02T15:00:00' }];
  const answer = await suggestSleepAsync(ride({ event: { ...event!, cutoffs } }));
  if (!answer.ok) throw new Error(answer.error);
  const margins = answer.options.map(({ worst_margin_s }) => worst_margin_s! >= 0);
  expect(margins).toEqual([true, true, true, false]);
  expect(answer.recommended).toBeNull();
});

test('a ride that is over by bedtime has no sleep to plan', async () => {
  // 200 km from 5:00 take 10 hours, so the finish is at about 15:00. The search still tries its 50
  // plans, but offers none.
  const { event } = ride();
  const day = {
    ...event!,
    points: straightRoute(200, { stepKm: 1 }),
    cutoffs: [],
    start_dt: '2024-06-01T05:00:00',
  };
  expect(await suggestSleepAsync(ride({ event: day }))).toMatchObject({ options: [], tried: 50 });
});

test('a search that runs out of time returns what it has, and one without a plan says why', async () => {
  // Each look at the clock moves it on by 20 seconds, so the search runs into its time limit
  // without any waiting.
  let ms = 0;
  const answer = await suggestSleepAsync(ride(), undefined, { now: () => (ms += 20_000) });
  expect(answer).toMatchObject({ tried: 3 });
  expect(await suggestSleepAsync({})).toEqual({ ok: false, error: "'name'" });
  expect(await suggestSleepAsync({ event: { name: '', event_type: '' } })).toMatchObject({
    error: expect.stringContaining('no route'),
  });
});
