/*
 * Sends routes and workouts to a virtual C406 and checks what ends up in its memory and which
 * calls reached its Bluetooth module. The remaining tests call the encoders and converters
 * directly, without a device, and pin down exact bytes, limits and rounding. The small builders
 * for GPX texts and workout steps supply the input for both kinds.
 */
import { expect, test } from 'vitest';
import { base64ToBytes } from '../../../base/bytes.ts';
import type { WorkoutSchema } from '../../../library/workouts/workoutSchema.ts';
import { phoneWithBikes } from '../../../virtual/test/phoneWithBikes.ts';
import { packets } from './fileTransfer.ts';
import { pbInt32, pbMsg, pbSint32, varint } from './protobuf.ts';
import { buildRouteFile, sendRoute, zoomLevel } from './routeFile.ts';
import { encodeWorkout, sendWorkout, toIntervals, tss } from './workoutFile.ts';

/**
 * The points run north along one meridian, 1/5000 of a degree or about 22 m apart, so the expected
 * length follows from the count alone.
 */
const gpxOf = (count: number, tag = 'trkpt') => {
  const points = Array.from({ length: count }, (_, i) => `<${tag} lat="${-33.9 + i / 5000}" lon="18.4"/>`);
  return `<gpx>${points.join('')}</gpx>`;
};

test.each([
  [23, 'steady', 120],
  [185, 'once', 1000],
  [247, 'steady', 1000],
  [517, 'never', 1000],
] as const)('a route arrives whole over an MTU of %d with %s credits', async (mtu, credits, count) => {
  const { magene, during } = phoneWithBikes({ magene: { mtu, credits } });
  expect(await during(sendRoute(magene.address, gpxOf(count)))).toEqual({ ok: true, points: count });
  const { line, title } = magene.memory.route!;
  expect(line).toHaveLength(count);
  // Coordinates travel as whole semicircles of about 0.00000008 degrees, so they come back close
  // to the original but not equal.
  expect(line.at(-1)!.lat).toBeCloseTo(-33.9 + (count - 1) / 5000, 6);
  // A degree of latitude is about 111.195 km, so 1000 points give 999 / 5000 * 111.195, or 22.2
  // km.
  expect(title).toBe(`Route, ${(((count - 1) / 5000) * 111.195).toFixed(1)} km`);
  expect(magene.isLinked()).toBe(false);
});

test('a route that is too long for the device is thinned, and one that is too short isn’t sent', async () => {
  const { magene, during } = phoneWithBikes();
  // The limit is 255 * 50 + 1 = 12,751 points, so 13,000 have to be thinned. The last one must
  // survive, or the route would stop short of its destination.
  await during(sendRoute(magene.address, gpxOf(13_000, 'rtept')));
  expect(magene.memory.route!.line.length).toBeGreaterThan(6000);
  expect(magene.memory.route!.line.at(-1)!.lat).toBeCloseTo(-33.9 + 12_999 / 5000, 6);

  // `sendRoute` returns before it opens a connection, so the number of module calls must stay the
  // same.
  const before = magene.control.calls.length;
  const short = { ok: false, error: 'GPX has fewer than 2 points', points: 1 };
  expect(await sendRoute(magene.address, gpxOf(1))).toEqual(short);
  expect(magene.control.calls).toHaveLength(before);
});

test('for a route across the date line, the header has the greatest longitude as east and the smallest as west', async () => {
  const { magene, during } = phoneWithBikes();
  const gpx = '<gpx><trkpt lat="-18" lon="179"/><trkpt lat="-16" lon="-177"/></gpx>';
  await during(sendRoute(magene.address, gpx));
  const [header] = magene.control.calls.filter(({ args }) => args[0] === 'cc02');
  const view = new DataView(base64ToBytes(String(header!.args[1])).buffer);
  // The six corners begin at byte 18, after the command (2), time stamp (4), length (4), zoom (1),
  // checksum (2), step count (1) and transfer length (4). The first two are the centre: (179 -
  // 177) / 2 = 1 and (-18 - 16) / 2 = -17.
  const degrees = [18, 22, 26, 30, 34, 38].map((at) => (view.getInt32(at, true) * 180) / 2 ** 31);
  expect(degrees.map((value) => Math.round(value * 1e5) / 1e5)).toEqual([1, -17, 179, -16, -177, -18]);
});

