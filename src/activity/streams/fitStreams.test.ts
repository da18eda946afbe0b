/*
 * Checks how the bytes of a FIT file become streams, a summary, laps, swim sets and workout steps.
 * Typically a case writes a small file in memory from rows of raw field values, runs
 * `streamsFromFit` on it and compares one part of the result. Invalid files and short timestamps
 * are spelled out byte by byte instead, while lap kinds and normalized power are tested without a
 * file. The rows hold FIT's own units, such as centimetres and milliseconds, so the expected
 * figures also pin down the conversions. The last case takes a whole generated ride and checks
 * that its figures agree with one another.
 */
import { describe, expect, test } from 'vitest';
import { generateActivity } from '../../virtual/generator/activities.ts';
import { toFit } from '../../virtual/generator/encodeFit.ts';
import { type FitField, startFitFile } from '../../virtual/generator/fitFile.ts';
import { streamsFromFit } from './fitStreams.ts';
import { lapsKind } from './laps.ts';
import { normalizedPower } from './samples.ts';

/**
 * Must stay above `FIRST_ABSOLUTE_S`, or the records would count as written before the device knew
 * the time. The handwritten bytes further down contain the same number as 0x3b9aca00.
 */
const T0 = 1_000_000_000;

/**
 * The numbers of these fields have to match `RECORD_FIELDS`, because the reader finds values by
 * number alone.
 */
const TIME: FitField = [253, 'uint32'];
const DISTANCE: FitField = [5, 'uint32'];
const LATITUDE: FitField = [0, 'sint32'];
const LONGITUDE: FitField = [1, 'sint32'];
const HEART_RATE: FitField = [3, 'uint8'];
const CADENCE: FitField = [4, 'uint8'];
const CADENCE_PART: FitField = [53, 'uint8'];
const POWER: FitField = [7, 'uint16'];
/**
 * Declared unsigned although temperatures can be negative: a row has to give -6 as the byte 250.
 */
const TEMPERATURE: FitField = [13, 'uint8'];

type Values = (number | null)[];

/**
 * Rows are written in the order given, so a case decides whether a session comes before or after
 * its records.
 */
function fitOf(...messages: [global: number, fields: FitField[], ...rows: Values[]][]): Uint8Array {
  const file = startFitFile();
  for (const [global, fields, ...rows] of messages) {
    for (const row of rows) file.message(global, fields, row);
  }
  return file.finish();
}

/** Adds a longitude to each value, because a latitude without one isn't a position. */
const recordsOf = (field: FitField, values: [second: number, value: number | null][]): Uint8Array =>
  fitOf([
    20,
    [TIME, field, LONGITUDE],
    ...values.map(([second, value]): Values => [T0 + second, value, value && 0]),
  ]);

const session = (sport: number): [number, FitField[], Values] => [18, [[5, 'enum']], [sport]];

describe('an invalid file', () => {
  // The data size is given by one byte only, so this header suits fewer than 256 bytes of records.
  const signed = (...records: number[]) =>
    Uint8Array.of(14, 32, 0, 0, records.length, 0, 0, 0, 0x2e, 0x46, 0x49, 0x54, 0, 0, ...records);
  // Eleven bytes fail the length check, and twelve zeros pass it but lack the signature. In the
  // third file, the single byte 3 is the header of a data message whose local type was never
  // defined.
  test.each([
    [new Uint8Array(11), 'not a FIT file (too short)'],
    [new Uint8Array(12), 'not a FIT file (no .FIT signature)'],
    [signed(3), 'data message for undefined local type 3'],
  ])('%#: %s', (bytes, message) => expect(() => streamsFromFit(bytes)).toThrow(message));
});

