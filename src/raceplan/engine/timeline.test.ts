/*
 * Checks the ride timeline from the request body to the finished controls, mainly on flat
 * synthetic routes at 20 km/h, where expected times follow from simple sums: 20 km take an hour
 * and 1 km takes 180 s. `ride` wraps a route, its controls and extra options into a request, sends
 * it through `timelineFromBody` and unwraps the timeline. The small helpers build controls with or
 * without time limits and shorten the results for comparison. Tests share no mutable state and can
 * run in any order.
 */
import { describe, expect, test } from 'vitest';
import { straightRoute } from '../test/straightRoute.ts';
import type { GivenCutoff } from './event.ts';
import { type RideTimeline, type TimelineRequest, timelineFromBody } from './timeline.ts';

const flat = (km: number) => straightRoute(km, { stepKm: 0.5 });

/** A flat ride from six in the morning at a steady 20 km/h. */
function ride(
  points: ReturnType<typeof flat>,
  cutoffs: GivenCutoff[] = [],
  options: Partial<TimelineRequest> = {},
  start_dt = '2024-06-01T06:00:00',
): RideTimeline {
  // `as const` keeps 'low' and 'generic' as literal types instead of widening them to strings.
  const speed_profile = {
    base_speed_kmh: 20,
    confidence: 'low',
    model_source: 'generic',
    n_recent_rides: 0,
  } as const;
  const event = { name: 'Race', event_type: 'BRM', start_dt, points, cutoffs };
  // The options lie beside the event and the rider in the request. They are spread last, so a test
  // could also replace either of them.
  const answer = timelineFromBody({ event, athlete: { weight_kg: 75, speed_profile }, ...options });
  // Throwing narrows the type to a successful answer, and a test that is refused by mistake shows
  // the engine's own message.
  if (!answer.ok) throw new Error(answer.error);
  return answer.timeline;
}

const at = (distance_km: number, label = `km ${distance_km}`): GivenCutoff => ({ distance_km, label });
/**
 * Keeps the day and the time down to the minute: '2024-06-01T07:00:00' becomes '01T07:00'.
 */
const arrivals = (timeline: RideTimeline) =>
  timeline.controls.map(({ label, arrival_dt }) => `${label} ${arrival_dt.slice(8, 16)}`);

test('a rider who is too early waits until the control opens, but never at the finish', () => {
  // The closing time is 12:00 unless given, so the control at km 40, which opens at 13:00, would
  // open after it closes. No wait is expected there.
  const opens = (km: number, time: string, closes = '12:00') => ({
    ...at(km),
    open_dt: `2024-06-01T${time}:00`,
    cutoff_dt: `2024-06-01T${closes}:00`,
  });
  const cutoffs = [opens(20, '07:30'), opens(40, '13:00'), opens(60, '10:20'), opens(100, '13:00', '14:00')];
  // At km 20 the rider arrives at 07:00 and stops for 600 s. The wait fills the other 1200 s until
  // 07:30, so `stop_s` is 1800. At km 60 the arrival is 09:30 and the opening 10:20: 3000 s in
  // all, of which 2400 s are waiting.
  const timeline = ride(flat(100), cutoffs, { stops_s: [600, 0, 600] });
  expect(arrivals(timeline)).toEqual([
    'km 20 01T07:00',
    'km 40 01T08:30',
    'km 60 01T09:30',
    'km 100 01T12:20',
  ]);
  expect(timeline.controls.map(({ stop_s, wait_s }) => [stop_s, wait_s])).toEqual([
    [1800, 1200],
    [0, undefined],
    [3000, 2400],
    [0, undefined],
  ]);
  // The stop time includes the waits: 1800 + 3000 = 4800 s. Added to five hours of riding, that
  // makes 22,800 s.
  expect(timeline).toMatchObject({ moving_time_s: 18_000, stop_time_s: 4800, elapsed_time_s: 22_800 });
});

