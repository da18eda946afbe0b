import { expect, test } from 'vitest';
import type { WatchNavigation } from '../devices/watch/navigationRegions.ts';
import { existingRoutesToKeep, mergeRoutes, storedName } from './routeLimits.ts';
import { douglasPeucker, simplifyRoute } from './simplifyRoute.ts';
import { routeFromGpx } from './watchRoute.ts';

const M = 180 / Math.PI / 6_378_100;
/** On the equator, in metres. */
const places = (...metres: [east: number, north: number][]) =>
  metres.map(([east, north]) => ({ lat: north * M, lon: east * M }));

test('points that are farther off than the tolerance stay, and so do mandatory ones', () => {
  const line = places([0, 0], [100, 0], [200, 3], [300, 0], [400, 0]);
  expect(douglasPeucker(line, 2, [], 0)).toEqual([0, 2, 4]);
  expect(douglasPeucker(line, 3.01, [], 0)).toEqual([0, 4]);
  expect(douglasPeucker(line, 3.01, [3, 3, 0, 9, -1], 0)).toEqual([0, 3, 4]);
  // There and back: both ends are in one place.
  expect(douglasPeucker(places([0, 0], [50, 0], [0, 0]), 2, [], 0)).toEqual([0, 1, 2]);
  expect(simplifyRoute(line, 5)).toEqual([0, 1, 2, 3, 4]);
  expect(simplifyRoute(line, 2)).toEqual([0, 4]);
  expect(simplifyRoute(line, 3, [1, 2])).toBeNull();
});

test.each([
  ['Tour du Mont Blanc', 'Tour du Mont Bl'],
  ['Évasion du Vercors', 'Évasion du Ver'],
  ['Ten letters, and more', 'Ten letters, an'],
  ['Fourteen chars and', 'Fourteen chars'],
  ['Mountain range 🏔', 'Mountain range'],
])('the watch keeps %s as "%s"', (name, stored) => expect(storedName(name)).toBe(stored));

const route = (name: string, ...at: number[]) => ({
  name,
  points: at.map((lat) => ({ lat, lon: 0, ele: 5 })),
  distanceM: 1,
  ascentM: 2,
  descentM: 3,
});
const waypoint = (name: string, routeName: string, lat: number, rank?: number) => ({
  name,
  routeName,
  lat,
  lon: 0,
  rank,
});
const incoming = {
  name: 'Tour du Mont Blanc 2',
  points: [{ lat: 1, lon: 1, alt: null }],
  waypoints: [],
  distanceM: 0,
  ascentM: 0,
  descentM: 0,
  timestampSec: 7,
};

test('a new route replaces the one with its name and leaves the others as they were', () => {
  const navigation: WatchNavigation = {
    routes: [route('Tour du Mont Bl', 1, 2), route('Dot', 1), route('Loop', 1, 2, 3, 1), route('Bare', 4, 5)],
    waypoints: [
      waypoint('Home', '', 1),
      waypoint('Back', 'Loop', 1, 2),
      waypoint('Top', 'Loop', 3, 1),
      waypoint('Out', 'Loop', 1, 1),
    ],
  };
  const merged = mergeRoutes(navigation, incoming);
  expect(merged.map(({ name }) => name)).toEqual(['Loop', 'Bare', 'Tour du Mont Blanc 2']);
  const tied = merged.map(({ waypoints }) => waypoints.map(({ name, pointIndex }) => [name, pointIndex]));
  expect(tied.slice(0, 2)).toEqual([
    [
      ['Top', 2],
      ['Out', 3],
      ['Back', 3],
    ],
    [
      ['Start', 0],
      ['End', 1],
    ],
  ]);
  expect(merged[0]).toMatchObject({ distanceM: 1, ascentM: 2, descentM: 3, timestampSec: 7 });
  expect(existingRoutesToKeep(navigation, 'Bare', 7)).toHaveLength(2);
});