test('a refusal ends the transfer and is reported', async () => {
  const { magene, phone, during } = phoneWithBikes();
  // Not awaited yet, so that the stray write below can land in the middle of the transfer.
  const sending = sendRoute(magene.address, gpxOf(1000));
  await phone.clock.advance(1600);
  await magene.module.write('cc03', btoa('nonsense'), false);
  expect(await during(sending)).toEqual({ ok: false, error: 'The C406 refused it (2)', points: 1000 });
  expect(magene.memory.route).toBeNull();
  const commands = magene.control.calls.filter(({ args }) => args[0] === 'cc02');
  // After the refusal, the last command sent must be 40 52.
  expect(atob(String(commands.at(-1)!.args[1]))).toBe('\x40\x52');
});

// Neighbouring steps share a point, so 51 points fill one step and the 52nd needs another. The
// preview keeps every nth point, where n is the count divided by 180, rounded down: 359 gives 1
// and keeps all, 360 gives 2 and keeps 180, 1000 gives 5 and keeps 200.
test.each([
  [51, 1, 51],
  [52, 2, 52],
  [359, 8, 359],
  [360, 8, 180],
  [1000, 20, 200],
])('%d points make %d steps and a preview of %d', (count, steps, previewCount) => {
  const points = Array.from({ length: count }, (_, i) => ({ lat: i / 1000, lon: 0 }));
  expect(buildRouteFile(points)).toMatchObject({ steps, previewCount });
});

test('bytes as the device expects them', () => {
  // 300 splits into 44 + 128 = 0xac and 2. The signed form maps -1 to 1, which keeps small
  // negative numbers short.
  expect([varint(300), pbSint32(1, -1), pbInt32(2, 150), pbMsg(3, [1, 2])]).toEqual([
    [0xac, 2],
    [8, 1],
    [0x10, 0x96, 1],
    [0x1a, 2, 1, 2],
  ]);
  expect(() => pbInt32(1, -1)).toThrow('negative int32 varints');
  const pieces = packets(new Uint8Array(45), 23);
  // Each piece has a 13-byte head and here up to 20 bytes of content: 45 = 20 + 20 + 5. The last
  // byte of the third head is that 5.
  expect(pieces.map(({ length }) => length)).toEqual([33, 33, 18]);
  expect([...pieces[2]!.subarray(0, 13)]).toEqual([0xa5, 0x5a, 0x5a, 0xa5, 45, 0, 0, 0, 3, 0, 3, 0, 5]);
  // A span of 300 degrees gives about -2.8, which is cut towards zero to -2; rounding down would
  // give -3.
  expect([0.1, 1, 0.01, 300].map(zoomLevel)).toEqual([8, 5, 12, -2]);
});

test('the workout file is right to the byte', () => {
  // 45 s is below the 60 s that set the long-step flag, hence 18 00 in the first step message.
  // Power and cadence are stored as signed values and so appear doubled: 200 as 400 (90 03), 90 as
  // 180 (b4 01).
  const file = encodeWorkout([{ seconds: 45, intensity: 1, power: 200, cadence: 90 }]);
  const hex = [...file].map((byte) => byte.toString(16).padStart(2, '0')).join(' ');
  expect(hex).toBe(
    [
      '0a 16 08 01 10 01 18 2d 20 2d 28 00 30 90 03 38 00 40 b4 01 48 00 50 00',
      '12 1c 0a 06 08 01 10 2d 18 00',
      '12 07 08 04 10 01 18 90 03',
      '12 07 08 03 10 00 18 b4 01',
      '18 01',
    ].join(' '),
  );
});

