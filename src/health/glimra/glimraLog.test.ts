/*
 * Checks how the log changes with each action and what a summary derives from it. Actions are
 * replayed on an empty log from a fixed moment, so timestamps can be compared exactly. The summary
 * tests build their stores by hand instead, to place entries and fasts right at the edges of days.
 */
import { expect, test, vi } from 'vitest';
import { DAY_MS } from '../../base/calendarDays.ts';
import {
  applyLog,
  EMPTY_LOG,
  type GlimraEntry,
  type GlimraLogAction,
  type GlimraStore,
} from './glimraLog.ts';
import { glimraSummary } from './glimraSummary.ts';

/**
 * Noon in local time, so that an hour earlier is still 15 June.
 */
const NOW = new Date(2026, 5, 15, 12).getTime();
const HOUR = 3_600_000;

/**
 * Each action happens 1 ms after the one before it, so an offset from NOW tells which action set a
 * time.
 */
const after = (...actions: GlimraLogAction[]) =>
  actions.reduce((log, action, i) => applyLog(log, action, NOW + i), EMPTY_LOG);

// Covers defaults, rounding and the type of a drink: the coffee flag wins over a volume, and a
// volume makes it water.
test.each<[GlimraLogAction, Partial<GlimraEntry>]>([
  [{ type: 'water' }, { type: 'water', volumeMl: 250 }],
  [{ type: 'water', volumeMl: 249.5 }, { volumeMl: 250 }],
  [
    { type: 'meal', kcal: 12.4 },
    { name: 'Meal', kcal: 12, fat: 0 },
  ],
  [{ type: 'drink' }, { type: 'drink', name: 'Drink', volumeMl: 0 }],
  [
    { type: 'drink', volumeMl: 330 },
    { type: 'water', volumeMl: 330 },
  ],
  [
    { type: 'drink', volumeMl: 30, isCoffee: true },
    { type: 'coffee', volumeMl: 30 },
  ],
])('%j adds an entry', (action, entry) =>
  expect(after(action).entries).toEqual([expect.objectContaining({ ts: NOW, ...entry })]),
);

test('a fast ends with the next fast, with a meal that breaks it, and on request', () => {
  const fast = { type: 'fast-start' } as const;
  const ends = (...actions: GlimraLogAction[]) =>
    after(...actions).fasts.map(({ end }) => (end === null ? null : end - NOW));
  // The second start closes the first fast at its own time, NOW + 1, and leaves one open.
  expect(ends(fast, fast)).toEqual([1, null]);
  expect(ends(fast, { type: 'meal' }, { type: 'drink' })).toEqual([null]);
  expect(ends(fast, { type: 'meal', breaksFast: true })).toEqual([1]);
  // The drink has already ended the fast at 1, so the later request finds none open and doesn't
  // move the end to 2.
  expect(ends(fast, { type: 'drink', breaksFast: true }, { type: 'fast-end' })).toEqual([1]);
});

test('the last coffee can be removed, and stays removed on other devices', () => {
  const entry = (uid: string | undefined, type: string) => ({ uid, type, ts: NOW, name: type });
  const log = { ...EMPTY_LOG, entries: [entry('a', 'coffee'), entry('b', 'coffee'), entry('c', 'meal')] };
  const undone = applyLog(log, { type: 'coffee-undo' }, NOW);
  // "b" goes although the meal was logged after it. Its uid is kept in `deleted`, by which a merge
  // recognises it.
  expect([undone.entries.map(({ uid }) => uid), undone.deleted]).toEqual([['a', 'c'], ['b']]);
  // An entry without a uid leaves no trace in `deleted`.
  expect(after({ type: 'coffee' }, { type: 'coffee-undo' })).toEqual(EMPTY_LOG);
});

test('a summary covers fourteen whole days', () => {
  const at = (ts: number, volumeMl: number): GlimraEntry => ({
    ts,
    type: 'water',
    name: 'Water',
    volumeMl,
  });
  // 15 June minus 13 days is 2 June: its midnight still counts, and the millisecond before is left
  // out.
  const entries = [
    at(NOW, 1000),
    at(NOW - HOUR, 234),
    at(NOW - DAY_MS, 500),
    at(new Date(2026, 5, 2).getTime(), 10),
    at(new Date(2026, 5, 2).getTime() - 1, 90),
  ];
  const { today, days } = glimraSummary({ ...EMPTY_LOG, entries }, NOW);
  expect(today).toEqual({
    kcal: 0,
    coffees: 0,
    waterMl: 1234,
    fastActive: false,
    fastStart: null,
    fastGoalHours: 16,
  });
  // Days without entries are absent, and 1234 ml becomes 1.23 l.
  expect(days.map(({ date, waterL }) => [date, waterL])).toEqual([
    ['2026-06-02', 0.01],
    ['2026-06-14', 0.5],
    ['2026-06-15', 1.23],
  ]);
});

// Paris loses an hour on 29 March 2026, while Honolulu never changes its clocks.
test.each(['Europe/Paris', 'Pacific/Honolulu'])(
  'a streak counts each day once when the clocks change, in %s',
  (zone) => {
    vi.stubEnv('TZ', zone);
    const noon = (day: number) => new Date(2026, 2, day, 12).getTime();
    const fast = (day: number) => ({ start: noon(day) - 16.34 * HOUR, end: noon(day), goalHours: 16 });
    const streak = (days: number[], running = false) => {
      const fasts: GlimraStore['fasts'] = days.map(fast);
      const open = { start: noon(31), end: null, goalHours: 18 };
      return glimraSummary({ ...EMPTY_LOG, fasts: running ? [...fasts, open] : fasts }, noon(31) + HOUR);
    };
    // The 27th is missing, so counting back from the 31st stops after four days. 16.34 hours round
    // to 16.3.
    expect(streak([26, 28, 29, 30, 31])).toMatchObject({ streakDays: 4, averageFastHours: 16.3 });
    // Counting starts today, the 31st, on which no fast ended.
    expect(streak([29, 30])).toMatchObject({ streakDays: 0 });
    // The open fast fills in for the 31st, and its goal replaces the default of 16.
    expect(streak([29, 30], true)).toMatchObject({
      streakDays: 3,
      today: { fastActive: true, fastGoalHours: 18 },
    });
    expect(streak([])).toMatchObject({ streakDays: 0, averageFastHours: 0 });
    vi.unstubAllEnvs();
  },
);
