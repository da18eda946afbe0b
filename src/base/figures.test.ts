import { expect, test } from 'vitest';
import {
  asTyped,
  fmtClock,
  hoursAndMinutes,
  kilometres,
  runningClock,
  sizeText,
  typedHours,
  typedMinutes,
  typedNumber,
  typedPlainly,
  typedSeconds,
  ungrouped,
  written,
} from './figures.ts';
import { speakFrench } from './language.ts';

test.each([
  [59 * 60 + 29.6, '59:30', '59:29', '59\u00a0min'],
  [59 * 60 + 59, '59:59', '59:59', '59\u00a0min'],
  [3600 + 309, '1:05:09', '1:05:09', '1h\u00a05m'],
  [0, '0:00', '00:00', '0\u00a0min'],
  [59 * 60 + 59.6, '1:00:00', '59:59', '1h'],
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
  ['3,000', 3000],
  ['12.500 km', 12_500],
  ['1 234,5', 1234.5],
  ['1,234.5', 1234.5],
  ['1,5', 1.5],
])('"%s" typed for an amount in thousands means %d', (text, number) =>
  expect(typedNumber(ungrouped(text))).toBe(number),
);

test.each([
  // Typed for hours, minutes and seconds.
  ['90', 90, 90, 90],
  ['2h30', 2.5, 150, 9000],
  ['2H 05', 2 + 5 / 60, 125, 7500],
  ['1 h', 1, 60, 3600],
  ['1,5 h', 1.5, 90, 5400],
  ['1 000 h', 1000, 60_000, 3_600_000],
  ['45 min', 0.75, 45, 2700],
  ['30s', 30 / 3600, 0.5, 30],
  ['1h2m30s', 3750 / 3600, 62.5, 3750],
  ['4:30', 4.5, 4.5, 270],
  ['4:', 4, 4, 240],
  ['1:02:30', 3750 / 3600, 62.5, 3750],
  ['4\'30"', 0.075, 4.5, 270],
  ['4’30', 0.075, 4.5, 270],
  ...['', '-5', '2h75', '4:75', '4’5x', '30s 2h', '2 jours', '1h 1h', '4 30 h', '4 30', '10.30.5'].map(
    (text) => [text, Number.NaN, Number.NaN, Number.NaN] as const,
  ),
] as const)('the duration "%s"', (text, hours, minutes, seconds) => {
  const read = [typedHours, typedMinutes, typedSeconds].map((typed) => typed(text));
  expect(read.map((value) => value.toFixed(9))).toEqual(
    [hours, minutes, seconds].map((value) => value.toFixed(9)),
  );
});

test.each([
  ['12 km', 12],
  ['4:30', Number.NaN],
  ['2h30', Number.NaN],
])('"%s" typed where no duration is expected is %d', (text, number) =>
  expect(typedPlainly(text)).toBe(number),
);

test('numbers are written the way the reader writes them', () => {
  const all = () => [
    written(1234567.85, 1),
    written(-999.95, 1),
    kilometres(49_250, 2),
    hoursAndMinutes(3900),
    sizeText(4.25e6),
  ];
  expect(all()).toEqual(['1,234,567.9', '-999.9', '49.25\u00a0km', '1h\u00a05m', '4.3 MB']);
  speakFrench(true);
  const french = all().map((text) => text.replace(/[\u202f\u00a0]/g, '_'));
  const typed = asTyped(72.5);
  speakFrench(false);
  expect([typed, typedNumber(typed)]).toEqual(['72,5', 72.5]);
  expect(french).toEqual(['1_234_567,9', '-999,9', '49,25_km', '1_h_05', '4,3 Mo']);
});
