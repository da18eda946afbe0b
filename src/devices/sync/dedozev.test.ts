/*
 * Checks what is read from the binary data of a Dedozev: the travel history, the device log and
 * the track log. Small helpers build little-endian numbers, entries and the container around them,
 * so the tests spell out their bytes. The history and the device log share that container, while
 * the track log is a plain region of fixed-size records, which the history's outings divide into
 * activities.
 */
import { expect, test } from 'vitest';
import { bytesToBase64 } from '../../base/bytes.ts';
import { extractGpxMetadata, parseTrackPoints } from '../../library/formats/activityGpx.ts';
import { DEDOZEV_TRACKLOG_SIZE, decodeTrackLogToActivities } from '../../navigation/dedozev/trackLog.ts';
import { decodeDeviceHistory } from '../../navigation/dedozev/travelHistory.ts';
import { decodeDeviceLog, deviceLogToGpx } from './dedozevLog.ts';

const MAGIC = [...'SBEM0102'].map((letter) => letter.charCodeAt(0));
const text = (value: string) => [...new TextEncoder().encode(value)];
const numbers = (size: number, write: (view: DataView) => void) => {
  const view = new DataView(new ArrayBuffer(size));
  write(view);
  return [...new Uint8Array(view.buffer)];
};
const u16 = (value: number) => numbers(2, (view) => view.setUint16(0, value, true));
const u32 = (value: number) => numbers(4, (view) => view.setUint32(0, value, true));
const f32 = (value: number) => numbers(4, (view) => view.setFloat32(0, value, true));
/**
 * A payload of 255 bytes or more has 255 as its length byte and the real length in the next four:
 * 300 gives 255, 44, 1, 0, 0.
 */
const entry = (id: number, payload: number[]) =>
  payload.length < 255 ? [id, payload.length, ...payload] : [id, 255, ...u32(payload.length), ...payload];
/**
 * Three bytes come before the magic, so a decoder has to search for it.
 */
const container = (...entries: number[][]) =>
  bytesToBase64(Uint8Array.from([1, 2, 3, ...MAGIC, ...entries.flat()]));

test('a travel history gives places in degrees, their countries and the outings', () => {
  // Longitude comes first, and both are radians in 32-bit floats, hence the comparisons to four
  // decimals below.
  const place = (lat: number, lon: number) => [...f32((lon * Math.PI) / 180), ...f32((lat * Math.PI) / 180)];
  // 4,000,000,000 is above the largest signed 32-bit number, so a signed read would turn negative.
  // The 36005 are tenths of a second, 3600.5 s. The long entry 200 must be passed over correctly
  // for the 12 after it to be found, and the last entry promises 40 bytes but has one.
  const history = decodeDeviceHistory(
    container(
      entry(84, text('Été 🏔')),
      entry(91, [...place(46.2, 6.1), ...place(-33.9, 151.2)]),
      entry(92, [...text('Australia'), 0]),
      entry(95, u32(4_000_000_000)),
      entry(102, [...text('2024-06-03 09:00'), 0, ...u32(36005), ...u32(12_345), ...u16(1000)]),
      entry(200, Array(300).fill(7)),
      entry(86, u16(12)),
      [87, 40, 1],
    ),
  );
  expect(history).toMatchObject({
    name: 'Été 🏔',
    citiesVisited: 12,
    countriesVisited: 0,
    lastKnownCountry: 'Australia',
    travelledDistanceMeters: 4_000_000_000,
    sessions: [{ when: '2024-06-03 09:00', durationSeconds: 3600.5, distanceMeters: 12_345 }],
  });
  // With one country for two places, the country belongs to the later place.
  expect(history?.visitedPlaces.map(({ country }) => country)).toEqual([null, 'Australia']);
  expect(history?.visitedPlaces[0]?.lat).toBeCloseTo(46.2, 4);
  expect(history?.lastKnownLongitude).toBeCloseTo(151.2, 4);
});

