/*
 * Checks which opening-hours texts are understood and what status they give at a moment. Each text
 * goes through `parseHours`, and `openStatus` then applies the resulting rules to a time from
 * `parseIso`. The first table pairs a text with times that must be open or closed, the second
 * holds texts that must give null as a whole, and the last test covers days that may be public
 * holidays.
 */
import { expect, test } from 'vitest';
import { openStatus, parseHours } from './openingHours.ts';
import { parseIso } from './wallClock.ts';

// 1 June 2026 is a Monday, and its week has no public holidays.
test.each<[hours: string, open: string[], closed: string[]]>([
  ['Mo-Fr 08:00-18:00', ['06-05T17:59'], ['06-05T18:00', '06-06T12:00']],
  ['Fr 22:00-02:00', ['06-05T23:00', '06-06T01:59'], ['06-06T02:00', '06-05T01:00']],
  ['Su 18:00-26:00', ['06-07T23:00', '06-08T01:00'], ['06-08T02:00']],
  ['Sa - Mo 09:00 – 12:00', ['06-06T09:00', '06-08T11:00'], ['06-09T10:00']],
  [
    '08:00-12:00, 14:00-18:00; We off; Th, Sa closed',
    ['06-08T15:00'],
    ['06-08T13:00', '06-10T09:00', '06-13T09:00'],
  ],
  ['Mo-Sa 07:00-13:00; PH 08:00-19:00', ['06-08T12:00'], ['06-08T14:00', '06-07T10:00']],
  ['Mo-Sa 07:00-13:00, Su 08:00-19:00', ['06-07T18:00', '06-08T12:00'], ['06-08T14:00']],
  ['Mo-Fr 08:00-12:00, We 14:00-18:00', ['06-10T09:00', '06-10T15:00'], ['06-08T15:00']],
  ['Mo-Su 07:00-20:00; Oct-Mar 09:00-17:00', ['06-08T19:00', '03-31T16:00'], ['03-31T19:00', '10-01T08:00']],
  ['Apr 15-Oct 15: We-Su 10:00-18:00', ['04-15T12:00'], ['04-12T12:00', '06-09T12:00']],
  [
    '08:00-20:00; Dec 25 10:00-12:00; Dec 30-31,Jan 1 off',
    ['06-08T19:00', '12-25T11:00'],
    ['12-25T15:00', '12-30T12:00', '01-01T12:00'],
  ],
  [' 24/7. ', ['06-08T00:00'], []],
  ['24/7; Dec 24 off', ['06-08T00:00'], ['12-24T12:00']],
  ['10:00-10:00', ['06-11T09:00'], []],
])('%s', (text, open, closed) => {
  // If a text here stopped parsing, `openStatus` would throw on the null and fail the row.
  const hours = parseHours(text)!;
  const statusAt = (time: string) => openStatus(hours, parseIso(`2026-${time}`));
  expect(open.map(statusAt)).toEqual(open.map(() => 'open'));
  // An end is exclusive. "Fr 22:00-02:00" becomes 1320 to 120, so Saturday 01:59 (119) is still
  // inside Friday's span, and 02:00 (120) is not.
  expect(closed.map(statusAt)).toEqual(closed.map(() => 'closed'));
});

// One part that isn't understood voids the good rules beside it. "PH off" does parse, but leaves
// no rule with a weekday. In "08:00-36:00" the end wraps to 720, which is after the start at 480,
// so the span would be longer than a day.
test.each([
  '',
  'Mo-Fr',
  'PH off',
  'sunrise-sunset',
  'Mo Tu 10:00-12:00',
  'Mo-Fr 08:00-18:00; SH off',
  'Mo-Fr 08:00-18:00; Su[1] 10:00-12:00',
  'Mo-Fr 08:00-18:00 "on request"',
  'Mo-Fr 08:00+',
  'week 1-20 08:00-18:00',
  '2026 Dec 25 08:00-18:00',
  '08:00-18:00 || 09:00-12:00',
  '08:00-18:75',
  '08:00-36:00',
])('"%s" is not understood', (text) => expect(parseHours(text)).toBeNull());

test('on a possible public holiday, the status is only known if it is the same either way', () => {
  const hours = parseHours('Mo-Sa 07:00-19:00; PH 09:00-12:00')!;
  const at = (time: string) => openStatus(hours, parseIso(time));
  // Ascension Day, the 14th of July, and a bank holiday.
  expect(['2026-05-14T15:00', '2026-07-14T15:00', '2026-08-31T08:00'].map(at)).toEqual(
    Array(3).fill('unknown'),
  );
  // On the holiday, both rules are open at 10:00 and both closed at 20:00. The 15th is no possible
  // holiday, so the weekday rule decides alone.
  expect([at('2026-07-14T10:00'), at('2026-07-14T20:00'), at('2026-07-15T15:00')]).toEqual([
    'open',
    'closed',
    'open',
  ]);
  // Without a PH rule, holidays are ignored.
  expect(openStatus(parseHours('Mo-Sa 07:00-19:00')!, parseIso('2026-07-14T15:00'))).toBe('open');
});
