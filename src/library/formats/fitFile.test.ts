/*
 * Checks how `readFitFile` copes with what devices really write: late positions, wrong clocks,
 * restarted distances, damaged bytes and files that break off. Each test writes its FIT file in
 * memory, message by message, and compares the result with numbers that follow from the input.
 * `read` covers complete files with records, sessions and stops; `truncated` makes files without a
 * valid end. Times are given relative to `T0`, so that expected values stay small.
 */
import { expect, test } from 'vitest';
import { type FitField, startFitFile } from '../../virtual/generator/fitFile.ts';
import { readFitFile } from './fitFile.ts';
import { column } from './fitMessages.ts';

/**
 * In FIT seconds. It is far enough above 0x10000000 to count as an absolute time, whereas 30 years
 * earlier, 53,920,000, lies below that limit.
 */
const T0 = 1_000_000_000;
const YEAR = 31_536_000;

type Written = [second: number, metres: number | null, latitude: number | null, heartRate?: number];
interface WrittenSession {
  start: number;
  elapsed?: number;
  timer?: number;
  metres?: number;
}

/**
 * These fields take 17 bytes, so a message with its header byte has 18. Tests below that cut or
 * damage bytes depend on that size.
 */
const RECORD: FitField[] = [
  [253, 'uint32'],
  [5, 'uint32'],
  [0, 'sint32'],
  [1, 'sint32'],
  [3, 'uint8'],
];
const SESSION: FitField[] = [
  [2, 'uint32'],
  [7, 'uint32'],
  [8, 'uint32'],
  [9, 'uint32'],
];
/**
 * Keeps a missing value as null but a 0 as 0, since the two mean different things to the reader.
 */
const times = (value: number | null | undefined, factor: number) => (value == null ? null : value * factor);

/** Seconds count from T0. */
function read(
  records: readonly Written[],
  sessions: readonly WrittenSession[],
  stops: readonly [number, number][] = [],
) {
  const file = startFitFile();
  const event = (second: number, type: number) =>
    file.message(
      21,
      [
        [253, 'uint32'],
        [0, 'enum'],
        [1, 'enum'],
      ],
      [T0 + second, 0, type],
    );
  // Stops are written ahead of all records, so their place among the records can be told from
  // their times alone.
  for (const [from, to] of stops) {
    event(from, 1);
    event(to, 0);
  }
  for (const [second, metres, latitude, heartRate = null] of records) {
    // The same number serves as latitude and longitude.
    const semicircles = times(latitude, 2 ** 31 / 180);
    file.message(20, RECORD, [T0 + second, times(metres, 100), semicircles, semicircles, heartRate]);
  }
  for (const { start, elapsed, timer, metres } of sessions)
    file.message(18, SESSION, [T0 + start, times(elapsed, 1000), times(timer, 1000), times(metres, 100)]);
  const { start, session, records: table } = readFitFile(file.finish());
  // Back in seconds and metres from `T0`, the units of the input. `places` counts the records that
  // kept a position.
  return {
    startS: start - T0,
    elapsedS: session.elapsed! / 1000,
    timerS: session.timer! / 1000,
    metres: session.distance! / 100,
    hr: session.hr,
    times: [...column(table, 'time', 1, T0)],
    distances: [...column(table, 'distance', 100)],
    places: [...column(table, 'lat')].filter((value) => !Number.isNaN(value)).length,
  };
}

/** Northward, at three metres a second. */
const run = (from: number, to: number, startM = 0): Written[] =>
  Array.from({ length: to - from }, (_, i) => [from + i, startM + i * 3, 45 + (from + i) * 0.00003, 150]);

test('a late first position doesn’t make the start late', () => {
  const records = run(0, 60).map((record, i): Written => (i < 40 ? [record[0], record[1], null] : record));
  // Seconds 0 to 19 have no position and the first one comes at second 3000, yet the session's
  // start of −5 has to win.
  const file = read(
    [...records.slice(0, 20), ...run(3000, 3060, 60)],
    [{ start: -5, elapsed: 3070, timer: 80 }],
  );
  expect(file).toMatchObject({ startS: -5, elapsedS: 3070, timerS: 80, places: 60 });
});

test('a device that recorded nothing before its first position still gives its true start', () => {
  expect(read(run(2000, 2060), [{ start: 0, elapsed: 2060 }])).toMatchObject({ startS: 0, elapsedS: 2060 });
});

test('time and distance continue from sport to sport in a triathlon', () => {
  // Each part's distances restart at 0 and end at 57 m.
  const file = read(
    [...run(0, 20), ...run(20, 40), ...run(40, 60)],
    [
      // The first part claims a later start than its own records.
      { start: 10, elapsed: 20, timer: 20, metres: 60 },
      { start: 20, elapsed: 20, timer: 20, metres: 60 },
      { start: 40, elapsed: 20, timer: 20, metres: 60 },
    ],
  );
  expect(file).toMatchObject({ startS: 0, elapsedS: 59, timerS: 60, metres: 180 });
  expect(file.distances.filter((metres, i) => metres < (file.distances[i - 1] ?? 0))).toEqual([]);
  // The parts are joined end to end, 57 + 57 + 57 = 171 m, while the total comes from the
  // sessions: 3 × 60 = 180 m.
  expect(file.distances.at(-1)).toBe(3 * 57);
});

