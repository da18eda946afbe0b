/*
 * Builds small GPX texts from string helpers, runs them through the GPX readers and checks the
 * line, name, places and turns that come out. The longer cases set a winding road beside a few
 * clicked points, so the number of points in the result tells which line was chosen. Nothing is
 * shared between tests except constant text.
 */
import { expect, test } from 'vitest';
import { nearestPointIndex, parseGpxWaypoints, parseRouteGpx } from './gpxRoute.ts';

const gpx = (...parts: string[]) => `<?xml version="1.0"?>\n<gpx version="1.1">${parts.join('\n')}</gpx>`;
/**
 * Latitudes get double quotes and longitudes single ones, so both styles are read throughout.
 * Coordinates may be strings, which lets a test write malformed ones.
 */
const points = (tag: string, ...places: [lat: number | string, lon: number | string, inner?: string][]) =>
  places.map(([lat, lon, inner = '']) => `<${tag} lat="${lat}" lon='${lon}'>${inner}</${tag}>`).join('');
const track = (name: string, ...segments: string[]) =>
  `<trk>${name}${segments.map((segment) => `<trkseg>${segment}</trkseg>`).join('')}</trk>`;
/**
 * The shortest track that counts as a route, since one point is refused.
 */
const two = points('trkpt', [1, 2], [3, 4]);

test('points keep their coordinates and heights, and tracks are joined if no route point is usable', () => {
  // Of these four points only the one with latitude "x" is dropped. " 3 east" is read as 3, and an
  // empty or non-numeric height becomes null.
  const route = `<rte>${points('rtept', [1, 2, '<ele>12.5</ele>'], [95, ' 3 east', '<ele></ele>'], ['x', 1], [0, 0, '<ele>n/a</ele>'])}</rte>`;
  expect(parseRouteGpx(gpx(route), 'R').points).toEqual([
    { lat: 1, lon: 2, ele: 12.5 },
    { lat: 95, lon: 3, ele: null },
    { lat: 0, lon: 0, ele: null },
  ]);
  // The first route point has no longitude, which leaves a single point and no line. The points
  // come from both track segments instead: 1 and 3, then 5.
  const unusable = '<rte><rtept lat="1"></rtept><rtept lat="9" lon="9"></rtept></rte>';
  const joined = parseRouteGpx(gpx(unusable, track('', two, points('trkpt', [5, 6]))), 'R');
  expect(joined.points.map(({ lat }) => lat)).toEqual([1, 3, 5]);
  // Without any `wpt` in the file, the two ends of the line stand in for places.
  expect(joined.waypoints).toEqual([
    { name: 'Start', lat: 1, lon: 2 },
    { name: 'End', lat: 5, lon: 6 },
  ]);
});

/** A road that winds north, a little to the side of the places that were clicked. */
const road = (tag: string, from: number, to: number, step = 0.001, east = 0.0003) =>
  points(
    tag,
    ...Array.from(
      { length: Math.round((to - from) / step) + 1 },
      (_, i) => [from + i * step, 6 + east + 0.003 * Math.sin(i / 9)] as [number, number],
    ),
  );
const clicked = (...latitudes: number[]) =>
  points('rtept', ...latitudes.map((lat) => [lat, 6] as [number, number]));
/**
 * The first route point carries 51 road points in its extensions, under a prefix of their own.
 * With the three route points that makes 54.
 */
const between = `<rte>${points('rtept', [45, 6, `<extensions><g:Way>${road('g:rpt', 45, 45.05)}</g:Way></extensions>`], [45.05, 6], [45.1, 6])}</rte>`;