test('short timestamps and big-endian values', () => {
  // A short header keeps only the low five bits of the time. 0xa5 means local type 1 and 5 s,
  // giving T0 + 5 since those bits of T0 are zero. 0xa3 means 3, which is less than 5, so the
  // count has wrapped round and the time is T0 + 32 + 3.
  const records = [
    ...[0x40, 0, 1, 0, 20, 2, 253, 4, 0x86, 7, 2, 0x84],
    ...[0, 0x3b, 0x9a, 0xca, 0x00, 0x01, 0x2c],
    // Only the power is stored here: the time is in the header.
    ...[0x41, 0, 1, 0, 20, 1, 7, 2, 0x84],
    ...[0xa5, 0x00, 0xff],
    ...[0xa3, 0x01, 0x00],
  ];
  const header = [14, 32, 0, 0, records.length, 0, 0, 0, 0x2e, 0x46, 0x49, 0x54, 0, 0];
  const { t, pw } = streamsFromFit(Uint8Array.of(...header, ...records)).streams;
  expect({ t, pw }).toEqual({ t: [0, 5, 35], pw: [300, 255, 256] });
});

describe('gaps', () => {
  // A missing distance lies halfway between 30 m and 50 m, and the last one is held. Latitudes are
  // in units of 180° / 2³¹, so 2³⁰ is 90°. Over 25 s the gap is filled in proportion, 90 - 45 × 5
  // / 25 = 81, but over 40 s it stays null.
  test.each<[string, FitField, [number, number | null][], 'dist' | 'lat' | 'hr', Values]>([
    [
      'a track starts at 0',
      DISTANCE,
      [
        [0, null],
        [1, 3000],
        [2, null],
        [3, 5000],
        [4, null],
      ],
      'dist',
      [0, 0.03, 0.04, 0.05, 0.05],
    ],
    [
      'unless its first distance is large',
      DISTANCE,
      [
        [0, null],
        [1, 20_000],
      ],
      'dist',
      [null, 0.2],
    ],
    [
      '25 s without a position',
      LATITUDE,
      [
        [0, 2 ** 30],
        [5, null],
        [25, 2 ** 29],
      ],
      'lat',
      [90, 81, 45],
    ],
    [
      '40 s without a position',
      LATITUDE,
      [
        [0, 2 ** 30],
        [5, null],
        [40, 2 ** 29],
      ],
      'lat',
      [90, null, 45],
    ],
    [
      'a heart rate of 0',
      HEART_RATE,
      [
        [0, 0],
        [1, 120],
      ],
      'hr',
      [null, 120],
    ],
  ])('%s', (_, field, values, key, expected) => {
    expect(streamsFromFit(recordsOf(field, values)).streams[key]).toEqual(expected);
  });
});

test('cadence counts both feet on foot, and temperatures can be below zero', () => {
  const fields = [TIME, CADENCE, CADENCE_PART, TEMPERATURE];
  const read = (sport: number) =>
    streamsFromFit(fitOf(session(sport), [20, fields, [T0, 85, 64, 250], [T0 + 1, 85, null, 2]]));
  // On foot, 85 and 64/128 make 85.5 per foot, thus 171; a missing fraction counts as nothing,
  // thus 170.
  expect(read(1).streams.cad).toEqual([171, 170]);
  expect(read(2).streams.cad).toEqual([85, 85]);
  expect(read(2).summary).toMatchObject({ min_temp: -6, max_temp: 2 });
});

test('a long activity is reduced by averaging runs of samples', () => {
  const rows = Array.from({ length: 5000 }, (_, i): [number, number] => [i, i % 3]);
  const streams = streamsFromFit(recordsOf(POWER, rows), 0);
  expect(streams.records).toBe(5000);
  // Runs of three samples keep the time of their first one, and 5000 / 3 rounded up gives 1667
  // points. Each full run holds 0, 1 and 2 W, so its mean is 1, while the histogram still tells
  // the three values apart because it counts the samples before they are reduced.
  expect(streams.streams.t.slice(0, 3)).toEqual([0, 3, 6]);
  expect(streams.streams.pw).toHaveLength(1667);
  expect(streams.streams.pw?.[0]).toBe(1);
  // The last sample has no duration.
  expect(streams.hist.pw).toEqual([
    [0, 1667],
    [1, 1666],
    [2, 1666],
  ]);
});

