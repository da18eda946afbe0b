import { expect, test } from 'vitest';
import {
  asTyped,
  fmtClock,
  hoursAndMinutes,
  kilometres,
  runningClock,
  sizeText,
  typedMinutes,
  typedNumber,
  written,
} from './figures.ts';
import { speakFrench } from './language.ts';

test.each([
  [59 * 60 + 29.6, '59:30', '59:29', '59m'],
  [59 * 60 + 59, '59:59', '59:59', '59m'],
  [3600 + 309, '1:05:09', '1:05:09', '1h 5m'],
  [0, '0:00', '00:00', '0m'],
])('%d seconds', (seconds, ...texts) => {
  expect([fmtClock, runningClock, hoursAndMinutes].map((write) => write(seconds))).toEqual(texts);
});

test.each([
  ['72,5 kg', 72.5],
  ['1,234.5', 1],
  ['1\u202f000 km', 1000],
  ['km', Number.NaN],
  ['1e999', Number.NaN],
])('"%s" typed means %d', (text, number) => expect(typedNumber(text)).toBe(number));

test.each([
  ['4:30', 4.5],
  ['4:', 4],
  ['4\'30"', 4.5],
  ['4’5x', Number.NaN],
  ['4,5', 4.5],
  ['4:75', Number.NaN],
  ['1:02:03', Number.NaN],
])('%s typed for minutes means %d', (text, minutes) => expect(typedMinutes(text)).toBe(minutes));

test('figures are written as the reader writes them', () => {
  const all = () => [
    written(1234567.85, 1),
    written(-999.95, 1),
    kilometres(49_250, 2),
    hoursAndMinutes(3900),
    sizeText(4.25e6),
  ];
  expect(all()).toEqual(['1,234,567.9', '-999.9', '49.25 km', '1h 5m', '4.3 MB']);
  speakFrench(true);
  const french = all().map((text) => text.replace(/[\u202f\u00a0]/g, '_'));
  const typed = asTyped(72.5);
  speakFrench(false);
  expect([typed, typedNumber(typed)]).toEqual(['72,5', 72.5]);
  expect(french).toEqual(['1_234_567,9', '-999,9', '49,25 km', '1_h_05', '4,3 Mo']);
});