test('a plain ride reaches each control on the minute', () => {
  // The finish is given first on purpose: the timeline has to come back in route order.
  const timeline = ride(flat(100), [
    { ...at(100, 'Home'), cutoff_dt: '2024-06-01T12:00:00' },
    { ...at(40), open_dt: '2024-06-01T07:55:00', cutoff_dt: '2024-06-01T08:30:00' },
  ]);
  expect(arrivals(timeline)).toEqual(['km 40 01T08:00', 'Home 01T11:00']);
  // Margins count from the arrival. At km 40, reached at 08:00, closing at 08:30 gives 1800 s and
  // opening at 07:55 gives -300 s. That margin is smaller than the 3600 s at Home, so km 40 is the
  // worst control.
  expect(timeline).toMatchObject({
    distance_km: 100,
    finish_eta_dt: '2024-06-01T11:00:00',
    moving_time_s: 18_000,
    elapsed_time_s: 18_000,
    worst_margin_s: 1800,
    worst_margin_control: 'km 40',
    model_source: 'generic',
    controls: [
      { margin_s: 1800, early_s: -300 },
      { margin_s: 3600, early_s: null },
    ],
  });
});

/** A control that closes that many hours after the start. */
const closing = (km: number, hours: number, label?: string): GivenCutoff => ({
  ...at(km, label),
  cutoff_dt: new Date(Date.UTC(2024, 5, 1, 6) + hours * 3_600_000).toISOString().slice(0, 19),
});

// Each row has a title, the route length in km, the given controls, the expected labels and,
// optionally, the labels expected in `beyond`. An added 'Finish' shows that no given control was
// taken as the finish. The limit of 39.667 hours matches its distance because 595 km / 15 km/h =
// 39.667 h, whereas 597 km in 38 hours doesn't fit that speed.
test.each([
  ['a control at the end of the route is the finish', 100, [at(50), at(99.9)], ['km 50', 'km 99.9']],
  ['a control shortly before it isn’t', 100, [at(50), at(99.5)], ['km 50', 'km 99.5', 'Finish']],
  ['unless its name says so', 100, [at(50), at(99.5, 'Arrivée')], ['km 50', 'Arrivée']],
  ['even if the roadbook is much shorter', 320, [at(50), at(302, 'Ziel')], ['km 50', 'Ziel']],
  ['or unless it has the time limit of a finish', 601, [closing(597, 40)], ['km 597']],
  ['or a limit that doesn’t match its distance', 601, [closing(597, 38)], ['km 597']],
  ['a limit that matches its distance makes it a control', 601, [closing(595, 39.667)], ['km 595', 'Finish']],
  [
    'of two controls near the end, the later one is the finish',
    100,
    [at(100.4), at(99.2)],
    ['km 99.2', 'km 100.4'],
  ],
  ['two controls at the finish are one', 100, [at(99.9, 'Hall'), at(100.1, 'Home')], ['Hall / Home']],
  ['a roadbook shorter than a long route', 300, [at(200), closing(295, 20)], ['km 200', 'km 295']],
  ['a roadbook longer than a long route', 300, [at(200), at(305)], ['km 200', 'km 305']],
  ['a brevet has its finish at its nominal length', 213, [at(100), at(200)], ['km 100', 'km 200']],
  ['controls outside the route are left out', 100, [at(0), at(102), at(-3)], ['Finish'], ['km 102']],
  [
    'two controls at one place are one, and later ones keep their names',
    100,
    [at(20, 'A'), at(20, 'B'), at(60)],
    ['A / B', 'km 60', 'Finish'],
  ],
])('%s', (_, km, cutoffs, labels, left: string[] = []) => {
  // `left` defaults to an empty list, so rows without it also check that no control is reported as
  // beyond the route. Controls at km 0 and km -3 are dropped without being reported.
  const { controls, beyond } = ride(flat(km), cutoffs);
  expect([controls.map(({ label }) => label), beyond]).toEqual([labels, left]);
});

// The merged control keeps the stricter limit on both sides: the later opening, 06:40, and the
// earlier closing, 07:30. A rider who meets these meets both originals.
test('two controls at one place close with the first and open with the last', () => {
  const [control] = ride(flat(100), [
    { ...at(20, 'A'), open_dt: '2024-06-01T06:30:00', cutoff_dt: '2024-06-01T08:00:00' },
    { ...at(20, 'B'), open_dt: '2024-06-01T06:40:00', cutoff_dt: '2024-06-01T07:30:00' },
  ]).controls;
  expect(control).toMatchObject({ opens_dt: '2024-06-01T06:40:00', cutoff_dt: '2024-06-01T07:30:00' });
});