// The record from 30 years later has to go, leaving 60 of 61. A record with an impossible distance
// stays, and the total is still 59 × 3 = 177 m.
test.each([
  ['a last time in another year', [...run(0, 60), [30 * YEAR, 180, 45]] as Written[], 60],
  ...[0, 40_000_000].map((metres): [string, Written[], number] => [
    `a distance of ${metres} m in between`,
    run(0, 60).map((record, i): Written => (i === 30 ? [30, metres, record[2]] : record)),
    60,
  ]),
])('%s changes nothing else', (_, records, count) => {
  const file = read(records, [{ start: 0 }]);
  expect(file).toMatchObject({ startS: 0, elapsedS: 59, metres: 177 });
  expect(file.times).toHaveLength(count);
});

test('session values that are too high for the records don’t count', () => {
  // The records span 59 s and 177 m. An elapsed time of 60 s is plausible and stays; the timer is
  // limited to it, and the distance falls back to the records.
  const file = read(run(0, 60), [{ start: 0, elapsed: 60, timer: 5000, metres: 40_000 }]);
  expect(file).toMatchObject({ elapsedS: 60, timerS: 60, metres: 177 });
});

/**
 * A file whose device lost power. It doesn't say where the messages end, and other bytes from the memory follow them.
 */
const truncated = (records: readonly Written[], tail: Uint8Array) => {
  const file = startFitFile();
  for (const [second, metres, latitude, heartRate = null] of records) {
    const semicircles = times(latitude, 2 ** 31 / 180);
    file.message(20, RECORD, [T0 + second, times(metres, 100), semicircles, semicircles, heartRate]);
  }
  // Drops the checksum, then clears the header's data size, as neither is known before a recording
  // ends.
  const bytes = file.finish().subarray(0, -2);
  bytes.fill(0, 4, 8);
  return Uint8Array.of(...bytes, ...tail);
};

test.each([0, 1, 7])(
  'what follows a truncated recording doesn’t count, even if it starts %d bytes into a message',
  (cut) => {
    // 60 records: the last is at second 59 and 177 m.
    const own = run(0, 60);
    // The last record’s heart rate may be one of the other bytes.
    own[59]![3] = 185;
    // Skips the header of 14 bytes and the definition of 6 + 5 × 3, so that the tail is bare
    // messages that fit the definition already in force.
    const messagesOf = (days: number) =>
      truncated(run(days * 86_400, days * 86_400 + 600, 9000), new Uint8Array()).subarray(
        14 + 6 + RECORD.length * 3,
      );
    // Older and newer leftovers, each from its first message and from 40 messages further on,
    // shifted by `cut` bytes.
    const tails = [-5, 1].flatMap((days) => [
      messagesOf(days).subarray(cut),
      messagesOf(days).subarray(18 * 40 + cut),
    ]);
    for (const tail of [new Uint8Array(5000), ...tails]) {
      const { start, session, records } = readFitFile(truncated(own, tail));
      expect([start - T0, records.count]).toEqual([0, 60]);
      // The last record still counts for time and distance, but its heart rate of 185 must not
      // show up as the maximum.
      expect(session).toMatchObject({ elapsed: 59_000, distance: 17_700, hr: 150, topHr: 150 });
    }
  },
);

test('a recording continues after a night, even if the device wakes up elsewhere with a wrong time', () => {
  // Distance goes on from the night before, 1497 m to 1500 m, but the place jumps back to 45°.
  const morning = run(50_000, 50_060, 1500).map(
    (record, i): Written => [record[0], record[1], 45 + i * 0.00003],
  );
  for (const wrong of [0, 1, 3]) {
    const waking = Array.from({ length: wrong }, (_, i): Written => [i - 30 * YEAR, 1500, 45]);
    const { times, metres } = read([...run(0, 500), ...waking, ...morning], []);
    // The waking records are dropped: 500 + 60 remain, and the last distance is 1500 + 177 m.
    expect([times.length, metres]).toEqual([560, 1677]);
  }
});

test('a truncated file keeps its records from before and after the device learned the time', () => {
  // Unlike the waking records in the test above, these begin the recording, so all 30 have to be
  // kept despite their early times.
  const waking = run(0, 30).map(([second]): Written => [second - 30 * YEAR, null, null]);
  const { records } = readFitFile(truncated([...waking, ...run(30, 600)], new Uint8Array(5000)));
  expect(records.count).toBe(600);
});

test('yesterday’s ride on the same roads doesn’t continue a truncated recording', () => {
  const yesterday = truncated(
    run(0, 600).map(([second, ...rest]): Written => [second - 86_400, ...rest]),
    new Uint8Array(),
  );
  // The tail starts in the middle of a message. Yesterday's record 300 would fit on by place and
  // by distance, 900 m after 897 m; its time is what gives it away.
  const { start, records } = readFitFile(truncated(run(0, 300), yesterday.subarray(2000)));
  expect([start - T0, records.count]).toEqual([0, 300]);
});

