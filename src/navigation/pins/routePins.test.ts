/*
 * Checks the direction pins of a route from plain geometry up to the finished GPX text. Two small
 * notations, `walk` for straight legs and `drive` for bends with a radius, produce places around
 * one starting point; these go either straight into the analysis, or through `gpxOf` as a file
 * into the functions that build a whole route. Expected names end in the distance from the start
 * in kilometres, so they check where a pin stands as well as what it says.
 */
import { expect, test } from 'vitest';
import { routeFromGpx } from '../watchRoute.ts';
import { analyzePins } from './analyzePins.ts';
import { buildRoutePins } from './buildRoutePins.ts';
import { makePins } from './makePins.ts';
import { optionalPins } from './optionalPins.ts';
import { pinName, pinWordsIn, watchPinName } from './pinNames.ts';
import { withPins } from './withPins.ts';

const START = { lat: 45, lon: 6, ele: null };
/**
 * Metres per degree at 45° north: a degree of longitude shrinks with the cosine of the latitude,
 * to about 78,715 m here. Both stay constant, so "E300 W300" comes back to the same place apart
 * from rounding.
 */
const [NORTH_M, EAST_M] = [110_540, 111_320 * Math.cos(Math.PI / 4)];
const WAYS: Record<string, [east: number, north: number]> = {
  N: [0, 1],
  E: [1, 0],
  S: [0, -1],
  W: [-1, 0],
  NE: [Math.SQRT1_2, Math.SQRT1_2],
  NW: [-Math.SQRT1_2, Math.SQRT1_2],
};

/** "N300 E50": the corners of a route, with distances in metres. */
function walk(legs: string) {
  // The start counts as a corner: "N300 E50" gives three places, and "N0" gives the same place
  // twice.
  const places = [START];
  // Letters are looked up as one direction, so "NE500" is a single diagonal leg. A direction that
  // `WAYS` lacks, such as SE, throws.
  for (const [, way, metres] of legs.matchAll(/([NESW]+)([\d.]+)/g)) {
    const [east, north] = WAYS[way!]!;
    const { lat, lon } = places.at(-1)!;
    places.push({
      lat: lat + (north * Number(metres)) / NORTH_M,
      lon: lon + (east * Number(metres)) / EAST_M,
      ele: null,
    });
  }
  return places;
}

/**
 * `more` goes in front of the track and holds waypoints. The track name is already escaped, so a
 * reader must turn it back into "A & B".
 */
const gpxOf = (places: { lat: number; lon: number }[], more = '') =>
  `<gpx version="1.1">${more}<trk><name>A &amp; B</name><trkseg>${places
    .map(({ lat, lon }) => `<trkpt lat="${lat}" lon="${lon}"></trkpt>`)
    .join('')}</trkseg></trk></gpx>`;

/**
 * "OK" pins are off unless asked for, so that the tables below list only the ends and the
 * directions.
 */
const namesOn = (places: ReturnType<typeof walk>, okPins = false) =>
  makePins(analyzePins(places), 'ambit', okPins).map(({ name }) => name);

/** "300 R90/20 100": 300 m straight on, a right bend of 90° with a radius of 20 m, and another 100 m. */
function drive(legs: string) {
  // The position is in metres from the start. The heading is in radians, clockwise from north,
  // which is why east takes the sine and north the cosine.
  let [east, north, heading] = [0, 0, 0];
  const places = [START];
  const go = (metres: number) => {
    east += Math.sin(heading) * metres;
    north += Math.cos(heading) * metres;
    places.push({ lat: START.lat + north / NORTH_M, lon: START.lon + east / EAST_M, ele: null });
  };
  for (const leg of legs.split(' ')) {
    // For a plain number the pattern doesn't match and all three stay undefined. The leg is then
    // driven straight, and the loop for the bend runs zero times.
    const [, side, degrees, radius] = /^([LR])(\d+)\/(\d+)$/.exec(leg) ?? [];
    if (!side) go(Number(leg));
    // Bends are drawn in steps of 10°, which is π / 18, negative to the left. R90 takes nine
    // steps; degrees that aren't a multiple of ten would be rounded up to the next step.
    const turn = ((side === 'L' ? -1 : 1) * Math.PI) / 18;
    for (let turned = 0; turned < Number(degrees ?? 0); turned += 10) {
      // Half of the turn comes before the step and half after it, so each step points along the
      // middle of its piece of the arc. With a radius of 20 m a step is about 3.5 m long.
      heading += turn / 2;
      go((Number(radius) * Math.PI) / 18);
      heading += turn / 2;
    }
  }
  return places;
}