test('on a mountain route, extra controls don’t change the riding time', () => {
  // Three cols of 1,200 m, 20 km up and 20 km down.
  const cols = straightRoute(120, { elevation: (km) => 60 * Math.abs(((km + 20) % 40) - 20) });
  const plain = ride(cols);
  const cut = ride(
    cols,
    [20, 21, 40, 55.5, 60, 100].map((km) => at(km)),
  );
  // Compared exactly, not approximately: cutting the route into legs, even in the middle of a
  // climb, must not change the sum.
  expect(cut.moving_time_s).toBe(plain.moving_time_s);
  const [top, , valley] = cut.controls;
  // On the flat these 20 km would take one hour, so this proves that the climb counts within its
  // own leg and isn't averaged over the whole route.
  expect(top!.moving_time_s).toBeGreaterThan(1.5 * 3600);
  // This leg is the descent from km 21 to km 40. With 0 digits, the speed may differ from 20 km/h
  // by less than 0.5.
  expect(valley!.avg_speed_kmh).toBeCloseTo(20, 0);
  // A rider without controls is on the first top at the same time.
  const passed = plain.controls[0]!.passed.findLast(({ dt }) => dt! <= top!.arrival_dt);
  // Passed points lie minutes apart, so the last one before the arrival may fall short of the top
  // at km 20. Hence the looser limit of 18.
  expect(Number(passed!.km)).toBeGreaterThan(18);
});

describe('stops', () => {
  const controls = [at(40), at(80)];
  // The ratio applies to the riding time: 0.18 × 18,000 s = 3240 s, or 1620 s at each of the two
  // controls before the finish.
  const profile = { ratio: 0.18, source: 'default' };
  // The columns are the title, the options, the stop at km 40, km 80 and the finish, and the stop
  // source. An override is keyed by control index: fixing index 1 at 0 moves the whole 3600 s to
  // index 0. The source is read from the profile even when a total decides the times, and is null
  // without a profile.
  test.each<[string, Partial<TimelineRequest>, number[], string | null]>([
    ['an empty list means no stops', { stops_s: [], stop_total_s: 3600 }, [0, 0, 0], 'manual'],
    [
      'with a total of 0, the profile counts',
      { stop_total_s: 0, stop_profile: profile },
      [1620, 1620, 0],
      'default',
    ],
    [
      'a total wins over the profile',
      { stop_total_s: 3600, stop_profile: profile },
      [1800, 1800, 0],
      'default',
    ],
    [
      'one control may have its own time',
      { stop_total_s: 3600, control_overrides: { 1: 0 } },
      [3600, 0, 0],
      null,
    ],
  ])('%s', (_, options, stops, source) => {
    const timeline = ride(flat(100), controls, options);
    expect(timeline.controls.map(({ stop_s }) => stop_s)).toEqual(stops);
    expect(timeline.stop_source).toBe(source);
  });

  test('a planned stop takes place where it is, or at a control close to it', () => {
    // The coffee at km 10 delays the arrival at km 40 to 08:10 but isn't part of that control's
    // `stop_s`. The stop at km 41 is moved to the control at km 40, while the one at km 95 stays
    // on the way and delays the finish by a minute.
    const timeline = ride(flat(100), controls, {
      stop_events: [
        { km: 10, duration_s: 600, label: 'Coffee' },
        { km: 41, duration_s: 1200 },
        { km: 95, duration_s: 60 },
      ],
    });
    expect(timeline.controls).toMatchObject([
      {
        arrival_dt: '2024-06-01T08:10:00',
        stop_s: 1200,
        stops: [
          { label: 'Coffee', km: 10, start: '2024-06-01T06:30:00', end: '2024-06-01T06:40:00' },
          { km: 40, start: '2024-06-01T08:10:00' },
        ],
      },
      { arrival_dt: '2024-06-01T10:30:00', stop_s: 0 },
      { arrival_dt: '2024-06-01T11:31:00', stop_s: 0, stops: [{ km: 95 }] },
    ]);
    expect(timeline.stop_time_s).toBe(1860);
  });

  test('if controls are far apart, some stops are in between', () => {
    const options = { stop_total_s: 7 * 3600 };
    // Seven controls share seven hours, one hour each, so six of them are spent before km 525.
    const every75 = ride(
      flat(600),
      [75, 150, 225, 300, 375, 450, 525].map((km) => at(km)),
      options,
    );
    const one = ride(flat(600), [at(525)], options);
    const arrival = (timeline: RideTimeline) => {
      const control = timeline.controls.find(({ label }) => label === 'km 525')!;
      return Date.parse(control.arrival_dt) / 3_600_000;
    };
    // If the single control took all seven hours, the rider would reach it six hours sooner than
    // in the other ride. A gap below 0.6 hours shows that most of the time is spread along the
    // way.
    expect(Math.abs(arrival(one) - arrival(every75))).toBeLessThan(0.6);
    expect(one.finish_eta_dt).toBe(every75.finish_eta_dt);
    expect(one.stop_time_s).toBe(7 * 3600);
  });

  test('a planned lunch on a ride without controls is added to the stop total', () => {
    const lunch = [{ km: 50, duration_s: 3600 }];
    const plain = ride(flat(100), [], { stop_total_s: 7200 });
    const withLunch = ride(flat(100), [], { stop_total_s: 3600, stop_events: lunch });
    const onlyLunch = ride(flat(100), [], { stop_total_s: 0, stop_events: lunch });
    // Five hours of riding and two of stops from 06:00. The lunch comes on top of the total, so
    // one hour of each gives the same finish.
    expect(plain.finish_eta_dt).toBe('2024-06-01T13:00:00');
    expect(withLunch.finish_eta_dt).toBe(plain.finish_eta_dt);
    expect(onlyLunch.finish_eta_dt).toBe('2024-06-01T12:00:00');
  });

  test.each([
    ['on the route takes its time from the total', 50, 3600],
    ['beyond its end takes no time', 150, 7200],
  ])('a planned stop %s', (_, km, shortS) => {
    // With this flag the total already contains the planned stops: 7200 - 3600 = 3600 s remain for
    // short stops. A stop at km 150 of a 100 km route takes nothing from it.
    const total = { stop_total_s: 7200, is_total_with_planned: true };
    const timeline = ride(flat(100), [], { ...total, stop_events: [{ km, duration_s: 3600 }] });
    expect(timeline.stop_time_s).toBe(7200);
    expect(timeline.controls[0]?.stops_on_the_way_s).toBe(shortS);
  });
});

