import { expect, test } from 'vitest';
import { cleanRr, hrvSummary, parseHrMeasurement, pnn50 } from './hrvMeasures.ts';

const steady = (count: number, rr = 1000): number[] => Array(count).fill(rr);

test.each([
  [
    'a missed beat and noise',
    [800, 810, 1300, 790, 250, 2100, 805],
    [800, 810, 790, 805],
    { nRaw: 7, nOutOfRange: 2, nEctopic: 1, nUsed: 4, removedPct: 42.9 },
  ],
  [
    'a beat that differs too much',
    [1000, 1200, 1440, 1000],
    [1000, 1200, 1000],
    { nEctopic: 1, removedPct: 25 },
  ],
  [
    'one early beat, followed by a longer one',
    [...steady(9), 820, 1180, ...steady(9)],
    [...steady(9), 820, 1180, ...steady(9)],
    { nEctopic: 0 },
  ],
  ['a very early beat', [...steady(9), 700, 1300, ...steady(9)], steady(18), { nEctopic: 2 }],
  [
    'some seconds without contact',
    [...steady(40), ...steady(20, 480), ...steady(40)],
    steady(80),
    { nEctopic: 20 },
  ],
  ['getting up', [...steady(9), ...steady(9, 700)], [...steady(9), ...steady(9, 700)], { nEctopic: 0 }],
  ['the limits, rounded', [299.5, 300, 2000, 2000.5, 2001], [300, 300], { nOutOfRange: 2, nEctopic: 1 }],
  ['one beat', [900], [900], { nUsed: 1, removedPct: 0 }],
  ['no beat', [], [], { nRaw: 0, removedPct: 0 }],
])('cleaning %s', (_, rr, cleaned, report) => {
  expect(cleanRr(rr)).toMatchObject({ cleaned, report });
});

const nothing = { rmssdMs: null, sdnnMs: null, pnn50Pct: null, lnRmssd: null };

test.each([
  [
    [800, 810, 1300, 790, 250, 2100, 805],
    { nBeats: 4, durationS: 3.2, rmssdMs: 15.5, sdnnMs: 8.5, pnn50Pct: 0, meanHrBpm: 74.9, lnRmssd: 2.74 },
  ],
  [[1000, 1000, 1000], { rmssdMs: 0, sdnnMs: 0, pnn50Pct: 0, meanHrBpm: 60, lnRmssd: null }],
  [[900], { nBeats: 1, durationS: 0.9, meanHrBpm: 66.7, ...nothing }],
  [[], { nBeats: 0, durationS: 0, meanHrBpm: null, ...nothing }],
])('computes the measures of %j', (rr, expected) => {
  expect(hrvSummary(rr)).toMatchObject(expected);
});

test('a difference of exactly 50 ms doesn’t count', () => {
  expect(pnn50([800, 850, 901])).toBe(50);
});

test.each([
  ['plain', [0x10, 60, 0x00, 0x04, 0x00, 0x02], [1000, 500]],
  ['with a wide rate, energy and an odd end', [0x19, 60, 0, 9, 9, 0x00, 0x04, 7], [1000]],
  ['without intervals', [0x01, 60, 0, 0x00, 0x04], []],
  ['empty', [], []],
])('reads a strap’s measurement, %s', (_, bytes, expected) => {
  expect(parseHrMeasurement(new Uint8Array(bytes))).toEqual(expected);
});