// The distance of a pin counts every pass. In the stem with a loop, the fork is reached after 500
// m, and again after 500 + 4 × 300 = 1700 m, hence "Right 0.5" and "Straight 1.7". Routes that
// finish where they began expect no "End".
test.each([
  ['a straight line', 'N2000', ['Start', 'End']],
  ['a loop without a stem', 'N400 E400 S400 W400', ['Start']],
  ['one place', 'N0', ['Start']],
  ['there and back', 'N500 S500', ['Start', 'Turn back 0.5']],
  ['a small drawing error', 'N500 E10 W10 N500', ['Start', 'End']],
  ['a stem with a loop to its right', 'N500 E300 N300 W300 S800', ['Start', 'Right 0.5', 'Straight 1.7']],
  ['a crossing', 'N600 E300 S300 W600', ['Start', 'Straight 0.3', 'Straight 1.5', 'End']],
  ['a figure of eight', 'NE500 S707 NW1000 S707 NE500', ['Start', 'Straight 1.7']],
  [
    'a dead end off the route',
    'N500 E200 W200 N500',
    ['Start', 'Right 0.5', 'Turn back 0.7', 'Right 0.9', 'End'],
  ],
  ['a short dead end', 'N500 E40 W40 N500', ['Start', 'End']],
  [
    'a loop at the end of two carriageways',
    'N1000 E500 N500 W488 S1500',
    ['Start', 'Right 1.0', 'Straight 3.0', 'End'],
  ],
  [
    'a loop that starts at a door next to it',
    'N50 E400 N400 W800 S400 E400 S50',
    ['Start', 'Right 0.1', 'Right 2.4'],
  ],
  ['a parallel road', 'N900 E40 S900', ['Start', 'End']],
  [
    'a fork whose corner is cut slightly on the last pass',
    'N303 E300 W300 N300 S300 E300 W300 S303',
    [
      'Start',
      'Right 0.3',
      'Turn back 0.6',
      'Right 0.9',
      'Turn back 1.2',
      'Left 1.5',
      'Turn back 1.8',
      'Left 2.1',
    ],
  ],
])('%s', (_, legs, expected) => expect(namesOn(walk(legs))).toEqual(expected));

// Bends alone must not cause pins. In "back from a roundabout", the bends add up to 180°, and the
// middle of the circle lies at 500 + 21 + 52 = 573 m, hence "Turn back 0.6".
test.each([
  ['hairpins', '400 R170/10 300 L170/9 300 R170/8 300 L170/12 400', ['Start', 'End']],
  [
    'up hairpins and down again',
    '400 R170/10 300 L170/9 300 R170/8 300 L60/20 R300/20 L60/20 300 L170/8 300 R170/9 300 L170/10 400',
    ['Start', 'Turn back 1.5'],
  ],
  ['a roundabout', '500 L60/20 R120/20 L60/20 500', ['Start', 'End']],
  ['back from a roundabout', '500 L60/20 R300/20 L60/20 500', ['Start', 'Turn back 0.6']],
  ['there and back on two carriageways', '3000 R180/6 3000', ['Start', 'End']],
])('%s', (_, legs, expected) => expect(namesOn(drive(legs))).toEqual(expected));

// Corners in metres from the start, for shapes that the eight-way notation can't express. Only the
// words of the events are compared; the ends of the route aren't events.
test.each<[string, [east: number, north: number][], string[]]>([
  [
    'a fork whose branches both bend away',
    [
      [0, 500],
      [200, 900],
      [-280, 900],
      [0, 500],
      [0, 0],
    ],
    ['Right', 'Straight'],
  ],
  [
    'two carriageways that separate slowly',
    [
      [0, 1000],
      [-40, 1500],
      [0, 1900],
      [50, 1500],
      [10, 1000],
      [10, 0],
    ],
    ['Left', 'Straight'],
  ],
])('%s', (_, corners, words) => {
  const places = corners.map(([east, north]) => ({
    lat: START.lat + north / NORTH_M,
    lon: START.lon + east / EAST_M,
    ele: null,
  }));
  expect(analyzePins([START, ...places]).events.map(({ word }) => word)).toEqual(words);
});

/** A recorded track, which swings this many metres to each side of the real one. */
const recorded = (way: ReturnType<typeof walk>, errorM: number, phase: number) =>
  way.map((place, i) => ({ ...place, lon: place.lon + (errorM * Math.sin(i / 3 + phase)) / EAST_M }));