test('a device log exports only its real points', () => {
  // setUint32 wraps negative numbers: -12.5 degrees become the four bytes that getInt32 reads back
  // as -125,000,000.
  const sample = (latitude: number, longitude: number, elapsedMs: number, time: string) => [
    ...u32(0),
    ...u32(longitude * 1e7),
    ...u32(latitude * 1e7),
    ...u32(elapsedMs),
    ...text(time),
    0,
  ];
  const log = decodeDeviceLog(
    container(
      entry(82, [
        ...sample(0, 0, 500, '2024-06-03T07:00:00Z'),
        ...sample(-12.5, 45.25, 1000, '2024-06-03T07:00:01Z'),
        ...sample(1, 1, 0, '2024-06-03T07:00:02Z'),
      ]),
    ),
  )!;
  // Decoding keeps all samples; only the export drops the one at 0, 0 and the one with 0 ms.
  expect(log.points).toHaveLength(3);
  const gpx = deviceLogToGpx(log, 'A < B')!;
  expect(gpx).toContain('<name>A &lt; B</name>');
  expect(gpx.match(/<trkpt/g)).toHaveLength(1);
  expect(gpx).toContain('lat="-12.5000000" lon="45.2500000"');
  expect(deviceLogToGpx({ ...log, points: log.points.slice(0, 1) })).toBeNull();
});

test('the track log is split into the outings of the history, whose clock is two hours ahead', () => {
  const region = new Uint8Array(DEDOZEV_TRACKLOG_SIZE).fill(0xff);
  const view = new DataView(region.buffer);
  const minutes = [57, 58, 60, 72, 73];
  for (const [index, minute] of minutes.entries()) {
    // Records of 20 bytes start at byte 1. Minute 72 is written as 07:12, so the points lie
    // between 06:57 and 07:13.
    const at = 1 + 20 * index;
    view.setInt32(at, 462_000_000 + index * 1000, true);
    view.setInt32(at + 4, 61_000_000, true);
    view.setInt32(at + 8, 1000, true);
    view.setUint16(at + 12, 2024, true);
    region.set([6, 3, 6 + Math.floor(minute / 60), minute % 60], at + 14);
  }
  const base64 = bytesToBase64(region);
  // 09:00 in the history is 07:00 in the log. Only one point lies within the 600 s from there, so
  // the three expected points show that near ones count too.
  const outing = { when: '2024-06-03 09:00', durationSeconds: 600, distanceMeters: 1234.5 };
  const [gpx, ...others] = decodeTrackLogToActivities(base64, [{ ...outing, when: 'unknown' }, outing]);
  expect(others).toEqual([]);
  expect(parseTrackPoints(gpx!)).toHaveLength(3);
  expect(extractGpxMetadata(gpx!)).toMatchObject({
    date: '2024-06-03T07:00:00.000Z',
    distanceM: 1235,
    durationS: 600,
    activityType: 'Walking',
  });
  // A false start just before gets its own name and points.
  const starts = decodeTrackLogToActivities(base64, [
    { when: '2024-06-03 08:57:05', durationSeconds: 50, distanceMeters: 20 },
    { ...outing, when: '2024-06-03 08:59:10' },
  ]).map((text) => [extractGpxMetadata(text).date, parseTrackPoints(text).length]);
  expect(starts).toEqual([
    ['2024-06-03T06:57:05.000Z', 2],
    ['2024-06-03T06:59:10.000Z', 2],
  ]);
  // This holds even if both began within the same minute: the watch doesn't record seconds.
  const falseStart = { when: outing.when, durationSeconds: 30, distanceMeters: 20 };
  // The first outing ends after 30 s, and the second is dated one second later.
  const [, second] = decodeTrackLogToActivities(base64, [falseStart, outing]);
  expect(extractGpxMetadata(second!).date).toBe('2024-06-03T07:00:31.000Z');
  expect(decodeTrackLogToActivities(base64, [])).toHaveLength(1);
  // An outing without points gives no activity, although the log itself has some.
  expect(decodeTrackLogToActivities(base64, [{ ...outing, when: '2023-01-01 10:00' }])).toEqual([]);
});
