import { expect, test } from 'vitest';
import { clockText } from './dayMinutes.ts';
import {
  addSeconds,
  clockHour,
  diffSeconds,
  fields,
  hhmm,
  hourOf,
  iso,
  ndt,
  parseIso,
  parseIso19,
  replaceHM,
} from './wallClock.ts';

test.each([
  ['2024-06-01', '2024-06-01T00:00:00'],
  [' 2024-06-01 07:30 ', '2024-06-01T07:30:00'],
  ['2024-06-01T07:30:00.5+02:00', '2024-06-01T07:30:00.500000'],
  ['2024-06-01T07:30:00.0000019', '2024-06-01T07:30:00.000001'],
  ['2024-06-01T7:30', '2024-06-01T00:00:00'],
  ['2023-13-31T24:00', '2024-02-01T00:00:00'],
  ['1969-12-31T23:59:59.25', '1969-12-31T23:59:59.250000'],
])('"%s" is read as %s', (text, written) => expect(iso(parseIso(text))).toBe(written));

test('a text that isn’t a date is quoted in the error', () => {
  expect(() => parseIso(' 2024-6-1')).toThrow("Invalid isoformat string: ' 2024-6-1'");
  expect(() => parseIso19('yesterday at about noon')).toThrow("string: 'yesterday at about '");
  expect(hhmm(parseIso19('2024-06-01T07:30:00.999999'))).toBe('07:30');
});

test('a time can be taken apart and put together', () => {
  const time = ndt(2024, 2, 29, 23, 59, 59) + 999_999;
  expect(fields(time)).toEqual({
    year: 2024,
    month: 2,
    day: 29,
    hour: 23,
    minute: 59,
    second: 59,
    microsecond: 999_999,
    weekday: 3,
  });
  expect(hhmm(time)).toBe('23:59');
  expect(iso(replaceHM(time, 7, 5))).toBe('2024-02-29T07:05:00');
  expect(diffSeconds(addSeconds(time, -86_400.5), time)).toBe(-86_400.5);
  // Half a microsecond is rounded to the even neighbour.
  expect([0.0000015, 0.0000025].map((seconds) => addSeconds(0, seconds))).toEqual([2, 2]);
});

test('each minute of the day gives the same hour, whether typed or calculated', () => {
  for (let minute = 0; minute < 1440; minute++) {
    const typed = Math.floor(minute / 60) + (minute % 60) / 60;
    expect(hourOf(ndt(2024, 6, 1, 0, minute))).toBe(typed);
    expect(clockHour(typed)).toBe(typed);
  }
  expect([-1, 24, 26].map(clockHour)).toEqual([23, 0, 2]);
  expect([23.5, 31, -2].map((hours) => clockText(hours * 60))).toEqual(['23:30', '07:00', '22:00']);
});
