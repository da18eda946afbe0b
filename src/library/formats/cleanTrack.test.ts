import { expect, test } from 'vitest';
import { cleanTrack } from './cleanTrack.ts';

type Written = [second: number, latitude: number, longitude?: number];

const clean = (records: readonly Written[]) =>
  cleanTrack({
    times: records.map(([second]) => second * 1000),
    latitudes: records.map(([, latitude]) => latitude),
    longitudes: records.map(([, , longitude = 5]) => longitude),
  });
/** Seconds of the records whose position counts. */
const placedAt = (records: readonly Written[]) => {
  const { times, isPlaced } = clean(records);
  return times.filter((_, at) => isPlaced[at]).map((ms) => ms / 1000);
};

/** A run north, at about three metres a second. */
const run = (from: number, to: number, latitude = 45): Written[] =>
  Array.from({ length: to - from }, (_, i) => [from + i, latitude + (from + i) * 0.00003]);
const seconds = (from: number, to: number) => run(from, to).map(([second]) => second);

test.each<[string, Written[], number[]]>([
  ['an ordinary run', run(0, 60), seconds(0, 60)],
  [
    'two positions near 0/0',
    [...run(0, 30), [30, 0.2, 0.1], [31, 0.2, 0.1], ...run(32, 60)],
    [...seconds(0, 30), ...seconds(32, 60)],
  ],
  [
    'a position 300 m off the track',
    [...run(0, 10), [10, 45, 5.004], ...run(11, 20)],
    [...seconds(0, 10), ...seconds(11, 20)],
  ],
  ['a first position a continent away', [[0, -45], ...run(1, 20)], seconds(1, 20)],
  [
    'a position without a time a continent away',
    [...run(0, 10), [Number.NaN, -45], ...run(10, 20)],
    seconds(0, 20),
  ],
  ['a last position a continent away', [...run(0, 20), [20, -45]], seconds(0, 20)],
  [
    'thirty records where the device was last switched off',
    [...seconds(0, 30).map((second): Written => [second, 49.9]), ...run(30, 50)],
    seconds(30, 50),
  ],
  [
    'the same, and minutes until the first fix',
    [...seconds(0, 30).map((second): Written => [second, 49.9]), ...run(3000, 3020)],
    seconds(3000, 3020),
  ],
  ['a position at a time that was there before', [...run(0, 5), [4, 45.1], ...run(5, 9)], seconds(0, 9)],
  ['a flight', Array.from({ length: 50 }, (_, i) => [i, 45 + i * 0.0025]), seconds(0, 50)],
  [
    'a drawn route with made-up times',
    Array.from({ length: 50 }, (_, i) => [i, 45 + i * 0.1]),
    seconds(0, 50),
  ],
  [
    'no position at all',
    [
      [0, Number.NaN],
      [1, 91],
      [2, 0, 0],
      [3, 45, 181],
    ],
    [],
  ],
])('%s', (_, records, expected) => expect(placedAt(records)).toEqual(expected));

test('a damaged file with a few impossible positions keeps only the first', () => {
  const track = { times: [0, 1000, 2000], latitudes: [45, 45.00003, -32], longitudes: [5, 5, 5] };
  expect(cleanTrack({ ...track, isBroken: true }).isPlaced).toEqual([true, true, false]);
  const two = { times: [0, 1000], latitudes: [45, -32], longitudes: [5, 5] };
  expect(cleanTrack(two).isPlaced).toEqual([true, true]);
  expect(cleanTrack({ ...two, isBroken: true }).isPlaced.filter(Boolean)).toHaveLength(1);
});

test('records without a time stay where they are', () => {
  const records: Written[] = [
    [0, 45],
    [Number.NaN, 45.001],
    [1, 45.002],
    [Number.NaN, 45.003],
  ];
  expect(clean(records)).toEqual({
    kept: [0, 1, 2, 3],
    times: [0, Number.NaN, 1000, Number.NaN],
    isPlaced: [true, true, true, true],
  });
});

test('a second cleaning changes nothing', () => {
  const once = clean([
    [0, 45],
    ...run(4000, 4100),
    [4100, -45],
    ...run(9000, 9100),
    ...run(5400, 5500),
    [99_999, 45],
  ]);
  const twice = cleanTrack({
    times: once.times,
    latitudes: once.times.map(() => 45),
    longitudes: once.times.map(() => 5),
  });
  expect(twice.times).toEqual(once.times);
});
