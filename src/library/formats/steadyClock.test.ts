import { expect, test } from 'vitest';
import { steadyClock } from './steadyClock.ts';

const DAY = 86_400;

test.each<[string, number[], number[]]>([
  ['an ordinary recording', [10, 11, 12, 13], [10, 11, 12, 13]],
  ['one time far ahead', [10, 11, 900_000, 13, 14], [10, 11, 13, 14]],
  ['one time far back', [5000, 5001, 7, 5003, 5004], [5000, 5001, 5003, 5004]],
  ['a step back by four seconds', [10, 11, 12, 8, 9, 10, 13, 14], [10, 11, 12, 13, 14]],
  ['a pause of two days', [10, 11, 2 * DAY, 2 * DAY + 1], [10, 11, 2 * DAY, 2 * DAY + 1]],
  ['a first time that is an hour off', [10, 3700, 3701, 3702], [3700, 3701, 3702]],
  ['a last time that is two days off', [10, 11, 12, 2 * DAY], [10, 11, 12]],
  ['a clock that was set to the right year', [5, 6, 1e9, 1e9 + 1], [1e9 - 2, 1e9 - 1, 1e9, 1e9 + 1]],
  [
    'a clock that was set back by an hour',
    [7200, 7201, 3600, 3601, 3602, 3603, 3604, 3605],
    [3598, 3599, 3600, 3601, 3602, 3603, 3604, 3605],
  ],
])('%s', (_, written, steady) => {
  const { times } = steadyClock(written.length, (i) => written[i]! * 1000);
  expect(times.map((ms) => ms / 1000)).toEqual(steady);
});