test.each([
  [-3, 17],
  [15, 30],
  [-20, 4],
  [0.05, 20],
])('wind that changes the speed by %d km/h gives %d km/h', (wind_speed_delta_kmh, speed) => {
  const [leg] = ride(flat(60), [], { wind_speed_delta_kmh }).controls;
  expect(leg?.avg_speed_kmh).toBe(speed);
  // The speed above is rounded to 0.1 km/h, so the riding time is the finer check: at 20.05 km/h
  // it would be 27 s shorter than the expected 10,800 s. The rows also cover the limits: 35
  // becomes 30, and 0 becomes 4.
  expect(leg?.moving_time_s).toBeCloseTo((60 / speed) * 3600, 0);
});

describe('hours without riding', () => {
  const no_ride = { start_h: 23 + 10 / 60, end_h: 5 + 10 / 60 };
  test('the rider rests from their beginning to their end', () => {
    const timeline = ride(flat(400), [at(300)], { no_ride }, '2024-06-01T12:00:00');
    // From 12:00 to 23:10 the rider covers 11 h 10 min × 20 km/h = 223.3 km. The other 76.7 km to
    // the control take 3 h 50 min from 05:10, hence 09:00.
    expect(timeline.controls[0]?.rests).toEqual([
      { start: '2024-06-01T23:10:00', end: '2024-06-02T05:10:00', km: 223.3 },
    ]);
    expect(arrivals(timeline)).toEqual(['km 300 02T09:00', 'Finish 02T14:00']);
    expect(timeline).toMatchObject({ sleep_time_s: 21_600, no_ride: { rest_s: 21_600 } });
  });
  test('a rider who would leave a control then waits there', () => {
    const options = { no_ride, stop_events: [{ km: 220, duration_s: 1800 }] };
    const [control] = ride(flat(400), [at(220)], options, '2024-06-01T12:00:00').controls;
    // The planned stop runs from 23:00 to 23:30, past the start of the no-ride hours at 23:10. The
    // rest begins after it, so the two don't overlap.
    expect(control).toMatchObject({
      arrival_dt: '2024-06-01T23:00:00',
      depart_dt: '2024-06-02T05:10:00',
      rests: [{ start: '2024-06-01T23:30:00', km: 220 }],
    });
  });
  // Equal hours and a start of 26 give no window, but a start of -1 wraps round to 23. The rest is
  // 0 because this ride is over by 07:00.
  test.each([
    [{ start_h: 22, end_h: 22 }, null],
    [{ start_h: 26, end_h: 2 }, null],
    [
      { start_h: -1, end_h: 5 },
      { start_h: 23, end_h: 5, rest_s: 0 },
    ],
  ])('%j', (hours, window) => expect(ride(flat(20), [], { no_ride: hours }).no_ride).toEqual(window));
});

