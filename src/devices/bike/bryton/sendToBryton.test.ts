import { expect, test } from 'vitest';
import type { WorkoutSchema, WorkoutStep } from '../../../library/workouts/workoutSchema.ts';
import { phoneWithBikes } from '../../../virtual/test/phoneWithBikes.ts';
import { decimate } from '../routePoints.ts';
import { encodeTrack, sanitizeName, sendRouteToBryton } from './routeFiles.ts';
import { schemaToBryton } from './schemaToBryton.ts';
import {
  type BrytonWorkout,
  decodeBrytonWorkout,
  encodeBrytonWorkout,
  rawToTarget,
  targetToRaw,
} from './workoutFile.ts';
import { listWorkouts, readWorkout, sendSchemaWorkout } from './workouts.ts';

const thresholds = { ftp: 250, maxHr: 180, lthr: 160 };

function step(
  typeName: string,
  target = '',
  min = 0,
  max = 0,
  value = 300,
  durationName = 'time',
): WorkoutStep {
  return {
    type: { typeName },
    duration: { durationName, value },
    target: target ? { targetName: target, valueRange: { min, max } } : { targetName: 'none' },
  };
}
const workoutOf = (...steps: WorkoutStep[]): WorkoutSchema => ({ name: 'Tempo 2x20 / 90%', steps });
const bandsOf = (...steps: WorkoutStep[]) => {
  const { unit, steps: sent } = schemaToBryton(workoutOf(...steps), thresholds);
  return [unit, ...sent.map(({ low, high }) => `${low}-${high}`)].join(' ');
};

test('a workout arrives with its targets in percent of the device’s limits, and reads back the same', async () => {
  const { bryton } = phoneWithBikes();
  const { ftp } = bryton.limits();
  const workout = workoutOf(
    step('warmup', '', 0, 0, 600),
    { type: { typeName: 'repeatStart', value: 2 } },
    step('interval', 'power', ftp, ftp * 0.9, 1200),
    step('recovery'),
    { type: { typeName: 'repeatEnd' } },
  );
  expect(await sendSchemaWorkout(workout)).toBe('Tempo 2x20  90.fit');
  expect(bryton.contents().find(({ kind }) => kind === 'workout')).toMatchObject({
    title: 'Tempo 2x20 / 90',
    steps: [
      'warm-up: 600 s, 0 % FTP to 200 % FTP',
      'work: 1200 s, 90 % FTP to 100 % FTP',
      'recovery: 300 s, 0 % FTP to 200 % FTP',
      'work: 1200 s, 90 % FTP to 100 % FTP',
      'recovery: 300 s, 0 % FTP to 200 % FTP',
    ],
  });
  expect(await listWorkouts()).toEqual(['Tempo 2x20  90.fit']);
  const { steps, ...rest } = await readWorkout('Tempo 2x20  90.fit');
  expect(rest).toMatchObject({
    name: 'Tempo 2x20 / 90',
    unit: 'ftp',
    basedOn: 'range',
    intervalMode: 'time',
  });
  expect(steps[1]).toEqual({ intensity: 'work', duration: 1200, low: 90, high: 100 });
});

