import { Decoder, Stream } from '@garmin/fitsdk';
import { describe, expect, test } from 'vitest';
import { generateActivity } from '../../virtual/generator/activities.ts';
import { toFit } from '../../virtual/generator/encodeFit.ts';
import { extractGpxMetadata, parseTrackPoints } from './activityGpx.ts';
import { base64ToBytes, fitHeartRate, fitToGpx, fitToPoints, parseFit } from './fitActivity.ts';
import { gpxHeartRate } from './heartRates.ts';
import { gpxToPoints } from './speedPoints.ts';

type Field = [number: number, size: number, type: number];

const fitFile = (...messages: number[][]) => {
  const body = messages.flat();
  const size = [body.length & 255, body.length >> 8, 0, 0];
  return Uint8Array.from([12, 16, 0, 0, ...size, 0x2e, 0x46, 0x49, 0x54, ...body]);
};
const define = (global: number, fields: Field[], { bigEndian = false, developer = 0 } = {}) => [
  developer ? 0x60 : 0x40,
  0,
  bigEndian ? 1 : 0,
  ...(bigEndian ? [0, global] : [global, 0]),
  fields.length,
  ...fields.flat(),
  ...(developer ? [1, 0, developer, 0] : []),
];
const uint32 = (value: number) => [value & 255, (value >> 8) & 255, (value >> 16) & 255, value >>> 24];

const [UINT8, UINT16, SINT32, UINT32] = [0x02, 0x84, 0x85, 0x86];
const position: Field[] = [
  [0, 4, SINT32],
  [1, 4, SINT32],
];
const withTime: Field[] = [[253, 4, UINT32], ...position];
const here = [...uint32(2 ** 29), ...uint32(-(2 ** 29))];
const at = (seconds: number) => [0, ...uint32(seconds), ...here];
const halfAt = (seconds: number) => [0, ...uint32(seconds), ...uint32(2 ** 29), ...uint32(0x7fffffff)];
const secondsOf = (bytes: Uint8Array) => parseFit(bytes).records.map(({ time }) => time / 1000 - 631_065_600);

test('reads the same as another reader', () => {
  const bytes = toFit(generateActivity('run', 3, { minutes: 20 }));
  const { messages } = new Decoder(Stream.fromByteArray(bytes)).read();
  const theirs = (messages.recordMesgs ?? []).map((record) => [
    Number(record.timestamp),
    record.positionLat,
    record.enhancedSpeed,
    record.enhancedAltitude?.toFixed(3),
    record.heartRate,
  ]);
  const { records, sport } = parseFit(bytes);
  expect(records.length).toBeGreaterThan(1000);
  expect(sport).toBe('Running');
  expect(
    records.map(({ time, lat, speed, alt, hr }) => [
      time,
      Math.round((lat * 2 ** 31) / 180),
      speed,
      alt?.toFixed(3),
      hr,
    ]),
  ).toEqual(theirs);
});

describe('odd files', () => {
  test('big-endian definitions', () => {
    const reversed = (seconds: number) => [
      0,
      ...uint32(seconds).reverse(),
      ...uint32(2 ** 29).reverse(),
      ...uint32(-(2 ** 29)).reverse(),
    ];
    const bytes = fitFile(define(20, withTime, { bigEndian: true }), reversed(1000), reversed(1001));
    expect(parseFit(bytes).records).toMatchObject([
      { lat: 45, lon: -45 },
      { lat: 45, lon: -45 },
    ]);
    expect(secondsOf(bytes)).toEqual([1000, 1001]);
  });

  test('several files in a row', () => {
    const part = (from: number) => {
      const file = fitFile(define(20, withTime), at(from), at(from + 1), [0, 0]);
      // Its last two bytes are the checksum.
      file[4]! -= 2;
      return file;
    };
    expect(secondsOf(Uint8Array.of(...part(1), ...part(3)))).toEqual([1, 2, 3, 4]);
  });

  test('times in short form continue from the last full one, whichever message had it', () => {
    const event = define(21, [[253, 4, UINT32]]);
    const short = (offset: number) => [0x80 | offset, ...here];
    const bytes = fitFile(event, [0, ...uint32(1000)], define(20, position), short(10), short(5), short(6));
    expect(secondsOf(bytes)).toEqual([1002, 1029, 1030]);
  });

  test('developer fields, fields of an unusual size, and missing values', () => {
    const fields: Field[] = [...withTime, [3, 2, UINT8], [6, 2, UINT16], [78, 4, UINT32], [2, 2, UINT16]];
    const rest = [150, 0, 255, 255, ...uint32(0xffffffff), 0xc4, 0x09, 7, 7, 7];
    const bytes = fitFile(define(20, fields, { developer: 3 }), [...at(1), ...rest], [...at(2), ...rest]);
    expect(parseFit(bytes).records[1]).toMatchObject({
      time: 631_065_602_000,
      hr: null,
      speed: null,
      alt: 0,
    });
  });

  test.each([
    ['text', new TextEncoder().encode('<gpx version="1.1">'), 'not a FIT file'],
    ['one record', fitFile(define(20, withTime), at(1)), 'not enough GPS points'],
    ['half a position', fitFile(define(20, withTime), halfAt(1), halfAt(2)), 'not enough GPS points'],
    ['no definition', fitFile([3, 1, 2]), 'corrupt FIT (undefined message)'],
  ])('%s', (_, bytes, message) => expect(() => fitToPoints(bytes)).toThrow(message));

  test.each([
    ['within a record', fitFile(define(20, withTime), at(1), at(2), at(3)).slice(0, -1)],
    ['in garbage', fitFile(define(20, withTime), at(1), at(2), [7, 7, 7])],
  ])('a file that ends %s keeps its complete records', (_, bytes) => {
    expect(parseFit(bytes)).toMatchObject({ isWhole: false, records: { length: 2 } });
  });
});

