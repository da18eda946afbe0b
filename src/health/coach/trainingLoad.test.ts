import { expect, test, vi } from 'vitest';
import {
  banisterTrimp,
  computeLocalSeries,
  dedupeMoves,
  type LoadMove,
  loadPerHour,
} from './trainingLoad.ts';

const NOW = new Date(2026, 5, 15, 12).getTime();
const HOUR = 3_600_000;
const DAY = 24 * HOUR;
const profile = { maxHr: 190, restHr: 50, male: true };

test.each([
  ['Cycling', 70],
  ['Indoor cycling', 55],
  ['Mountain biking', 30],
  ['Nordic walking', 9],
  ['Trail running', 40],
  ['Weight training', 15],
  ['', 30],
])('an hour of "%s" has a load of %d', (sport, load) => expect(loadPerHour(sport)).toBe(load));

test('the training impulse of a heart rate', () => {
  expect(banisterTrimp(60, 120, profile)).toBeCloseTo(60 * 0.5 * 0.64 * Math.exp(0.96));
  expect(banisterTrimp(60, 120, { ...profile, male: false })).toBeCloseTo(60 * 0.5 * 0.86 * Math.exp(0.835));
  expect(banisterTrimp(60, 230, profile)).toBe(banisterTrimp(60, 190, profile));
  expect(banisterTrimp(60, 50, profile)).toBe(0);
});

const move = (startMs: number, load: number, hr = false, durationS = 3600) => ({
  startMs,
  durationS,
  load,
  hr,
});
const minutes = (count: number) => NOW + count * 60_000;

test.each([
  ['two minutes later and lasts as long, within seconds', move(minutes(2), 9, false, 3603), [9]],
  ['half an hour later', move(minutes(30), 9), [5, 9]],
  ['nine hours later, like the ride home', move(minutes(540), 9), [5, 9]],
  ['at the same time and lasts twice as long', move(NOW, 9, false, 7200), [5, 9]],
  ['at the same time with less load', move(NOW, 4), [5]],
  ['at the same time with less load, but a heart rate', move(NOW, 4, true), [4]],
])('a possible copy that begins %s', (_, copy, loads) => {
  expect(dedupeMoves([move(NOW, 5), copy]).map(({ load }) => load)).toEqual(loads);
});

const ride = (startMs: number, changes: Partial<LoadMove> = {}): LoadMove => ({
  startMs,
  durationS: 3600,
  avgHr: 0,
  name: 'Cycling',
  ...changes,
});

test('this morning’s ride counts today', () => {
  const series = computeLocalSeries([ride(NOW)], profile, NOW);
  expect(series).toMatchObject({
    days: ['2026-06-15'],
    rampPerWeek: 0,
    hrMoves: 0,
    durationMoves: 1,
  });
  expect(series.ctl[0]).toBeCloseTo(70 * (1 - Math.exp(-1 / 42)));
  expect(series.freshness).toBeCloseTo(series.ctl[0]! - series.atl[0]!);
  expect(computeLocalSeries([ride(NOW, { durationS: 7 * 3600 })], null, NOW).freshness).toBeLessThan(-25);
});

test.each([
  ['no activity', []],
  ['one that lasts five weeks', [ride(NOW, { durationS: 35 * 86_400 })]],
  ['one without a duration', [ride(NOW, { durationS: 0 })]],
  ['one whose watch is set to next year', [ride(NOW + 300 * DAY)]],
])('%s gives only today, without any load', (_, moves) => {
  expect(computeLocalSeries(moves, null, NOW)).toMatchObject({ days: ['2026-06-15'], ctl: [0], atl: [0] });
});

test('a ride of 78 hours counts on each of its days', () => {
  const start = new Date(2026, 5, 11, 6).getTime();
  const { ctl, atl, days } = computeLocalSeries([ride(start, { durationS: 78 * 3600 })], null, NOW);
  expect(days).toEqual(['2026-06-11', '2026-06-12', '2026-06-13', '2026-06-14', '2026-06-15']);
  expect(ctl[0]).toBeCloseTo(18 * 70 * (1 - Math.exp(-1 / 42)));
  expect(atl[4]! - ctl[4]!).toBeGreaterThan(300);
});

test('the figures of intervals.icu hold for their days, and missing activities are added', () => {
  const reported = [
    { date: '2026-06-12', fitness: 49, fatigue: 55 },
    { date: '2026-06-14', fitness: 50, fatigue: 60 },
  ];
  const after = (...moves: LoadMove[]) => computeLocalSeries(moves, null, NOW, reported);
  const reportedShare = 1;
  expect(after(ride(NOW - 30 * DAY, { reportedShare }), ride(NOW - DAY, { reportedShare }))).toMatchObject({
    days: ['2026-06-12', '2026-06-14', '2026-06-15'],
    ctl: [49, 50, 50 * Math.exp(-1 / 42)],
    atl: [55, 60, 60 * Math.exp(-1 / 7)],
  });
  const oneRide = 70 * (1 - Math.exp(-1 / 7));
  expect(after(ride(NOW - DAY)).atl[1]).toBeCloseTo(60 + oneRide);
  // intervals.icu has this ride, but sent no day that could include it.
  expect(after(ride(NOW, { reportedShare })).atl[2]).toBeCloseTo(60 * Math.exp(-1 / 7) + oneRide);
});

test.each(['Europe/Paris', 'America/New_York'])(
  'each day appears once when the clocks change, in %s',
  (zone) => {
    vi.stubEnv('TZ', zone);
    const now = new Date(2026, 3, 20, 0, 30).getTime();
    const rides = Array.from({ length: 130 }, (_, day) =>
      ride(now - day * DAY, { avgHr: day % 2 ? 140 : 0 }),
    );
    const { days, ctl, rampPerWeek, hrMoves, durationMoves } = computeLocalSeries(rides, profile, now);
    expect([days.length, new Set(days).size, days[0], days.at(-1)]).toEqual([
      120,
      120,
      '2025-12-22',
      '2026-04-20',
    ]);
    expect(hrMoves + durationMoves).toBe(121);
    expect(rampPerWeek).toBeCloseTo(Math.max(...ctl.slice(-28).map((value, i) => value - ctl[92 + i - 7]!)));
    vi.unstubAllEnvs();
  },
);