test.each([
  [
    'the kind that most hard steps have',
    'mhr 0-200 0-200 83-94 83-94',
    [
      step('warmup', 'power', 100, 120),
      step('interval', 'power', 200, 250),
      step('interval', 'hr', 150, 170),
      step('interval', 'hr', 170, 150),
    ],
  ],
  [
    'a tie goes to the first',
    'ftp 80-100 0-200',
    [step('interval', 'power', 200, 250), step('interval', 'hr', 150, 170)],
  ],
  [
    'easy steps don’t count if there are hard ones',
    'ftp 0-200 80-100',
    [step('warmup', 'hr', 100, 120), step('interval', 'power', 200, 250)],
  ],
  ['an easy ride', 'mhr 61-67 0-200', [step('recovery', 'hr', 110, 120), step('interval')]],
  ['a ride by feel', 'ftp 0-200', [step('interval')]],
  [
    'the second target of a step counts too',
    'ftp 80-100 80-100 80-100',
    [
      {
        ...step('interval', 'hr', 150, 170),
        also: [{ targetName: 'power', valueRange: { min: 200, max: 250 } }],
      },
      step('interval', 'power', 200, 250),
      step('interval', 'power', 200, 250),
    ],
  ],
  [
    'open zones',
    'ftp 0-55 80-200 240-480',
    [
      step('recovery', 'power', 0, 138),
      { ...step('interval'), target: { targetName: 'power', valueRange: { min: 200 } } },
      { ...step('interval'), target: { targetName: 'power', valueRange: { min: 600 } } },
    ],
  ],
  [
    'speeds, and a step without one',
    'speed 0-200 28-32',
    [step('warmup'), step('interval', 'speed', 28, 32)],
  ],
  [
    'single values get a range, because the device beeps outside the target',
    'ftp 95-105 90-100',
    [step('interval', 'power', 250, 250), step('interval', 'power', 237, 238)],
  ],
  ['a single pace', 'speed 11.4-12.6', [step('interval', 'pace', 5, 5)]],
  ['paces as speeds', 'speed 12-15', [step('interval', 'pace', 4, 5)]],
  ['cadences', 'cadence 58-90', [step('interval', 'cadence', 57.5, 90)]],
])('targets: %s', (_, expected, steps) => expect(bandsOf(...steps)).toBe(expected));

test.each([
  ['workout mixes time and distance steps', ['distance', 'time']],
  ['workout mixes time and distance steps', ['distance', 'lap']],
  ['this workout has a lap step', ['time', 'lap']],
  ['this workout has an energy step', ['energy']],
])('refused: %s', (message, kinds) => {
  const steps = kinds.map((kind) => step('interval', '', 0, 0, 300, kind));
  expect(() => schemaToBryton(workoutOf(...steps), thresholds)).toThrow(message);
});

test('the workout file is right to the byte, and other files are refused', () => {
  phoneWithBikes();
  const workout: BrytonWorkout = {
    name: 'Séance du jeudi soir',
    unit: 'ftp',
    basedOn: 'range',
    intervalMode: 'distance',
    timeCreated: 1e9,
    steps: [
      { intensity: 'warmup', duration: 600, low: 50, high: 60 },
      { intensity: 'work', duration: 1200, low: 88, high: 94 },
    ],
  };
  const file = encodeBrytonWorkout(workout);
  expect(file).toHaveLength(171);
  const first = new DataView(file.buffer, 105, 32);
  expect([first.getUint32(11, true), first.getUint32(19, true), first.getUint32(23, true)]).toEqual([
    60000, 100050, 100060,
  ]);
  expect([...file.subarray(134, 137)]).toEqual([1, 245, 2]);
  expect(decodeBrytonWorkout(file)).toEqual({ ...workout, name: 'Séance du jeudi' });
  expect(() => decodeBrytonWorkout(new Uint8Array(40))).toThrow('not a FIT file');
  expect(() => decodeBrytonWorkout(file.subarray(0, 120))).toThrow('truncated message');
  expect(() => decodeBrytonWorkout(encodeBrytonWorkout({ ...workout, steps: [] }))).toThrow('no steps');
  expect([targetToRaw('speed', 30), rawToTarget('speed', 8333)]).toEqual([8333, 30]);
});

test('a route arrives as its three files', async () => {
  const { bryton } = phoneWithBikes();
  const points = Array.from(
    { length: 5000 },
    (_, i) => `<trkpt lat="45.5" lon="${i / 1e4}"><ele>12.5</ele></trkpt>`,
  );
  const sent = await sendRouteToBryton(`<gpx>${points.join('')}</gpx>`, 'Col de l’Iseran – 2026');
  expect(sent).toEqual({ name: 'Col de lIseran  2026', points: 2501 });
  const route = bryton.contents().find(({ kind }) => kind === 'route');
  expect(route).toMatchObject({ title: 'Col de lIseran  2026, 39.0 km' });
  const fromZero = '<gpx><rtept lat="0" lon="0"></rtept><rtept lat="0" lon="1"></rtept></gpx>';
  expect(await sendRouteToBryton(fromZero, 'Equator')).toEqual({ name: 'Equator', points: 2 });
  await expect(sendRouteToBryton('<gpx/>', 'x')).rejects.toThrow('GPX has fewer than 2 points');
});

