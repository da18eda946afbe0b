import { expect, test } from 'vitest';
import type { SleepWindow } from './nightSleep.ts';
import { sleepPlaces } from './sleepPlaces.ts';
import type { RideTimeline } from './timeline.ts';

const HOUR = 3600;
const control = (distance_km: number, at: string, margin_s: number | null = null) => {
  const time = `2024-06-${at}:00`;
  return { distance_km, arrival_dt: time, depart_dt: time, margin_s };
};
/** Around three in the morning. */
const night = (day: number) =>
  ({
    start_dt: `2024-06-0${day}T02:00:00`,
    duration_s: 2 * HOUR,
    dusk_dt: `2024-06-0${day - 1}T21:30:00`,
    dawn_dt: `2024-06-0${day}T06:30:00`,
  }) as SleepWindow;
const ride = (controls: ReturnType<typeof control>[]) =>
  ({ start_dt: '2024-06-01T06:00:00', elapsed_time_s: 40 * HOUR, controls }) as unknown as RideTimeline;

test.each([
  ['at the control nearest to the night', [control(280, '01T23:00'), control(360, '02T04:00')], 360],
  [
    'but not if the next one is missed',
    [control(280, '02T01:00'), control(360, '02T04:30', HOUR), control(420, '02T07:00')],
    360,
  ],
  ['in the morning when no place in the night leaves time', [control(420, '02T08:00', HOUR)], 420],
  ['on the way without any near', [control(60, '01T09:00'), control(600, '02T14:00')], 375],
  [
    'at a control just beyond the best place',
    [{ ...control(330, '02T02:30'), depart_dt: '2024-06-02T05:30:00' }, control(600, '02T14:00')],
    330,
  ],
  [
    'by day when only that leaves time',
    [control(280, '02T01:00'), control(360, '02T03:30', HOUR), control(690, '02T18:00', 1.25 * HOUR)],
    690,
  ],
  [
    'in the night when a control is missed all the same',
    [control(360, '02T04:30'), control(420, '02T07:00', -1)],
    360,
  ],
])('riders sleep %s', (_, controls, km) => {
  const places = sleepPlaces(
    { windows: [night(2)] },
    2 * HOUR,
    ride([...controls, control(700, '02T20:00')]),
  );
  expect(places).toMatchObject([{ km: expect.closeTo(km, -0.5), duration_s: 2 * HOUR }]);
});

test('riders sleep in the dark for as long as the limits allow, and for the rest by day', () => {
  const timeline = ride([
    control(300, '02T01:00'),
    control(450, '02T09:00', 3 * HOUR),
    control(600, '02T20:00'),
  ]);
  expect(sleepPlaces({ windows: [night(2)] }, 4 * HOUR, timeline)).toEqual([
    { km: 300, duration_s: 2.5 * HOUR },
    { km: 450, duration_s: 1.5 * HOUR },
  ]);
});

test('where no night is dark, riders sleep at the hour of every other night', () => {
  const places = sleepPlaces(
    { windows: [] },
    4 * HOUR,
    ride([control(700, '02T20:00'), control(1000, '03T12:00')]),
  );
  expect(places.map(({ km }) => Math.round(km / 10) * 10)).toEqual([380, 780]);
});

test('who leaves in the evening sleeps in the only night there is', () => {
  const evening = { ...ride([control(400, '02T16:00')]), start_dt: '2024-06-01T20:00:00' };
  expect(sleepPlaces({ windows: [] }, 2 * HOUR, evening)).toEqual([
    { km: 130, duration_s: 2 * HOUR, isOnTheWay: true },
  ]);
});

test('where every place costs a control, the sleep costs as few as can be', () => {
  const controls = [
    control(360, '02T04:30'),
    control(420, '02T07:00', HOUR),
    control(700, '02T20:00', 1.5 * HOUR),
  ];
  expect(sleepPlaces({ windows: [night(2)] }, 2 * HOUR, ride(controls))).toMatchObject([{ km: 420 }]);
});

test('what a night has no time for, the next one gets', () => {
  const timeline = ride([
    control(400, '02T03:00'),
    control(500, '02T12:00', 2.1 * HOUR),
    control(800, '03T00:00'),
    control(1000, '03T12:00', 9 * HOUR),
  ]);
  expect(sleepPlaces({ windows: [night(2), night(3)] }, 6 * HOUR, timeline)).toEqual([
    { km: 400, duration_s: 1.5 * HOUR },
    { km: 800, duration_s: 4.5 * HOUR },
  ]);
});