describe('normalized power', () => {
  const steady = (seconds: number, watts: number, from = 0): [number, number][] =>
    Array.from({ length: seconds }, (_, i) => [from + i, watts]);
  // 29 s don't fill one 30 s window. The sprint lifts the result to 234 although the plain mean is
  // about 207, since high power weighs more. Neither the clock's jump nor the stop may add seconds
  // of zero power, which would pull the last two results down.
  test.each([
    ['too little power', steady(29, 200), null],
    ['an hour of 200 W', steady(3600, 200), 200],
    ['an hour with a sprint at the end', [...steady(3540, 200), ...steady(60, 600, 3540)], 234],
    ['a clock that jumps by thirty years', [...steady(60, 200), ...steady(60, 200, 1e9)], 200],
    ['a stop for coffee', [...steady(600, 150), ...steady(600, 150, 4000)], 150],
  ])('%s', (_, pairs, expected) => {
    const t = Float64Array.from(pairs, ([second]) => second);
    expect(
      normalizedPower(
        t,
        Float64Array.from(pairs, ([, watts]) => watts),
      ),
    ).toBe(expected);
  });

  test('keeps records from before the device knew the time, and drops those from another year', () => {
    // The first 20 rows get raw times 30 to 49, counted from when the device was switched on. The
    // 900 W record lies 1e9 s ahead and must vanish, leaving 20 + 30 + 30 = 80 points.
    const rows = [
      ...steady(20, 200, 30 - T0),
      ...steady(30, 200),
      [1e9, 900] as const,
      ...steady(30, 200, 30),
    ];
    const records = rows.map(([second, watts]): Values => [T0 + second, watts]);
    // The session's start, 30, is also on the device's own count and equals the raw time of the
    // first record, so the stream has to begin at 0.
    const streams = streamsFromFit(fitOf([20, [TIME, POWER], ...records], [18, [[2, 'uint32']], [30]]));
    expect(streams.summary.np_w).toBe(200);
    expect(streams.streams.t).toHaveLength(80);
    expect(streams.streams.t[0]).toBe(0);
  });
});

test('a lap without heart rates of its own gets them from its records', () => {
  const rates: Values[] = [100, 110, 120, 170, 180].map((rate, i) => [T0 + i, rate]);
  const lap: FitField[] = [
    [2, 'uint32'],
    [7, 'uint32'],
    [15, 'uint8'],
  ];
  // The first lap lasts 3000 ms and takes the rates at 0, 1 and 2 s; the 170 at 3 s already
  // belongs to the next. The second has an average of its own, so its missing maximum stays null
  // instead of becoming 180.
  const { laps } = streamsFromFit(
    fitOf([20, [TIME, HEART_RATE], ...rates], [19, lap, [T0, 3000, null], [T0 + 3, 2000, 150]]),
  );
  expect(laps.map(({ avg_hr, max_hr }) => [avg_hr, max_hr])).toEqual([
    [110, 120],
    [150, null],
  ]);
});

test('the summary of a triathlon covers the whole recording', () => {
  const fields: FitField[] = [
    [5, 'enum'],
    [8, 'uint32'],
    [9, 'uint32'],
    [16, 'uint8'],
    [17, 'uint8'],
  ];
  // Timers are in milliseconds and distances in centimetres: 1000 m + 27,000 m in 4000 s is 7 m/s.
  // Heart rates are weighted by time, (120 × 1000 + 140 × 3000) / 4000 = 135, not the plain mean
  // of 130.
  const parts: Values[] = [
    [5, 1_000_000, 100_000, 120, null],
    [2, 3_000_000, 2_700_000, 140, 90],
  ];
  const { sport, summary } = streamsFromFit(
    fitOf([20, [TIME, POWER], [T0, 1], [T0 + 1, 1]], [18, fields, ...parts]),
  );
  expect(sport.sport).toBe(18);
  expect(summary).toMatchObject({ dist_m: 28_000, timer_s: 4000, avg_speed: 7, avg_hr: 135, avg_cad: null });
});

// A short last lap doesn't spoil a row of kilometres, nor do deviations of 12 m. A single manual
// trigger outweighs equal distances.
test.each([
  ['one lap', [1000], [], null],
  ['kilometres', [1000, 1005, 995, 1012, 300], [], 'auto'],
  ['different lengths', [1200, 800, 1500], [], 'pressed'],
  ['one manual lap among kilometres', [1000, 1000, 1000], ['distance', 'manual'], 'pressed'],
])('laps: %s', (_, distances, triggers, kind) => {
  const laps = distances.map((dist_m, i) => ({ dist_m, trigger: triggers[i] ?? null }));
  expect(lapsKind(laps, false)).toBe(kind);
});

