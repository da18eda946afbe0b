import { expect, test } from 'vitest';
import { extractGpxMetadata } from '../../library/formats/activityGpx.ts';
import { generateActivity } from '../../virtual/generator/activities.ts';
import { toFit } from '../../virtual/generator/encodeFit.ts';
import { type FitField, startFitFile } from '../../virtual/generator/fitFile.ts';
import { totalsOf } from '../../virtual/generator/totals.ts';
import { decodeFit, rideToGpx } from './rideFile.ts';

const read = (fit: Uint8Array) => extractGpxMetadata(rideToGpx(decodeFit(fit)));

test('a ride keeps its summary, even if its file was cut off', () => {
  const ride = generateActivity('ride', 4, { minutes: 10, startMs: Date.UTC(2026, 4, 1, 7) });
  const file = toFit(ride);
  expect(read(file)).toMatchObject({
    date: '2026-05-01T07:00:00.000Z',
    activityType: 'Cycling',
    avgHr: Math.round(totalsOf(ride).avgHr),
    endMs: ride.endMs,
  });
  const cut = read(file.subarray(0, 5000));
  expect(cut.date).toBe('2026-05-01T07:00:00.000Z');
  expect(cut.distanceM).toBeGreaterThan(500);
  expect(() => decodeFit(new TextEncoder().encode('<gpx version="1.1">'))).toThrow('not a FIT file');
});

const SESSION: FitField[] = [
  [2, 'uint32'],
  [5, 'enum'],
  [6, 'enum'],
  [7, 'uint32'],
  [9, 'uint32'],
  [22, 'uint16'],
];
const RECORD: FitField[] = [
  [253, 'uint32'],
  [0, 'sint32'],
  [1, 'sint32'],
  [2, 'uint16'],
];

test.each([
  ['an e-bike', 21, 0, 'Cycling'],
  ['a mountain bike', 2, 8, 'Mountain biking'],
  ['a trail run', 1, 3, 'Trail running'],
  ['a trainer', 2, 6, 'Indoor cycling'],
  ['no sport', 0, 0, 'Unspecified sport'],
])(
  '%s gets the same sport as in a file picked by hand, and keeps an ascent of 0 m',
  (_, sport, subSport, name) => {
    const fit = startFitFile();
    for (const [second, height] of [500, 580, 500, 560].entries())
      fit.message(20, RECORD, [1e9 + 10 * second, 2 ** 29 + second * 100, 2 ** 29, (height + 500) * 5]);
    fit.message(18, SESSION, [1e9, sport, subSport, 30_000, 10_000, 0]);
    expect(read(fit.finish())).toMatchObject({ activityType: name, dPlus: 0, maxAltM: 580, distanceM: 100 });
  },
);

test('a ride at home has no positions, and one whose device didn’t know the time has no date', () => {
  const fit = startFitFile();
  for (const second of [100, 101]) fit.message(20, RECORD, [second, null, null, null]);
  fit.message(18, SESSION, [100, 2, 6, 1_800_000, 1_500_000, null]);
  const gpx = rideToGpx(decodeFit(fit.finish()), 'a device');
  expect(gpx).toContain('creator="a device"');
  expect(extractGpxMetadata(gpx)).toMatchObject({ date: '', durationS: 1800, distanceM: 15_000 });
});