// The number is the expected count of points. A road from 45 to 45.1 in steps of 0.001 has 101,
// and so do two parts of 51 and 50. With several routes, two tracks of 41 points and the 2 clicked
// points of the route without a track give 84. The farther of two tracks has 199 points, so 101
// shows that closeness wins over detail.
test.each([
  [
    'the track next to the route',
    [`<rte>${clicked(45, 45.05, 45.1)}</rte>`, track('', road('trkpt', 45, 45.1))],
    101,
  ],
  [
    'a track in several parts',
    [
      track('', road('trkpt', 45, 45.05)),
      track('', road('trkpt', 45.051, 45.1)),
      `<rte>${clicked(45, 45.1)}</rte>`,
    ],
    101,
  ],
  [
    'the one of several tracks that leads there',
    [
      track('', road('trkpt', 44, 44.1)),
      track('', road('trkpt', 45, 45.1)),
      `<rte>${clicked(45, 45.05, 45.1)}</rte>`,
    ],
    101,
  ],
  [
    'for several routes, the track of each that has one',
    [
      track('', road('trkpt', 45.06, 45.1)),
      track('', road('trkpt', 45, 45.04)),
      ...[clicked(45, 45.04), clicked(45.045, 45.055), clicked(45.06, 45.1)].map(
        (way) => `<rte>${way}</rte>`,
      ),
    ],
    84,
  ],
  [
    'the track, even if a hotel at the start and a viewpoint are off it',
    [
      `<rte>${points('rtept', [45, 6.01], [45.05, 5.994], [45.1, 6])}</rte>`,
      track('', road('trkpt', 45, 45.1)),
    ],
    101,
  ],
  [
    'the track, even if one of twelve places is somewhere else',
    [
      `<rte>${clicked(45, 45.01, 45.02, 45.03, 45.04)}${points('rtept', [45.2, 6])}${clicked(45.05, 45.06, 45.07, 45.08, 45.09, 45.1)}</rte>`,
      track('', road('trkpt', 45, 45.1)),
    ],
    101,
  ],
  [
    'the closer of two tracks',
    [
      `<rte>${clicked(45, 45.05, 45.1)}</rte>`,
      track('', road('trkpt', 45, 45.099, 0.0005, 0.005)),
      track('', road('trkpt', 45, 45.1)),
    ],
    101,
  ],
  ['the points inside the route', [between], 54],
  [
    'the points inside the route, not a track that leads back',
    [
      between,
      track(
        '',
        ...[road('trkpt', 45, 45.1)].map((way) =>
          way
            .split(/(?=<trkpt)/)
            .reverse()
            .join(''),
        ),
      ),
    ],
    54,
  ],
  [
    'the route, not a track elsewhere',
    [`<rte>${clicked(45, 45.05, 45.1)}</rte>`, track('', road('trkpt', 45, 45.1, 0.001, 0.02))],
    3,
  ],
  [
    'the route, not a track with fewer points',
    [`<rte>${road('rtept', 45, 45.1)}</rte>`, track('', road('trkpt', 45, 45.1, 0.01))],
    101,
  ],
])('the line that follows the road is %s', (_, parts, count) => {
  const line = parseRouteGpx(gpx(...parts), 'R').points;
  expect(line).toHaveLength(count);
  // Checks that the line runs north without turning back, even where the file lists its tracks in
  // another order. `toSorted` compares numbers as text here, which works because all expected
  // latitudes start with 45.
  expect(line.map(({ lat }) => lat)).toEqual(line.map(({ lat }) => lat).toSorted());
});

// A blank name in the metadata still ends the search, so the result is the fallback "R" and not
// the track's "A". Names of an author or a route point don't count as the file's name, and with
// two tracks neither one's name is used.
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