test('a pool swim is divided into sets by the rests at the wall', () => {
  const fields: FitField[] = [
    [2, 'uint32'],
    [3, 'uint32'],
    [4, 'uint32'],
    [12, 'enum'],
  ];
  let at = T0;
  // Moves `at` on with each call, so lengths must be made in the order in which they are swum. The
  // elapsed time includes the rest, the timer doesn't.
  const length = (swimS: number, restS: number, active = 1): Values => {
    at += swimS + restS;
    return [at - swimS - restS, (swimS + restS) * 1000, swimS * 1000, active];
  };
  const swum = Array.from({ length: 13 }, (_, i) => length(30, i === 8 ? 15 : 2));
  const streams = streamsFromFit(fitOf([101, fields, ...swum, length(40, 0, 0)]));
  // Rests of 2 s don't end a set, but the 15 s after the ninth length do. The second set's rest is
  // its last 2 s plus the idle length of 40 s.
  expect(streams.sets.map((set) => [set.lengths, set.dist_m, set.rest_after_s])).toEqual([
    [9, 225, 15],
    [4, 100, 42],
  ]);
  expect(streams.longest_nonstop_m).toBe(225);

  // Some devices show a rest only by the later start of the next length.
  const withoutRests = swum.map(([start, , swim, active]): Values => [start!, swim!, swim!, active!]);
  expect(streamsFromFit(fitOf([101, fields, ...withoutRests])).longest_nonstop_m).toBe(225);
});

test('each stop of a guided workout starts a new number', () => {
  const event: FitField[] = [TIME, [0, 'enum'], [1, 'enum'], [3, 'uint32']];
  const step: FitField[] = [
    [254, 'uint16'],
    [1, 'enum'],
    [2, 'uint32'],
    [7, 'enum'],
  ];
  // Step lengths are in milliseconds or centimetres, depending on how the step ends; one that ends
  // on a lap has no value, even though 0 is stored. The event at 500 s is the stop: it starts no
  // step itself, but the next one counts as workout 2.
  const bytes = fitOf(
    [20, [TIME], [T0]],
    [27, step, [0, 0, 300_000, 2], [1, 1, 40_000, 0], [2, 5, 0, 1]],
    [
      21,
      event,
      [T0, 4, 0, 0],
      [T0 + 300, 4, 0, 1],
      [T0 + 400, 4, 0, 2],
      [T0 + 500, 3, 1, 0],
      [T0 + 600, 4, 0, 0],
    ],
  );
  expect(streamsFromFit(bytes).workout_steps).toEqual([
    { workout: 1, start_s: 0, intensity: 'warmup', ends_on: 'time', value: 300 },
    { workout: 1, start_s: 300, intensity: 'active', ends_on: 'distance', value: 400 },
    { workout: 1, start_s: 400, intensity: 'rest', ends_on: 'lap', value: null },
    { workout: 2, start_s: 600, intensity: 'warmup', ends_on: 'time', value: 300 },
  ]);
});

test('a ride as written by the watch', () => {
  const ride = generateActivity('ride', 3, { minutes: 60 });
  const { summary, channels, hist, streams, laps, pauses } = streamsFromFit(toFit(ride));
  expect(channels).toEqual(['dist', 'hr', 'pw', 'cad', 'v', 'alt', 'lat', 'lon', 'temp']);
  expect(laps).toHaveLength(ride.laps.length);
  expect(streams.dist?.at(-1)).toBeCloseTo(summary.dist_m! / 1000, 1);
  const timed = hist.hr!.reduce((total, [, seconds]) => total + seconds, 0);
  expect(timed / summary.timer_s!).toBeCloseTo(1, 1);
  const paused = pauses.reduce((total, [from, to]) => total + to - from, 0);
  // Allows about a second of rounding for each pause, and one more for the totals.
  expect(Math.abs(summary.elapsed_s! - summary.timer_s! - paused)).toBeLessThan(pauses.length + 1);
});