test('a sleep delays everything after it, and a sleep after the finish only the end', () => {
  const sleep_windows = [{ km: 95, duration_s: 7200 }];
  const timeline = ride(flat(100), [at(40), at(80)], {
    sleep_windows,
    sleep: { enabled: true, duration_s: 600 },
  });
  expect(arrivals(timeline)).toEqual(['km 40 01T08:00', 'km 80 01T10:00', 'Finish 01T13:00']);
  // The finish is reached at 13:00, and the 600 s of sleep after it move only `finish_eta_dt`. The
  // sleep time counts both: 7200 + 600 s.
  expect(timeline).toMatchObject({ finish_eta_dt: '2024-06-01T13:10:00', sleep_time_s: 7800 });
});

describe('sleep without a place', () => {
  // Controls at equal distances, each closing when a rider at that average speed would get there.
  const every = (km: number, count: number, kmh: number) =>
    Array.from({ length: count }, (_, i) => closing(km * (i + 1), (km * (i + 1)) / kmh));
  const placesOf = ({ controls }: RideTimeline) =>
    controls
      .filter(({ sleep_s }) => sleep_s)
      .map(({ distance_km, sleep_s }) => [distance_km, sleep_s / 3600]);

  test('is put at a control in the night, even for a rider whom sleep makes faster', () => {
    const options = { sleep_total_s: 3 * 3600 };
    // Km 375 is reached after 18.75 hours, at 00:45.
    expect(placesOf(ride(flat(600), every(75, 8, 15), options))).toEqual([[375, 3]]);
    const fatigue = { enabled: true, model: 'twoprocess' };
    // With fatigue the places are searched twice, first on a ride without it and then on one that
    // already has sleep. The result should still be the same control.
    expect(placesOf(ride(flat(600), every(75, 8, 15), { ...options, fatigue }))).toEqual([[375, 3]]);
  });
  test('names the controls that are missed because of it', () => {
    const { controls } = ride(flat(600), every(75, 8, 19), { sleep_total_s: 3 * 3600 });
    // At 19 km/h the last control closes after 31.6 hours. The rider needs 30 without sleep and 33
    // with it, so the miss is due to the sleep. Km 525 is still reached in time, so the sleep
    // can't come before it.
    expect(controls.flatMap((control) => (control.missed_for_sleep ? [control.label] : []))).toEqual([
      'km 600',
    ]);
  });
});

test('without controls on the way, a sleep there delays the finish', () => {
  const home = { ...at(100, 'Home'), cutoff_dt: '2024-06-01T14:00:00' };
  const timeline = ride(flat(100), [home], { sleep_windows: [{ km: 60, duration_s: 7200 }] });
  // A sleep away from controls appears in `rests` of the next control, here the finish, and counts
  // once in the sleep time.
  expect(timeline).toMatchObject({
    finish_eta_dt: '2024-06-01T13:00:00',
    worst_margin_s: 3600,
    sleep_time_s: 7200,
    controls: [{ rests: [{ start: '2024-06-01T09:00:00', end: '2024-06-01T11:00:00', km: 60 }] }],
  });
});

test('hours awake slow the rider down, and a short night only helps a little', () => {
  const fatigue = { enabled: true, awake_at_start_s: 30 * 3600 };
  // The control at km 0.5 makes the first leg so short that its factor reflects the 30 hours awake
  // at the start.
  const [tired] = ride(flat(100), [at(0.5)], { fatigue }).controls;
  expect(tired?.fatigue_factor).toBe(0.86);
  const sleep_windows = [{ km: 0.5, duration_s: 3 * 3600 }];
  const rested = ride(flat(21), [at(0.5)], { fatigue, sleep_windows }).controls[1];
  expect(rested?.fatigue_factor).toBe(0.981);
});