const step = (typeName: string, value: number, power?: [number, number], durationName = 'time') => ({
  type: { typeName },
  duration: { durationName, value },
  target: power
    ? { targetName: 'power', valueRange: { min: power[0], max: power[1] } }
    : { targetName: 'none' },
});
const mark = (typeName: string, value?: number) => ({ type: { typeName, value } });
const workout: WorkoutSchema = {
  name: 'Sweet spot',
  steps: [
    step('warmup', 600),
    mark('repeatStart', 2),
    step('interval', 300, [200, 250]),
    step('rest', 45),
    mark('repeatEnd'),
    step('cooldown', 300),
  ],
};

test('a workout arrives with its repeats written out, its name and its training stress', async () => {
  const { magene, during } = phoneWithBikes();
  // The accented letters take 252 of the 255 bytes. An emoji needs four, so both are dropped whole
  // instead of being cut in the middle.
  const name = `${'é'.repeat(126)}🚴🚴`;
  expect(await during(sendWorkout(magene.address, workout, name))).toEqual({ ok: true });
  const { title, steps } = magene.memory.workouts[0]!;
  // A stress above zero also shows that the FTP was read from the device's profile, because `tss`
  // returns 0 without one.
  expect(title).toMatch(/^é{126}, TSS [1-9]/);
  expect(steps).toEqual([
    'warm-up: 600 s',
    'work: 300 s, 225 W',
    'recovery: 45 s',
    'work: 300 s, 225 W',
    'recovery: 45 s',
    'cool-down: 300 s',
  ]);
});

// A limit of 0 counts as absent: 0 to 131 aims at 131, not at the middle, 65.5.
test.each([
  [{ min: 200, max: 250 }, 225],
  [{ max: 180 }, 180],
  [{ min: 150 }, 150],
  [{ min: 0, max: 131 }, 131],
  [undefined, 0],
])('a target of %j aims at %d', (valueRange, power) => {
  const steps = [{ ...step('interval', 300), target: { targetName: 'power', valueRange } }];
  expect(toIntervals({ name: '', steps } as WorkoutSchema)[0]).toMatchObject({ power, cadence: 0 });
});

test('a workout that the device can’t follow is refused before anything is sent', () => {
  // Returns a function because `toThrow` has to make the call itself.
  const refusal =
    (...steps: WorkoutSchema['steps']) =>
    () =>
      toIntervals({ name: '', steps });
  expect(refusal(mark('repeatStart', 3), mark('repeatEnd'))).toThrow('workout has no steps');
  expect(refusal(step('interval', 0))).toThrow('a step has no duration');
  for (const kind of ['a distance', 'a lap', 'an energy']) {
    expect(refusal(step('interval', 300, undefined, kind.split(' ')[1]))).toThrow(
      `this workout has ${kind} step`,
    );
  }
  // A repeat within a repeat, and one that is never closed.
  const nested = [mark('repeatStart', 2), step('interval', 1), mark('repeatStart', 3), step('interval', 2)];
  // The inner repeat gives 1, 2, 2, 2 and the outer one doubles that, although neither has an end
  // mark.
  expect(toIntervals({ name: '', steps: nested }).map(({ seconds }) => seconds)).toEqual([
    1, 2, 2, 2, 1, 2, 2, 2,
  ]);
});

// A steady 200 W at an FTP of 250 gives 600 * 200 * 0.8 / 250 / 36 = 10.67. In the second case the
// average is also 200 W, which would give 16.67 if held steadily, but the fourth power weights the
// hard half more. Thirty seconds fill only the window that is left out, so they give 0.
test.each([
  [[[600, 200]], 250, 10.67],
  [
    [
      [300, 100],
      [300, 300],
    ],
    200,
    26.41,
  ],
  [[[30, 200]], 250, 0],
  [[[600, 200]], 0, 0],
])('the stress of %j at an FTP of %d W is %d', (parts, ftp, stress) => {
  const intervals = parts.map(([seconds = 0, power = 0]) => ({ seconds, power, intensity: 0, cadence: 0 }));
  expect(tss(intervals, ftp)).toBeCloseTo(stress, 2);
});
