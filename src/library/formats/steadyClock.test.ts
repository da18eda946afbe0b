/*
 * Runs `steadyClock` on a table of recordings whose clocks went wrong or only look odd. A row
 * holds its title, the times as written and the times expected, all in seconds, and one shared
 * body converts them. Rows differ in how many records a wrong clock wrote, because that decides
 * whether they are dropped or moved.
 */
import { expect, test } from 'vitest';
import { steadyClock } from './steadyClock.ts';

/**
 * Two days are within the longest pause, so they stay when more records follow, but a lone last
 * record that far off is dropped.
 */
const DAY = 86_400;
/**
 * `to` is left out: `seconds(50, 70)` ends at 69.
 */
const seconds = (from: number, to: number) => Array.from({ length: to - from }, (_, i) => from + i);

// Times near 1e9 lie in 2001 and count as known, while small ones lie in 1970. So ten late records
// outweigh ninety early ones, which move to end a second before them. For the clock set back by an
// hour, the longer stretch from 3600 wins: 7200 and 7201 shift by 3600 - 1 - 7201 = -3602, to 3598
// and 3599.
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
  ['records without a time at the end', [...seconds(5000, 5040), ...Array(30).fill(0)], seconds(5000, 5040)],
  ['some records from another week', [...seconds(0, 40), ...seconds(9e6, 9e6 + 5)], seconds(0, 40)],
  [
    'the right time only at the end of a long recording',
    [...seconds(0, 90), ...seconds(1e9, 1e9 + 10)],
    seconds(1e9 - 90, 1e9 + 10),
  ],
  ['a last time in another century', [10, 11, 12, 13, 2e9], [10, 11, 12, 13]],
  ['a last time from before the clock was set', [5000, 5001, 5002, 7], [5000, 5001, 5002]],
  ['two records in the wrong order', [12, 11, 13, 14], [11, 12, 13, 14]],
  [
    'a clock that was an hour ahead for a while, after a pause',
    [10, 11, 5000, 5001, 5002, 5003, 5004, 5005, 1400, 1401, 1402, 1403, 1404, 1405],
    [10, 11, 1394, 1395, 1396, 1397, 1398, 1399, 1400, 1401, 1402, 1403, 1404, 1405],
  ],
  [
    'the same, and the right year only after that',
    [10, 11, 5000, 5001, 5002, 5003, 5004, 5005, 1400, 1401, 1402, 1403, 1404, 1405].concat(
      [0, 1, 2, 3, 4, 5].map((second) => 1e9 + second),
    ),
    [10, 11, 1394, 1395, 1396, 1397, 1398, 1399, 1400, 1401, 1402, 1403, 1404, 1405]
      .concat([1406, 1407, 1408, 1409, 1410, 1411])
      .map((second) => second + 1e9 - 1406),
  ],
  [
    'some records from later that day, with no room for them',
    [...seconds(0, 40), ...seconds(50_000, 50_020), ...seconds(50, 70)],
    [...seconds(0, 40), ...seconds(50, 70)],
  ],
  [
    'some records from earlier that day',
    [...seconds(50_000, 50_200), ...seconds(40_000, 40_008), ...seconds(50_210, 50_250)],
    [...seconds(50_000, 50_200), ...seconds(50_210, 50_250)],
  ],
  ['one record every hour', [0, 3600, 7200, 10_800], [0, 3600, 7200, 10_800]],
])('%s', (_, written, steady) => {
  // Inside this callback `seconds` is one number and hides the helper above. Only the times are
  // compared, not which records were kept.
  const { times } = steadyClock(written.map((seconds) => seconds * 1000));
  expect(times.map((ms) => ms / 1000)).toEqual(steady);
});