test('a place has a name or a symbol; turns and clicked points aren’t places', () => {
  // Each latitude is the place's number in this list, which makes the turns below easy to trace.
  // The name of 3 sits in its extensions, so it counts as nameless. 5 and 6 differ only in their
  // type, and that alone makes 6 a turn.
  const places: Parameters<typeof points>[1][] = [
    [1, 1, '<name>Hut</name><link><type>waypoint</type></link><type>Summit</type>'],
    [2, 2, '<name/><sym>Drinking Water</sym>'],
    [3, 3, '<extensions><name>Other</name></extensions>'],
    [4, 4, '<name>Left Bank</name><desc>Turn left</desc>'],
    [5, 5, '<name>Left</name><type>Waypoint</type>'],
    [6, 6, '<name>Left</name><type>Left</type>'],
    [7, 7, '<name>Tournez à droite sur D 902</name>'],
    [8, 8, '<name>Wendenstock</name>'],
  ];
  // The track is there because `parseRouteGpx` throws without a line of two points.
  const xml = gpx(points('wpt', ...places), track('', two));
  const { waypoints, turns } = parseRouteGpx(xml, 'R');
  expect(waypoints.map(({ name }) => name)).toEqual([
    'Hut',
    'Drinking Water',
    'Left Bank',
    'Left',
    'Wendenstock',
  ]);
  expect(turns.map(({ word, lat }) => [word, lat])).toEqual([
    ['Left', 6],
    ['Right', 7],
  ]);
  // This reader keeps nameless points and turns too. Two waypoints come before the nameless one,
  // hence "POI 3".
  expect(
    parseGpxWaypoints(xml)
      .map(({ name }) => name)
      .slice(0, 3),
  ).toEqual(['Hut', 'Drinking Water', 'POI 3']);
});

// The last case has a direction word only as part of a street name, so it must give no turn.
test.each([
  ['<name>Turn slight left</name>', 'Slight left'],
  ['<desc>Keep right onto A 7</desc>', 'Slight right'],
  ['<desc>Links abbiegen auf Hauptstraße</desc>', 'Left'],
  ['<extensions><turn>TSHR</turn><offset>12</offset></extensions>', 'Right'],
  ['<desc>Prenez à droite sur D 112</desc>', 'Right'],
  ['<desc>Continuer tout droit</desc>', 'Straight'],
  ['<cmt>Make a U-turn</cmt>', 'Turn back'],
  ['<cmt>Continue onto Rue Droite</cmt>', undefined],
])('a route point with %s says %s', (inner, word) => {
  // The second point is bare, so a turn can only come from the first.
  const route = `<rte>${points('rtept', [1, 2, inner], [3, 4])}</rte>`;
  expect(parseRouteGpx(gpx(route), 'R').turns[0]?.word).toBe(word);
});

test('elements may have a prefix', () => {
  const xml = gpx(points('wpt', [1, 2, '<name>Hut</name>']), track('<name>Club ride</name>', two));
  // Puts the prefix on opening and closing tags alike. The XML declaration stays as it is, because
  // a question mark follows its bracket.
  const route = parseRouteGpx(xml.replace(/(<\/?)(?=\w)/g, '$1ns0:'), 'R');
  expect(route).toEqual(parseRouteGpx(xml, 'R'));
  // Equality alone would also hold if both readings had lost the name or the place.
  expect(route).toMatchObject({ name: 'Club ride', waypoints: [{ name: 'Hut' }] });
});

// A `gpx` element with attributes but no content passes as GPX and fails later, for lack of
// points. `toThrow` accepts a part of the message, as in the last case.
test.each([
  ['<html></html>', 'Invalid GPX file'],
  ['<gpx></gpx>', 'Invalid GPX file'],
  ['<gpx version="1.1"></gpx>', 'There is no route in this file'],
  [gpx(track('', points('trkpt', [1, 2]))), 'There is no route'],
])('%s isn’t a route', (xml, message) => expect(() => parseRouteGpx(xml, 'R')).toThrow(message));

test('of several equally near points, the first one is used', () => {
  const line = [0, 2, 2].map((lat) => ({ lat, lon: 0 }));
  // The squared distances are 9, 1 and 1; a later point must be strictly nearer to replace an
  // earlier one.
  expect(nearestPointIndex(line, { lat: 3, lon: 0 })).toBe(1);
  expect(nearestPointIndex(line, { lat: 1, lon: 0 })).toBe(0);
  // With no points the start index comes back, so 0 doesn't prove that a point exists.
  expect(nearestPointIndex([], { lat: 1, lon: 0 })).toBe(0);
});
