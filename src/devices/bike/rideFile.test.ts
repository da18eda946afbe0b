import { expect, test } from 'vitest';
import { generateActivity } from '../../virtual/generator/activities.ts';
import { toFit } from '../../virtual/generator/encodeFit.ts';
import { type FitField, startFitFile } from '../../virtual/generator/fitFile.ts';
import { totalsOf } from '../../virtual/generator/totals.ts';
import { decodeFit, rideToGpx } from './rideFile.ts';

const ride = generateActivity('ride', 4, { minutes: 10, startMs: Date.UTC(2026, 4, 1, 7) });
const file = toFit(ride);

test('a ride with its summary and its track', () => {
  const { distanceM, elapsedS, avgHr } = totalsOf(ride);
  const decoded = decodeFit(file);
  expect(decoded).toMatchObject({
    sport: 'Cycling',
    startTime: '2026-05-01T07:00:00Z',
    durationSeconds: Math.floor(elapsedS),
    avgHr: Math.round(avgHr),
  });
  expect(decoded.distanceMeters).toBeCloseTo(distanceM, 1);
  expect(decoded.points).toHaveLength(ride.samples.length);
  expect(decoded.points[9]!.lat).toBeCloseTo(ride.samples[9]!.latitude!, 6);
});

test('a file that was cut still has what came before', () => {
  const { sport, points, startTime, distanceMeters } = decodeFit(file.subarray(0, 5000));
  expect(sport).toBe('Cycling');
  expect(points.length).toBeGreaterThan(100);
  expect(startTime).toBe('2026-05-01T07:00:00Z');
  expect(distanceMeters).toBeCloseTo(ride.samples[points.length - 1]!.distanceM, 1);
  expect(() => decodeFit(file.subarray(0, 13))).toThrow('not a FIT file');
  expect(() => decodeFit(new TextEncoder().encode('<gpx version="1.1">'))).toThrow('not a FIT file');
});

test.each([
  [2, 6, 'Indoor cycling'],
  [2, 0, 'Cycling'],
  [4, 0, 'Activity'],
])('sport %d of kind %d is "%s"', (sport, subSport, name) => {
  const fit = startFitFile();
  fit.message(
    18,
    [
      [5, 'enum'],
      [6, 'enum'],
    ],
    [sport, subSport],
  );
  expect(decodeFit(fit.finish())).toMatchObject({ sport: name, startTime: null });
});

test('the activity file to the letter', () => {
  const fit = startFitFile();
  const place: FitField[] = [
    [0, 'sint32'],
    [1, 'sint32'],
    [2, 'uint16'],
  ];
  fit.message(20, [[253, 'uint32'], ...place], [1e9 - 1, 2 ** 29, -(2 ** 29), 2562]);
  fit.message(20, [[253, 'uint32'], ...place], [1e9, 2 ** 29, -(2 ** 29), null]);
  fit.message(20, [[253, 'uint32'], ...place], [1e9, null, 5, 2562]);
  fit.message(
    18,
    [
      [9, 'uint32'],
      [22, 'uint16'],
      [23, 'uint16'],
    ],
    [123_456, 50, 40],
  );
  expect(rideToGpx(decodeFit(fit.finish()), 'a device')).toBe(
    [
      '<?xml version="1.0" encoding="UTF-8"?>',
      '<gpx version="1.1" creator="a device" xmlns="http://www.topografix.com/GPX/1/1">',
      '<metadata><time>2021-09-08T01:46:39Z</time></metadata>',
      '<trk>',
      '<name>Activity</name>',
      '<extensions><duration>1</duration><moving_time>1</moving_time><distance>1235</distance><ascent>50</ascent><descent>40</descent></extensions>',
      '<trkseg>',
      '<trkpt lat="45.0000000" lon="-45.0000000"><ele>12.4</ele><time>2021-09-08T01:46:39Z</time></trkpt>',
      '<trkpt lat="45.0000000" lon="-45.0000000"><time>2021-09-08T01:46:40Z</time></trkpt>',
      '</trkseg>',
      '</trk>',
      '</gpx>',
    ].join('\n'),
  );
});