/**
 * Ten pairs of hairpins with a radius of 5 m. The straights are split into legs of 20 m, because
 * `recorded` can only shift places that exist.
 */
const steepPath = `400 ${'R170/5 20 20 20 L170/5 20 20 20 '.repeat(10)}100 100 100`;

test.each([
  ['drawn', 0],
  ['recorded', 3],
  ['recorded badly', 5],
])('a steep path up and down gets pins only where it turns back or forks: %s', (_, errorM) => {
  const path = drive(steepPath);
  // The ring is driven as a continuation of the path, to begin with the right position and
  // heading, and then the path is cut off. Its sides are 300 m including the corners, so it ends
  // where the path does.
  const ring = drive(`${steepPath} 290 R90/10 280 R90/10 280 R90/10 290`).slice(path.length);
  // Each part gets its own phase, so the way down doesn't lie exactly on the way up. At 5 m to
  // each side, two passes can be up to 10 m apart.
  const [up, around, down] = [path, ring, path.toReversed()].map((way, i) => recorded(way, errorM, i));
  const wordsOn = (way: typeof path) => analyzePins(way).events.map(({ word }) => word);
  expect(wordsOn([...up!, ...down!])).toEqual(['Turn back']);
  // The ring continues straight from the top of the path. After three right bends it arrives from
  // the right, so going back down is a left turn.
  expect(wordsOn([...up!, ...around!, ...down!])).toEqual(['Straight', 'Left']);
});

test('a route that turns back says so once, however badly it was recorded', () => {
  // 40 legs of 20 m. Without `trim`, the space at the end would make an empty last leg, which adds
  // the last place a second time.
  const way = drive('20 '.repeat(40).trim());
  const places = [...recorded(way, 5, 0), ...recorded(way.toReversed(), 5, 1)];
  expect(analyzePins(places).events.map(({ word }) => word)).toEqual(['Turn back']);
});

test('a day on a running track needs no pins, and is analysed within seconds', () => {
  // One lap is 2 × 85 m plus a full circle with a radius of 37 m, about 402 m in 39 places. 500
  // laps make 19,500 places over some 200 km, all within sight of each other again and again. No
  // line measures the time; that is left to the time limit of the test runner.
  const lap = drive('85 L180/37 85 L180/37');
  const laps = Array.from({ length: 500 }, (_, i) => recorded(lap, 3, i));
  expect(analyzePins(laps.flat()).events).toEqual([]);
});

// "Back, right 3.4" has 15 characters and stays as it is on the watch, while names of 18 are
// shortened: either the words are abbreviated or the distance is dropped.
test.each([
  [['Turn back'], 3400, 'Turn back 3.4', 'Turn back 3.4'],
  [['Turn back', 'Right'], 3400, 'Back, right 3.4', 'Back, right 3.4'],
  [['Start', 'Slight left'], null, 'Start, slight left', 'Start,SL'],
  [['Left', 'Turn back', 'Right'], 12_300, 'Left, back, right 12.3', 'L,B,R 12.3'],
  [['Slight right'], 112_300, 'Slight right 112.3', 'Slight right'],
])('%j at %j', (words, alongM, name, onWatch) => {
  expect(pinName(words, alongM)).toBe(name);
  expect(watchPinName(words, alongM)).toBe(onWatch);
  // The words must be readable from the shortened name too, so abbreviations have to stay
  // unambiguous and the distance can't be required.
  expect(pinWordsIn(onWatch)).toEqual(words);
});

// "Back" is a word only in combinations such as "Back, right"; a turnaround by itself is written
// "Turn back".
test.each(['Hut 2.3', 'Back', 'Left Bank 1.0', 'R 2', ''])('a waypoint named "%s" isn’t a pin', (name) =>
  expect(pinWordsIn(name)).toBeNull(),
);

test('there is an "OK" pin where no other pin follows for long', () => {
  expect(namesOn(walk('N500 E300 N300 W300 S800'), true)).toEqual([
    'Start',
    'Right 0.5',
    'OK 0.6',
    'Straight 1.7',
    'OK 1.8',
  ]);
});