test('a sleepy rider takes longer through the night, and is sleepiest before dawn', () => {
  const fatigue = { enabled: true, model: 'twoprocess' };
  const timeline = ride(flat(600), [at(300)], { fatigue });
  const [day, night] = timeline.controls.map(({ fatigue_factor }) => fatigue_factor);
  expect(day).toBe(1);
  expect(night).toBeLessThan(0.93);
  // Riding time is the flat 15 hours divided by the factor, so the product gives 54,000 s again.
  // The factor is rounded to three decimals, so the check allows a difference of up to 50 s.
  expect(timeline.controls[1]!.moving_time_s * night!).toBeCloseTo(54_000, -2);
  expect(timeline.alertness?.min_at?.slice(0, 13)).toBe('2024-06-02T04');
});

// The order of checks matters here: the incomplete rider has no route either, but the rider is
// read before the route is checked, so the weight is what the message names.
test.each<[string, TimelineRequest, string]>([
  ['no event', {}, "'name'"],
  ['no route', { event: { name: '', event_type: 'BRM' } }, 'this file has no route'],
  ['an incomplete rider', { event: { name: '', event_type: '' }, athlete: {} }, "argument: 'weight_kg'"],
  ['a start that isn’t a date', { event: { name: '', event_type: '', start_dt: 'now' } }, "string: 'now'"],
])('%s is refused', (_, body, error) =>
  expect(timelineFromBody(body)).toEqual({ ok: false, error: expect.stringContaining(error) }),
);

test.each([{}, { fatigue: { enabled: true, model: 'twoprocess' } }, { no_ride: { start_h: 1.5, end_h: 4 } }])(
  'in whole minutes, all times and durations add up: %o',
  (options) => {
    // The odd distances give the rounding something to do: 77.3 km take 3 h 51 min 54 s.
    const timeline = ride(flat(397), [at(77.3), at(251.9), at(333.1)], {
      whole_minutes: true,
      stop_total_s: 3.1 * 3600,
      stop_events: [{ km: 120.7, duration_s: 1800 }],
      sleep_windows: [{ km: 251, duration_s: 5400 }],
      ...options,
    });
    let [now, movingS, pausedS] = [Date.parse(timeline.start_dt!), 0, 0];
    const lengthOf = ({ start, end }: { start: string; end: string }) =>
      (Date.parse(end) - Date.parse(start)) / 1000;
    for (const control of timeline.controls) {
      const { arrival_dt, depart_dt, rests, stops = [], moving_time_s, stops_on_the_way_s = 0 } = control;
      // ISO texts of the same form sort by time, so comparing them as strings is enough.
      const onTheWay = [...rests, ...stops].filter(({ start }) => start < arrival_dt).map(lengthOf);
      // Planned stops at the control are left out because `stop_s` already contains them; adding
      // them would count them twice.
      const atControl = rests.filter(({ start }) => start >= arrival_dt).map(lengthOf);
      const sum = (lengths: number[]) => lengths.reduce((a, b) => a + b, 0);
      const [pausesS, thereS] = [
        stops_on_the_way_s + sum(onTheWay),
        control.stop_s + control.sleep_s + sum(atControl),
      ];
      expect([now % 60_000, moving_time_s % 60, pausesS % 60, thereS % 60]).toEqual([0, 0, 0, 0]);
      // Walks the ride as a reader of the plan would: the last departure plus riding and pauses
      // must give exactly this arrival, and the time spent there must give the departure.
      expect(now + (moving_time_s + pausesS) * 1000).toBe(Date.parse(arrival_dt));
      now = Date.parse(arrival_dt) + thereS * 1000;
      expect(now).toBe(Date.parse(depart_dt));
      movingS += moving_time_s;
      pausedS += pausesS + thereS;
    }
    // The totals must equal the sums of the rounded parts, not a separately rounded total.
    expect([timeline.moving_time_s, timeline.elapsed_time_s]).toEqual([movingS, movingS + pausedS]);
  },
);