test('a different route with the same name is kept next to the first, and the same route replaces itself', async () => {
  const { bryton } = phoneWithBikes();
  const to = (lat: number) =>
    `<gpx><rtept lat="0" lon="0"></rtept><rtept lat="${lat}" lon="1"></rtept></gpx>`;
  const names: string[] = [];
  for (const lat of [1, 2, 1, 2]) names.push((await sendRouteToBryton(to(lat), 'E\u0301tape')).name);
  expect(names).toEqual(['Étape', 'Étape 2', 'Étape', 'Étape 2']);
  expect(bryton.contents().filter(({ kind }) => kind === 'route')).toHaveLength(2);
});

test('a device that fills up or is unplugged midway keeps no part of the route', async () => {
  const { bryton, phone } = phoneWithBikes();
  const files = () => Object.keys(bryton.state.files).filter((path) => path.startsWith('Tracks/'));
  const route = '<gpx><rtept lat="0" lon="0"></rtept><rtept lat="0" lon="1"></rtept></gpx>';
  const send = () => sendRouteToBryton(route, 'Equator');
  bryton.leaveRoom(60);
  await expect(send()).rejects.toThrow('no room left');
  expect(files()).toEqual([]);
  bryton.leaveRoom(1000);
  bryton.control.delay(10);
  const sending = send().catch((error) => error.message);
  while (!files().length) await phone.clock.advance(5);
  bryton.unplug();
  await phone.clock.advance(100);
  expect(await sending).toMatch(/Plug it in and send the route again/);
  bryton.control.delay(0);
  bryton.plugIn();
  // A file that was started may be left empty.
  for (const path of files()) bryton.state.files[path] = '';
  expect((await send()).name).toBe('Equator');
  expect(files()).toHaveLength(3);
});

test('the summary holds valid longitudes, even across the date line', () => {
  const { smy } = encodeTrack([179.9, -179.9].map((lon) => ({ lat: -17, lon, ele: 0 })));
  const view = new DataView(smy.buffer);
  expect([4, 8, 12, 16].map((at) => view.getInt32(at, true))).toEqual([-17e6, -17e6, 179.9e6, -179.9e6]);
});

test('stored numbers are rounded half to even', () => {
  const point = (lat: number, ele: number) => ({ lat, lon: 0, ele });
  const { track, smy } = encodeTrack([point(45.0000005, 12.5), point(45, 13.5), point(45, -12.5)]);
  const view = new DataView(track.buffer);
  expect([0, 8, 24, 40].map((at) => view.getInt32(at, true))).toEqual([45_000_000, 12, 14, -12]);
  expect(new DataView(smy.buffer).getUint16(2, true)).toBe(3);
  const degree = encodeTrack([
    { lat: 0, lon: 0, ele: 0 },
    { lat: 0, lon: 1, ele: 0 },
  ]).smy;
  expect(new DataView(degree.buffer).getUint32(20, true)).toBe(111_195);
});

test.each([
  ['', 'Route'],
  ['!?', 'Route'],
  ['  Tour du Mont-Blanc_2 ', 'Tour du Mont-Blanc_2'],
  [`${'a'.repeat(39)}𐐀b`, 'a'.repeat(39)],
  [`${'a'.repeat(36)} bcd 12`, `${'a'.repeat(36)} 12`],
])('the route name "%s" becomes "%s"', (name, clean) => expect(sanitizeName(name)).toBe(clean));

test('thinning keeps the last point', () => {
  expect(decimate([1, 2, 3, 4, 5, 6], 2)).toEqual([1, 4, 6]);
  expect(decimate([1, 2, 3], 0)).toEqual([1, 2, 3]);
});
