/*
 * Checks the date texts and day limits under several time zones, as results that are right in one
 * zone can be a day off in another. Each test sets its zone before it touches a date.
 */
import { describe, expect, test, vi } from 'vitest';
import { localDate } from './calendarDays.ts';
import { endOfDay, fmtDate, fmtDateTime, weekdayOf } from './dates.ts';

// One zone is behind UTC and the other ahead, so a day mistaken for midnight in UTC would show as
// the day before in Honolulu.
describe.each(['Pacific/Honolulu', 'Pacific/Auckland'])('in %s', (zone) => {
  test.each([
    ['2024-05-01', '01/05/2024 00:00'],
    ['2024-05-07T09:05:59', '07/05/2024 09:05'],
    [new Date(2023, 11, 31, 23, 30), '31/12/2023 23:30'],
    ['', ''],
    ['run 1', ''],
    [Number.NaN, ''],
  ])('%s', (value, text) => {
    vi.stubEnv('TZ', zone);
    // The table's Date was made before the zone was set, so it is made again to mean 23:30 in this
    // zone.
    const written = value instanceof Date ? new Date(2023, 11, 31, 23, 30) : value;
    expect([fmtDate(written), fmtDateTime(written)]).toEqual([text.slice(0, 10), text]);
  });

  test('a day keeps its weekday', () => {
    vi.stubEnv('TZ', zone);
    expect(weekdayOf('2026-03-27')).toBe('Fri');
  });
});

test('an instant is shown in local time', () => {
  vi.stubEnv('TZ', 'Pacific/Auckland');
  expect(fmtDateTime('2024-05-07T21:05:00Z')).toBe('08/05/2024 09:05');
  expect(fmtDateTime(Date.UTC(2024, 4, 7, 21, 5))).toBe('08/05/2024 09:05');
});

// In Paris these days have 24, 23 and 25 hours, so adding a fixed 24 hours would miss the end of
// the last two.
test.each(['2026-03-28', '2026-03-29', '2026-10-25'])('%s ends at midnight, in 23 to 25 hours', (day) => {
  vi.stubEnv('TZ', 'Europe/Paris');
  const end = new Date(endOfDay(day));
  expect([localDate(end.getTime()), end.getHours(), end.getMinutes()]).toEqual([day, 23, 59]);
});
