import { expect, test } from 'vitest';
import { fmtClock, hoursAndMinutes, roundedHours, runningClock, typedNumber } from './figures.ts';

test.each([
  [59 * 60 + 29.6, '59:30', '59:29', '59m', '59m'],
  [59 * 60 + 59, '59:59', '59:59', '59m', '1h 00m'],
  [3600 + 309, '1:05:09', '1:05:09', '1h 5m', '1h 05m'],
  [0, '0:00', '00:00', '0m', '0m'],
])('%d seconds', (seconds, ...texts) => {
  expect([fmtClock, runningClock, hoursAndMinutes, roundedHours].map((write) => write(seconds))).toEqual(
    texts,
  );
});

test.each([
  ['72,5 kg', 72.5],
  ['1,234.5', 1],
  ['km', Number.NaN],
])('"%s" typed means %d', (text, number) => expect(typedNumber(text)).toBe(number));