test('routes with the same stored name each keep their own waypoints', () => {
  const stages = ['Grand tour stage 1', 'Grand tour stage 2'].map(storedName);
  const navigation: WatchNavigation = {
    routes: stages.map((name, stage) => route(name, stage, stage + 1)),
    waypoints: stages.flatMap((name, stage) => [
      waypoint(`From ${stage}`, name, stage, 0),
      waypoint(`To ${stage}`, name, stage + 1, 1),
    ]),
  };
  const kept = existingRoutesToKeep(navigation, 'Other', 7);
  expect(kept.map(({ waypoints }) => waypoints.map(({ name }) => name))).toEqual([
    ['From 0', 'To 0'],
    ['From 1', 'To 1'],
  ]);
});

test.each([
  [
    Array.from({ length: 50 }, (_, i) => route(`R${i}`, 1, 2)),
    'The watch holds 50 routes; it has 50 already',
  ],
  [
    [route('Long', ...Array(10_000).keys())],
    'The watch holds 10,000 route points in all; this would make 10,001',
  ],
])('a route that doesn’t fit is refused with the limit that it exceeds', (routes, message) => {
  const waypoints = routes.map(({ name }) => waypoint('W', name, 1));
  expect(() => mergeRoutes({ routes, waypoints }, incoming)).toThrow(message);
});

const gpx = (tag: string, count: number, inside = (_: number) => '') =>
  Array.from(
    { length: count },
    (_, i) => `<${tag} lat="${45 + i / 1e4}" lon="${6 + Math.sin(i) / 1e3}">${inside(i)}</${tag}>`,
  ).join('');

test('a long track is thinned around its waypoints, but measured with all of its points', () => {
  const lon = 6 + Math.sin(1234) / 1e3;
  const places = `<wpt lat="45.1234" lon="${lon}"><name>A very long name indeed</name><type>Waypoint</type></wpt>`;
  const track = gpx('trkpt', 5000, (i) => (i === 2 ? '' : `<ele>${i % 2 ? 10.5 : 20}</ele>`));
  const made = routeFromGpx(
    `<gpx version="1.1">${places}<trk><trkseg>${track}</trkseg></trk></gpx>`,
    'Twenty letters long!',
    1999,
  );
  expect(made.points.length).toBeLessThanOrEqual(1000);
  expect(made).toMatchObject({
    name: 'Twenty letters long!',
    timestampSec: 1,
    // Without the noise of its heights.
    ascentM: 735,
    descentM: 735,
  });
  expect(made.distanceM).toBeGreaterThan(200_000);
  const [tied] = made.waypoints;
  expect(tied).toMatchObject({ name: 'A very long nam', lat: 45.1234 });
  expect(made.points[tied!.pointIndex]).toMatchObject({ lat: 45.1234, alt: 20 });
});

test('across the date line, a bend stays and a place is tied to the nearest point', () => {
  const road = Array.from({ length: 2000 }, (_, i) => ({
    lat: -17 + i / 1e4,
    lon: 179.9 + (i < 1000 ? i : 2000 - i) / 5e3,
  })).map(({ lat, lon }) => ({
    lat,
    lon: lon > 180 ? lon - 360 : lon,
  }));
  const points = road.map(({ lat, lon }) => `<trkpt lat="${lat}" lon="${lon}"></trkpt>`);
  const hut = '<wpt lat="-16.95" lon="179.9999"><name>Hut</name><type>Waypoint</type></wpt>';
  const made = routeFromGpx(`<gpx>${hut}<trk><trkseg>${points.join('')}</trkseg></trk></gpx>`, 'Fiji', 0);
  expect(made.points.length).toBeLessThan(10);
  expect(made.points.some(({ lon }) => lon < 0 && lon > -179.91)).toBe(true);
  const { lat } = made.points[made.waypoints[0]!.pointIndex]!;
  expect(lat).toBeCloseTo(-16.95, 3);
});
