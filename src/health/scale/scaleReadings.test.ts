import { describe, expect, test } from 'vitest';
import { estimateBodyComp } from './bodyComposition.ts';
import { decodeScale, type ScaleReading } from './scaleAdvert.ts';
import { Settle } from './settle.ts';

const hex = (weight: string, impedance: string, final: string) =>
  `01112233445566AABBCC${weight}${impedance}${final}01020304`;

test.each([
  ['locked', hex('1c1b01', '0002', '01'), { weightKg: 72.476, impedanceOhm: 512, final: true }],
  ['locked, with shoes on', hex('1C1B01', '0000', '01'), { impedanceOhm: null, final: true }],
  ['still measuring', hex('1C1B01', '0002', '02'), { impedanceOhm: null, final: false }],
  ['too short', hex('1C1B01', '0002', '01').slice(2), null],
  ['too long', `${hex('1C1B01', '0002', '01')}00`, null],
  ['of another type', `02${hex('1C1B01', '0002', '01').slice(2)}`, null],
  ['not hex', hex('1C1B0x', '0002', '01'), null],
])('an advertisement %s', (_, text, expected) => {
  const reading = decodeScale(text);
  if (expected) expect(reading).toMatchObject({ address: '66:55:44:33:22:11', ...expected });
  else expect(reading).toBeNull();
});

describe('each time on the scale gives one weigh-in', () => {
  const locked = (weightKg: number) => ({ address: '', weightKg, impedanceOhm: 500, final: true });
  const moving = (weightKg: number) => ({ ...locked(weightKg), final: false });
  /** One reading a second. */
  const from = (second: number, readings: ScaleReading[]) =>
    readings.map((reading, i) => ({ reading, second: second + i }));
  const same = [locked(72.4), locked(72.404), locked(72.396)];

  test.each([
    ['on the third equal reading, and only once', from(0, [...same, locked(72.4)]), [2]],
    ['after the last change', from(0, [72.4, 72.41, 72.41, 72.41].map(locked)), [3]],
    ['again after the person stepped off', from(0, [...same, moving(4.9), ...same]), [2, 6]],
    ['not again after a slight wobble', from(0, [...same, moving(5), ...same]), [2]],
    ['again after 15 s of silence', [...from(0, same), ...from(17, same)], [2, 19]],
    ['not again after 14 s', [...from(0, same), ...from(16, same)], [2]],
  ])('%s', (_, readings, weighIns) => {
    const settle = new Settle();
    const found = readings.filter(({ reading, second }) => settle.feed(reading, second));
    expect(found.map(({ second }) => second)).toEqual(weighIns);
  });
});

test.each([
  ['a man', [80, 500, 180, 'male', 0], { fatPct: 22.2, fatFreeKg: 62.24, waterKg: 44.54, waterPct: 55.7 }],
  ['a man, corrected', [80, 500, 180, 'M', -3], { fatPct: 19.2, fatFreeKg: 62.24 }],
  ['a woman', [60, 600, 165, 'f', 0], { fatPct: 26.7, fatFreeKg: 43.98, waterKg: 30.62, waterPct: 51 }],
  ['an offset far too large', [60, 600, 165, 'F', -90], { fatPct: 0 }],
  ['no height', [60, 600, 0, 'F', 0], null],
  ['no sex', [60, 600, 165, '', 0], null],
] satisfies [string, Parameters<typeof estimateBodyComp>, object | null][])(
  'body composition of %s',
  (_, input, expected) => {
    const composition = estimateBodyComp(...input);
    if (expected) expect(composition).toMatchObject(expected);
    else expect(composition).toBeNull();
  },
);
