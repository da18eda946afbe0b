import { expect, test } from 'vitest';
import { nearestPointIndex, parseGpxWaypoints, parseRouteGpx } from './gpxRoute.ts';

const gpx = (...parts: string[]) => `<?xml version="1.0"?>\n<gpx version="1.1">${parts.join('\n')}</gpx>`;
const points = (tag: string, ...places: [lat: number | string, lon: number | string, inner?: string][]) =>
  places.map(([lat, lon, inner = '']) => `<${tag} lat="${lat}" lon='${lon}'>${inner}</${tag}>`).join('');
const track = (name: string, ...segments: string[]) =>
  `<trk>${name}${segments.map((segment) => `<trkseg>${segment}</trkseg>`).join('')}</trk>`;
const two = points('trkpt', [1, 2], [3, 4]);

test('a route goes before tracks, and tracks are joined where no route point is usable', () => {
  const route = `<rte>${points('rtept', [1, 2, '<ele>12.5</ele>'], [95, ' 3 east', '<ele></ele>'], ['x', 1], [0, 0, '<ele>n/a</ele>'])}</rte>`;
  expect(parseRouteGpx(gpx(track('', two), route), 'R').points).toEqual([
    { latitude: 1, longitude: 2, elevation: 12.5 },
    { latitude: 95, longitude: 3, elevation: null },
    { latitude: 0, longitude: 0, elevation: null },
  ]);
  const unusable = '<rte><rtept lat="1"></rtept></rte>';
  const joined = parseRouteGpx(gpx(unusable, track('', two, points('trkpt', [5, 6]))), 'R');
  expect(joined.points.map(({ latitude }) => latitude)).toEqual([1, 3, 5]);
  expect(joined.waypoints).toEqual([
    { name: 'Start', latitude: 1, longitude: 2 },
    { name: 'End', latitude: 5, longitude: 6 },
  ]);
});

test.each([
  ['<metadata><author><name>Ann</name></author><name>2024</name></metadata>', '<name>A</name>', '2024'],
  ['<metadata><name>  </name></metadata>', '<name>A</name>', 'R'],
  [
    '<metadata><author><name>Ann</name></author></metadata>',
    '<name lang="fr">Caf&#xe9; &amp; <![CDATA[<b>]]></name>',
    'Café & <b>',
  ],
  [track('<name>B</name>', two), '<name>A</name>', 'R'],
  [
    '<rte><name>Route</name><rtept lat="1" lon="1"><name>Fork</name></rtept><rtept lat="2" lon="2"/></rte>',
    '<name>A</name>',
    'Route',
  ],
  [
    '<rte><rtept lat="1" lon="1"><name>Fork</name></rtept><rtept lat="2" lon="2"/></rte>',
    '<name>A</name>',
    'A',
  ],
])('the name of %s and a track with %s is %s', (other, name, expected) =>
  expect(parseRouteGpx(gpx(other, track(name, two)), 'R').name).toBe(expected),
);

test('only places typed as waypoints belong to a route; unnamed ones are counted', () => {
  const xml = gpx(
    points(
      'wpt',
      [1, 1, '<name>Hut</name><link><type>waypoint</type></link><type>Summit</type>'],
      [2, 2, '<name/><type>Waypoint </type>'],
      [3, 3, '<extensions><name>Other</name></extensions><type>WAYPOINT</type>'],
      [4, 4, '<name>End of road</name>'],
    ),
    track('', two),
  );
  expect(parseRouteGpx(xml, 'R').waypoints.map(({ name }) => name)).toEqual(['POI 1', 'POI 2']);
  expect(parseGpxWaypoints(xml).map(({ name }) => name)).toEqual(['Hut', 'POI 2', 'POI 3', 'End of road']);
});

test.each([
  ['<html></html>', 'Invalid GPX file'],
  ['<gpx></gpx>', 'Invalid GPX file'],
  ['<gpx version="1.1"></gpx>', 'There is no route in this file'],
  [gpx(track('', points('trkpt', [1, 2]))), 'There is no route'],
])('%s is no route', (xml, message) => expect(() => parseRouteGpx(xml, 'R')).toThrow(message));

test('the nearest point is the first of equally near ones', () => {
  const line = [0, 2, 2].map((latitude) => ({ latitude, longitude: 0 }));
  expect(nearestPointIndex(line, { latitude: 3, longitude: 0 })).toBe(1);
  expect(nearestPointIndex(line, { latitude: 1, longitude: 0 })).toBe(0);
  expect(nearestPointIndex([], { latitude: 1, longitude: 0 })).toBe(0);
});