test.each([0x00, 0x82])(
  'the recording continues after a stretch of %d, and takes no values from it',
  (filling) => {
    const bytes = truncated(run(0, 600), new Uint8Array());
    // 18 starting points put the edge of the gap at each byte of a message once. The 512 bytes
    // touch at most 30 messages, so more than 560 of 600 records leaves a little room for finding
    // the way back.
    for (let from = 5000; from < 5000 + 18; from++) {
      const { session, records } = readFitFile(bytes.slice().fill(filling, from, from + 512));
      expect(records.count).toBeGreaterThan(560);
      expect(session).toMatchObject({ elapsed: 599_000, distance: 179_700, hr: 150 });
      // The filling 0x82 would read as a heart rate of 130, so a value taken from the gap would
      // show here.
      expect(new Set(column(records, 'hr'))).toEqual(new Set([150, Number.NaN]));
    }
  },
);

test('a wrong byte costs no more than its own message', () => {
  const bytes = truncated(run(0, 100), new Uint8Array());
  const record = bytes.length / 2;
  // From the middle of the file, over more than the 18 bytes of one message, so each kind of byte
  // is hit.
  for (let at = Math.floor(record); at < record + 20; at++) {
    // In a header byte, 0x40 turns a message into a definition, which could mislead the reader
    // about all that follows.
    for (const wrong of [0x40, 0x01, 0xff]) {
      const damaged = bytes.slice();
      damaged[at]! ^= wrong;
      const { session, records } = readFitFile(damaged);
      expect(records.count).toBeGreaterThan(97);
      expect(session).toMatchObject({ elapsed: 99_000, distance: 29_700 });
    }
  }
});

test('if a device gives no distance, it is measured between the positions', () => {
  const file = startFitFile();
  // The index is the second. Near 45° north, 1000 semicircles are about 9.3 m; second 1 has no
  // position and so gets no distance.
  for (const [second, semicircles] of [0, 0, 1_000, 2_000].entries())
    file.message(20, RECORD.slice(0, 4), [T0 + second, null, second === 1 ? null : 2 ** 29 + semicircles, 0]);
  const { records, session } = readFitFile(file.finish());
  expect([...column(records, 'distance', 100)].map(Math.round)).toEqual([0, Number.NaN, 9, 19]);
  expect(session.distance! / 100).toBeCloseTo(18.6, 1);
});

test('two records in the wrong order are swapped', () => {
  const [first, second, ...others] = run(0, 10);
  const { times, distances } = read([second!, first!, ...others], []);
  expect(times).toEqual([0, 1, 2, 3, 4, 5, 6, 7, 8, 9]);
  expect(distances.slice(0, 3)).toEqual([0, 3, 6]);
});

test('laps and stops from before the clock was set are shifted like the records', () => {
  const file = startFitFile();
  const stop: FitField[] = [
    [253, 'uint32'],
    [0, 'enum'],
    [1, 'enum'],
  ];
  // The clock is a year slow until second 60.
  const written = (second: number) => T0 + second - (second < 60 ? YEAR : 0);
  for (let second = 0; second < 120; second++) {
    if (second < 30 || second >= 40) file.message(20, [[253, 'uint32']], [written(second)]);
    if (second === 30 || second === 40) file.message(21, stop, [written(second), 0, second === 30 ? 1 : 0]);
  }
  // The laps at 0 and 50 carry the slow clock and the one at 100 the right one, though all three
  // stand after the records.
  for (const start of [0, 50, 100]) file.message(19, [[2, 'uint32']], [written(start)]);
  file.message(18, SESSION, [written(0), 120_000, 110_000, 30_000]);
  const { start, pauses, laps } = readFitFile(file.finish());
  expect(start).toBe(T0);
  expect(pauses).toEqual([[30, 40]]);
  expect(laps.map((lap) => lap.start! - start)).toEqual([0, 50, 100]);
});

test('what no session contains is worked out from the records and the timer', () => {
  // The stop from 60 to 300 takes 240 s off the 359 s that the records span, which leaves a timer
  // of 119 s.
  const file = read([...run(0, 60), ...run(300, 360, 180)], [], [[60, 300]]);
  expect(file).toMatchObject({ startS: 0, elapsedS: 359, timerS: 119, metres: 357, hr: 150 });
});

test('laps and lengths without times all count, even if they are equal', () => {
  const file = startFitFile();
  for (const [second] of run(0, 60)) file.message(20, [[253, 'uint32']], [T0 + second]);
  // Nothing tells these messages apart, so dropping duplicates by their content or time would lose
  // some.
  for (const kind of [19, 19, 101, 101, 101]) file.message(kind, [[4, 'uint32']], [30_000]);
  const { laps, lengthMessages } = readFitFile(file.finish());
  expect([laps.length, lengthMessages.length]).toEqual([2, 3]);
});
