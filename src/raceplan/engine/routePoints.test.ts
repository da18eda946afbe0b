import { expect, test } from 'vitest';
import { straightRoute } from '../test/straightRoute.ts';
import { ascentDescentM, climbedOn } from './climbing.ts';
import { cumulativeDistances, nearestAlong, parseGpxPoints } from './routePoints.ts';

const one = (ele: number | null) => [{ lat: 1.5, lon: -2, ele }];

test.each([
  [
    'the track wins over waypoints',
    '<wpt lat="9" lon="9"/><trkpt lat="1.5" lon="-2"><ele>3</ele></trkpt>',
    one(3),
  ],
  [
    'any prefix, quotes and blanks',
    `<g:trkpt\n lon = '-2' lat="1.5" ><x:ele> 7.5 </x:ele></g:trkpt>`,
    one(7.5),
  ],
  ['waypoints when there is nothing else', '<wpt lat="1.5" lon="-2"><name>ele</name></wpt>', one(null)],
  [
    'a self-closing point doesn’t take the elevation of the next one',
    '<rtept lat="1.5" lon="-2"/><rtept lat="x" lon="1"><ele>5</ele></rtept>',
    one(null),
  ],
  [
    'a point without numeric coordinates is left out',
    '<trkpt lat="" lon="1"/><trkpt lon="1"/><trkptx lat="1" lon="1"/>',
    [],
  ],
])('%s', (_, gpx, points) => expect(parseGpxPoints(gpx)).toEqual(points));

test('a text is read once', () => {
  const gpx = '<trkpt lat="1" lon="2"/>';
  expect(parseGpxPoints(gpx)).toBe(parseGpxPoints(` ${gpx}`.trim()));
});

test('of equally near points along the route, the first one counts', () => {
  const distances = { along: Float64Array.of(0, 10, 10, 20, 40, 40), totalM: 40 };
  expect([-5, 5, 11, 15, 16, 30, 99].map((metres) => nearestAlong(distances, metres))).toEqual([
    0, 0, 1, 1, 3, 3, 4,
  ]);
});

test('small ups and downs don’t count as climbing', () => {
  // A rise over 1 km, with waves of 2 m that nobody would notice.
  const route = (riseM: number) =>
    straightRoute(3, {
      stepKm: 0.01,
      elevation: (km) => Math.min(1, Math.max(0, km - 1)) * riseM + 2 * Math.sin(km * 90),
    });
  const [up, down] = ascentDescentM(route(200));
  expect(up).toBeGreaterThan(190);
  expect(up).toBeLessThan(204);
  expect(down).toBe(0);
  expect(ascentDescentM(straightRoute(3, { elevation: () => null }))).toEqual([0, 0]);
});

test('a change of exactly 3 m doesn’t count, and unknown elevations take the last known one', () => {
  // The points are too far apart to be smoothed together.
  const route = (...elevations: (number | null)[]) =>
    straightRoute(elevations.length - 1, { stepKm: 1, elevation: (km) => elevations[Math.round(km)]! });
  expect([...climbedOn(route(10, 13, 13.5, null, 20)).up]).toEqual([0, 0, 3.5, 3.5, 10]);
  expect([...climbedOn(route(null, 50, 40)).down]).toEqual([0, 0, 10]);
  expect(cumulativeDistances(route(1, 1, 1)).totalM).toBeCloseTo(2000, 6);
});