test('a watch ties each pin to the right pass of a place', () => {
  // Twice over the same crossing, and back through it.
  const places = walk('N600 E300 S300 W600 E600');
  const { gpx, pins, stats } = buildRoutePins(gpxOf(places), { target: 'ambit', okPins: false });
  // The statistics leave out the two ends, hence the difference of 2.
  expect(stats).toMatchObject({ km: 2.4, pointsIn: 6, turnarounds: 1, pins: pins.length - 2 });
  const { waypoints, points, name } = routeFromGpx(gpx, 'R', 0);
  expect(name).toBe('A & B');
  expect(waypoints.map((waypoint) => waypoint.name)).toEqual(pins.map((pin) => pin.name));
  const indices = waypoints.map(({ pointIndex }) => pointIndex);
  expect(indices).toEqual(indices.toSorted((a, b) => a - b));
  // The crossing is passed at 0.3, 1.5 and 2.1 km. If two pins shared a point, the watch couldn't
  // tell these passes apart.
  expect(new Set(indices).size).toBe(waypoints.length);
  for (const { lat, lon, pointIndex } of waypoints) expect(points[pointIndex]).toMatchObject({ lat, lon });
});

test("a handheld gets the pins as flags, and the file's own places unless the route is reversed", () => {
  const hut = '<wpt lat="45" lon="6"><name>Hut &lt;1&gt;</name></wpt>';
  const file = gpxOf(walk('N500 S500'), hut);
  const { gpx } = buildRoutePins(file, { target: 'etrex' });
  // A dot doesn't match a line break, so the name of the track, which has no symbol on its line,
  // isn't among the matches. "Start" and "End" don't become flags.
  expect(gpx.match(/<name>.*?<\/sym>/g)).toEqual([
    '<name>Turn back 0.5</name><sym>Flag, Red</sym>',
    '<name>OK 0.6</name><sym>Pin, Green</sym>',
    '<name>Hut &lt;1&gt;</name><sym>Scenic Area</sym>',
  ]);
  expect(gpx).toContain(
    '    <name>A &amp; B</name>\n    <trkseg>\n      <trkpt lat="45.0000000" lon="6.0000000"></trkpt>',
  );
  expect(buildRoutePins(file, { target: 'etrex', reverse: true }).gpx).not.toContain('Hut');
});

test('a turn in the file becomes a pin, unless the line already has one there', () => {
  const places = walk('N600 E300 S300 W600');
  // The first turn lies on the crossing, which has its own pins already. The next two are plain
  // corners and become pins; the last is a whole degree of latitude away from the route and is
  // dropped.
  const turns = [walk('N300')[1]!, ...places.slice(1, 3), { lat: 46, lon: 6 }].map(
    ({ lat, lon }) => `<wpt lat="${lat}" lon="${lon}"><name>Turn right</name></wpt>`,
  );
  const { pins, stats } = buildRoutePins(gpxOf(places, turns.join('')), { target: 'ambit', okPins: false });
  expect(pins.map(({ name }) => name)).toEqual([
    'Start',
    'Straight 0.3',
    'Right 0.6',
    'Right 0.9',
    'Straight 1.5',
    'End',
  ]);
  expect(stats).toMatchObject({ junctions: 1, decisions: 2, turnarounds: 0, pins: 4 });
});

test('a route on the watch gives up its pins in the same order as a new one, starting with turns from its file', () => {
  const corner = walk('N300 E300')[2]!;
  const turn = `<wpt lat="${corner.lat}" lon="${corner.lon}"><name>Turn right</name></wpt>`;
  const { route, optional } = withPins(gpxOf(walk('N300 E300 N300 W300 S900'), turn), 'R', 0);
  // The order holds indices into the waypoints of the route, with the least needed first.
  const inOrder = ({ order }: typeof optional) => order.map(({ at }) => route.waypoints[at]!.name);
  expect(inOrder(optional).filter((name) => !name.startsWith('OK'))).toEqual([
    'Right 0.6',
    'Straight 1.5',
    'Right 0.3',
  ]);
  // `optionalPins` gets nothing but the route, so the order must follow from what the route itself
  // holds. This comparison includes the "OK" pins.
  expect(inOrder(optionalPins(route))).toEqual(inOrder(optional));
});

test('a watch gets no more pins than it can hold, and "OK" pins only if all others fit', () => {
  const deadEnds = (count: number) => gpxOf(walk('N200 E200 W200 '.repeat(count)));
  // With 26 dead ends there are 78 pins besides the "OK" ones, which leaves room for two of those.
  // With 40, the others fill all 80 places.
  for (const count of [26, 40]) {
    const { pins } = buildRoutePins(deadEnds(count), { target: 'ambit' });
    expect(pins).toHaveLength(80);
    expect([pins[0]?.name, pins.at(-1)?.name]).toEqual(['Start', 'End']);
    expect(pins.filter(({ kind }) => kind === 'ok')).toHaveLength(count === 26 ? 2 : 0);
  }
});