test('wherever a file is cut off, its last bytes aren’t taken for another sport', () => {
  const fit = toFit(generateActivity('ride', 1, { startMs: Date.UTC(2026, 4, 1, 7, 30, 15), minutes: 20 }));
  const cuts = Array.from({ length: 60 }, (_, at) => fit.subarray(0, 5870 + at));
  expect(new Set(cuts.map((cut) => parseFit(cut).sport))).toEqual(new Set(['Cycling']));
});

test('a FIT file becomes an activity of the library', () => {
  const ride = generateActivity('ride', 5, { minutes: 30 });
  const gpx = fitToGpx(toFit(ride), 'Up & <down>');
  expect(gpx).toContain('<name>Up &amp; &lt;down></name>');
  const summary = extractGpxMetadata(gpx);
  const distanceM = ride.samples.at(-1)!.distanceM;
  expect(summary).toMatchObject({
    date: new Date(ride.startMs).toISOString(),
    activityType: 'Cycling',
    durationS: 1800,
    endMs: ride.endMs,
  });
  expect(Math.abs(summary.distanceM / distanceM - 1)).toBeLessThan(0.03);
  expect(gpxHeartRate(gpx)).toEqual(fitHeartRate(toFit(ride)));
  expect(gpxToPoints(gpx)).toHaveLength(fitToPoints(toFit(ride)).length);
  expect(parseTrackPoints(gpx)).toHaveLength(fitToPoints(toFit(ride)).length);
});

test('no line leads to where the device was taken during a pause', () => {
  const ride = generateActivity('ride', 5, { minutes: 10 });
  const stop = ride.samples[300]!.timeMs;
  const [fromMs, toMs] = [stop - 500, stop + 3_600_000];
  const samples = ride.samples.map((sample, i) =>
    i < 300 ? sample : { ...sample, timeMs: sample.timeMs + 3_600_000, latitude: sample.latitude! + 0.5 },
  );
  const gpx = fitToGpx(
    toFit({ ...ride, samples, pauses: [{ fromMs, toMs }], endMs: ride.endMs + 3_600_000 }),
  );
  const points = parseTrackPoints(gpx);
  expect(points.flatMap(({ isStart }, at) => (isStart ? [at] : []))).toEqual([300]);
  expect(points.at(-1)!.cumDist / ride.samples.at(-1)!.distanceM).toBeCloseTo(1, 1);
});

test('the points of a GPX file are sorted by time, and those without a valid position are left out', () => {
  const point = (lat: string, second: number, more = '') =>
    `<trkpt lat="${lat}" lon="5"><time>2026-05-01T07:30:0${second}Z</time>${more}</trkpt>`;
  const points = gpxToPoints(
    `<gpx>${point('1', 3, '<x:speed> 2.5 m/s</x:speed>')}${point('91', 1)}${point('2', 2, '<speed>-1</speed>')}
      <trkpt lat="3" lon="5"/></gpx>`,
  );
  expect(points.map(({ lat, dopplerSpeed }) => [lat, dopplerSpeed])).toEqual([
    [2, null],
    [1, 2.5],
  ]);
  expect(() => gpxToPoints(`<gpx>${point('1', 3)}</gpx>`)).toThrow('not enough GPS points');
});

test('only heart rates between 30 and 250 count', () => {
  expect(gpxHeartRate('<hr> 150 </hr><ns3:hr>100</ns3:hr><hr>30</hr><hr>250</hr>')).toEqual({
    avg: 125,
    max: 150,
  });
  expect(gpxHeartRate('<hr>12.5</hr>')).toBeNull();
});

test.each([
  ['QQ==', [0x41]],
  ['Q\nQ', [0x41]],
  ['QUJDR', [0x41, 0x42, 0x43]],
])('base64 %j', (text, bytes) => expect([...base64ToBytes(text)]).toEqual(bytes));
