/*
 * Checks how steps, calories and recoveries are decoded from a watch's bytes, stored for each
 * watch and summed up by week. The decoding tests build an object byte by byte, while the storage
 * tests merge readings under different watch ids and load the combined result. A new test phone is
 * installed before each test, and its preferences can be made to fail.
 */
import { beforeEach, expect, test } from 'vitest';
import { bytesToBase64 } from '../../base/bytes.ts';
import { installTestPhone } from '../../phone/test/testPhone.ts';
import {
  loadWatchActivity,
  loadWatchRecovery,
  loadWatchSteps,
  mergeWatchActivity,
  mergeWatchSteps,
  weekSteps,
} from './dailySteps.ts';
import { decodeWatchSteps } from './readDailySteps.ts';

beforeEach(() => void installTestPhone());

const MAGIC = [...'SBEM0102'].map((letter) => letter.charCodeAt(0));
const low = (value: number) => [value & 255, (value >> 8) & 255];

/**
 * Puts the magic at byte 6 unless head says otherwise. An entry is an id, a length and the
 * payload; the ids 302 and 304 don't fit into one byte, so 255 comes first and two bytes follow.
 */
function dailyObject({ head = [0, 0, 0, 0, 9, 9], stepBytes = 120 } = {}) {
  // Four bytes per value, low byte first: the value at byte 4 is 11 and the one at byte 116 is 39.
  const steps = Array.from({ length: stepBytes }, (_, at) => (at % 4 === 0 ? 10 + at / 4 : 0));
  // The first of the 30 values has all bits set and must give no day, hence the 29 days expected
  // below.
  steps.splice(0, 4, 255, 255, 255, 255);
  const time = [...'2026-03-04T09:52:10'].map((letter) => letter.charCodeAt(0));
  return bytesToBase64(
    Uint8Array.from([
      ...head,
      ...MAGIC,
      ...[146, 6, ...low(40), ...low(32), ...low(8)],
      ...[148, 4, ...low(2100), ...low(0)],
      ...[255, ...low(302), stepBytes, ...steps],
      ...[255, ...low(304), time.length + 1, ...time, 0],
    ]),
  );
}

test('days are counted back from the watch’s own date', () => {
  const reading = decodeWatchSteps(dailyObject())!;
  expect(reading.days).toHaveLength(29);
  expect(reading.days[0]).toEqual({ date: '2026-02-04', steps: 11, today: false });
  expect(reading.days.at(-1)).toEqual({ date: '2026-03-04', steps: 39, today: true });
  expect(reading.activity).toEqual([
    { date: '2026-03-03', kcal: 2100, today: false },
    { date: '2026-03-04', kcal: 0, today: true },
  ]);
  expect(reading.recovery).toEqual({ time: '2026-03-04T09:45', hours: 3, peak: 15, spanHours: 0.75 });
});

test.each([
  ['the magic comes too early', { head: [0, 0, 0, 0] }],
  ['the word before it isn’t 0', { head: [0, 1, 0, 0, 9, 9] }],
  ['days are missing', { stepBytes: 116 }],
])('nothing is read if %s', (_, fault) => expect(decodeWatchSteps(dailyObject(fault))).toBeNull());

const day = (date: string, steps: number) => ({ date, steps, today: false });
const recovery = (time: string, hours: number) => ({ time, hours, peak: hours, spanHours: 1 });

test('each day shows the watch that counted most, and recovery comes from the one worn last', async () => {
  await mergeWatchSteps([day('2026-03-01', 30000), day('2026-03-04', 8000)], 'old');
  await mergeWatchActivity({ activity: [], recovery: recovery('2026-03-01T20:00', 60) }, 'old');
  // On a plain object this id would set the prototype instead of adding a key, and the watch's
  // values would be lost.
  await mergeWatchSteps([day('2026-03-04', 12000)], '__proto__');
  await mergeWatchActivity({ activity: [], recovery: recovery('2026-03-04T08:00', 5) }, '__proto__');
  expect(await loadWatchSteps()).toEqual([
    { date: '2026-03-01', steps: 30000 },
    { date: '2026-03-04', steps: 12000 },
  ]);
  expect(await loadWatchRecovery()).toMatchObject({ hours: 5 });
  // A lower count for the same watch and day replaces 12000, so the other watch's 8000 is now the
  // largest.
  await mergeWatchSteps([day('2026-03-04', 4000)], '__proto__');
  expect((await loadWatchSteps()).at(-1)).toEqual({ date: '2026-03-04', steps: 8000 });
});

test('if the storage can’t be read, no day is lost', async () => {
  const phone = installTestPhone();
  await mergeWatchSteps([day('2026-03-01', 5000), day('2026-03-02', 6000)], 'watch');
  await mergeWatchActivity({ activity: [], recovery: recovery('2026-03-02T08:00', 5) }, 'watch');
  // Only reads fail from here on. A merge that took this for an empty storage would go on and
  // overwrite the days.
  phone.preferences.fail = (operation) => operation === 'getItem';
  await mergeWatchSteps([day('2026-03-03', 7000)], 'watch').catch(() => {});
  await mergeWatchActivity({ activity: [], recovery: null }, 'watch').catch(() => {});
  phone.preferences.fail = false;
  expect((await loadWatchSteps()).map(({ date }) => date.slice(-2))).toEqual(['01', '02']);
  expect(await loadWatchRecovery()).toMatchObject({ hours: 5 });
});

test('values from before the app distinguished watches are kept', async () => {
  const phone = installTestPhone();
  // The second entry has neither a text date nor kcal and must be dropped when the list is taken
  // over.
  await phone.preferences.setItem('health.watchActivity', '[{"date":"2026-03-01","kcal":900},{"date":3}]');
  await mergeWatchActivity({ activity: [{ date: '2026-03-02', kcal: 700, today: true }], recovery: null });
  expect(await loadWatchActivity()).toEqual([
    { date: '2026-03-01', kcal: 900 },
    { date: '2026-03-02', kcal: 700 },
  ]);
});

test('a week starts on Monday, and future days have no value', () => {
  const wednesday = new Date(2026, 2, 4, 23, 30).getTime();
  // Tuesday has no row and gives -1, Wednesday's 0 stays a real value, and Thursday's 9 lies in
  // the future.
  const week = weekSteps([day('2026-03-02', 5000), day('2026-03-04', 0), day('2026-03-05', 9)], wednesday);
  expect(week.days.map(({ steps }) => steps)).toEqual([5000, -1, 0, -1, -1, -1, -1]);
  expect(week).toMatchObject({ total: 5000, max: 5000 });
});
