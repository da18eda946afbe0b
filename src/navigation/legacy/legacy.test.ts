/*
 * Checks the route region byte by byte, then whole transfers, backups and restores against a
 * virtual watch. The first tests build regions with `appendLegacyRoutes` and read them back with
 * `parseRoutes`, without any link. Those that call `linked` work on a watch that already holds the
 * route “To the cove” and the place “Home”, which is why these come first in the expected lists.
 * The last one checks the encoding of waypoints alone.
 */
import { expect, test } from 'vitest';
import { messageOf } from '../../app/errors.ts';
import { bytesToBase64 } from '../../base/bytes.ts';
import { speakFrench } from '../../base/language.ts';
import { connect, getDeviceInfo } from '../../devices/watch/connector.ts';
import { e7 } from '../../devices/watch/legacyFields.ts';
import { encodeWaypoints, legacyRouteWaypoints } from '../../devices/watch/legacyPlaces.ts';
import { phoneWithWatch } from '../../virtual/test/phoneWithWatch.ts';
import { backupLegacyRoutes, backupLegacyWaypoints } from './heldNavigation.ts';
import { appendLegacyRoutes, checksum, parseHead, parseRoutes, routeDistanceM } from './routeRegion.ts';
import { restoreLegacyRoutes, restoreLegacyWaypoints, sendLegacyRoute } from './transfer.ts';

const short = [
  { lat: 45, lon: 6 },
  { lat: 45.001, lon: 6.002 },
];
const route = (name: string, count = 2) => ({
  name,
  points: Array.from({ length: count }, (_, i) => ({ lat: 45 + i / 1000, lon: 6 })),
  distanceM: 7,
});
const view = (bytes: Uint8Array) => new DataView(bytes.buffer, bytes.byteOffset, bytes.length);

test('a route is stored in metres from its centre', () => {
  // The points lie 111 m apart northward and 157 m eastward, which gives 192.4 m, cut to whole
  // metres.
  expect(routeDistanceM(short)).toBe(192);
  const image = appendLegacyRoutes(null, [{ name: 'Évasion du Vercors', points: short, distanceM: 192 }]);
  const record = view(image.subarray(32, 80));
  // É takes the single byte 0xC9, as in Latin-1. Fifteen letters fit, and the sixteenth byte stays
  // zero.
  expect([...image.subarray(32, 48)]).toEqual([0xc9, ...new TextEncoder().encode('vasion du Verc'), 0]);
  // The middle of 45 and 45.001 is 45.0005. From there it is 55.6 m to the northern point and 78.6
  // m to the eastern one, both cut to whole metres.
  expect([26, 30, 34, 38].map((at) => record.getInt32(at, true))).toEqual([450_005_000, 60_010_000, 78, 55]);
  expect([0, 4, 8, 12].map((at) => view(image).getInt32(2432 + at, true))).toEqual([-78, -55, 78, 55]);
  // 0x29B1 is the well-known check value of this CRC for the digits 1 to 9.
  expect(checksum(new TextEncoder().encode('123456789'))).toBe(0x29b1);
  expect(view(image).getUint16(12, true)).toBe(checksum(image.subarray(32, 80), image.subarray(2432)));
  const [read] = parseRoutes(bytesToBase64(image));
  expect(read).toMatchObject({ name: 'Évasion du Verc', distanceM: 192 });
  // Only about four decimals can come back, since positions are stored in whole metres and a metre
  // is about 0.00001 degrees.
  expect(read?.points[0]?.lat).toBeCloseTo(45, 4);
  expect(read?.points[1]?.lon).toBeCloseTo(6.002, 4);
  expect([2.5e-7, 3.5e-7, -2.5e-7].map(e7)).toEqual([2, 4, -2]);
});

test('new routes follow the existing ones', () => {
  // Forty zero bytes are long enough for a head but lack its first number, so they count as a
  // region without routes.
  const one = appendLegacyRoutes(new Uint8Array(40), [route('A', 3)]);
  const three = appendLegacyRoutes(one, [route('B'), route('C', 4)]);
  expect(three.subarray(32, 80)).toEqual(one.subarray(32, 80));
  expect(parseHead(bytesToBase64(three))).toEqual({ routeCount: 3, pointCount: 9 });
  expect(parseRoutes(bytesToBase64(three)).map(({ points }) => points.length)).toEqual([3, 2, 4]);
  // Cut off within the last route's points.
  expect(parseRoutes(bytesToBase64(three.subarray(0, -20))).map(({ points }) => points.length)).toEqual([
    3, 2, 1,
  ]);
});

/**
 * Each case first builds the held routes with the same function, so these must pass its checks
 * themselves. In the last case 9,990 points are held and 11 more exceed the limit by one.
 */
const many = (count: number, points = 2) => Array.from({ length: count }, (_, i) => route(`R${i}`, points));
test.each([
  [many(50), [route('New')], 'The watch holds 50 routes and has 50: remove some first.'],
  [[], [route('Long', 1001)], '“Long” has 1,001 points; the watch takes 1,000 per route.'],
  [[], [route('None', 0)], '“None” has no points.'],
  [
    [...many(9, 1000), route('Last', 990)],
    [route('New', 11)],
    'The watch holds 10,000 route points in all; this would make 10,001.',
  ],
])('routes that don’t fit are refused with the reason', (held, added, message) => {
  expect(() => appendLegacyRoutes(appendLegacyRoutes(null, held), added)).toThrow(message);
});

const sent = (name: string, waypoints = 2) => ({
  ...route(name, 5),
  points: route(name, 5).points.map((point) => ({ ...point, alt: null })),
  waypoints: Array.from({ length: waypoints }, (_, i) => ({ lat: 45, lon: 6, name: `W${i}`, pointIndex: 0 })),
  ascentM: 0,
  descentM: 0,
  timestampSec: 0,
});
async function linked() {
  const { port, plugIn } = phoneWithWatch();
  const watch = plugIn('Duck');
  await connect();
  await getDeviceInfo();
  return { watch, port };
}

test('a route is added to those on the watch, and its waypoints follow the listed places', async () => {
  await linked();
  // The name is cut to its first 15 letters, “Ridge above the”, and the waypoints carry the same
  // cut name, which ties them to their route.
  expect(await sendLegacyRoute(sent('Ridge above the lake'))).toMatchObject({ routesKept: 1 });
  const region = await backupLegacyRoutes();
  expect(parseRoutes(bytesToBase64(region!.bytes)).map(({ name }) => name)).toEqual([
    'To the cove',
    'Ridge above the',
  ]);
  const listed = await backupLegacyWaypoints();
  expect(listed?.map(({ name, routeName }) => [name, routeName])).toEqual([
    ['Home', ''],
    ['W0', 'Ridge above the'],
    ['W1', 'Ridge above the'],
  ]);
  // Home and the two waypoints above make 3 places; 97 more fill the list to exactly 100, so that
  // a single further one is refused.
  await sendLegacyRoute(sent('Full', 97));
  speakFrench(true);
  const refusal = await sendLegacyRoute(sent('Over', 1)).catch(messageOf);
  // Set back before the expectation, because a failure there would leave the later tests in
  // French.
  speakFrench(false);
  expect(refusal).toMatch(
    /^La montre ne peut contenir que 100 POI.* Elle en a 100, et cet itinéraire en ajoute 1/,
  );
});

test('a route that is sent again is completed, not added twice; a different one with its name is added', async () => {
  const { port } = await linked();
  // The line is written before the waypoints, so this failure leaves a route without its
  // waypoints. The first repeat adds them and the second finds nothing to add.
  port.control.failNext('writeLegacyWaypoints', 'cable');
  await expect(sendLegacyRoute(sent('Łysa Góra'))).rejects.toThrow('cable');
  for (const name of ['Łysa Góra', 'Łysa Góra']) await sendLegacyRoute(sent(name));
  const { points, ...other } = sent('Łysa Góra');
  // Without its first point it is another route, so it gets a number after its name. Ł is not in
  // Latin-1 and becomes L, whereas ó is and stays.
  expect(await sendLegacyRoute({ ...other, points: points.slice(1) })).toMatchObject({
    nameOnWatch: 'Lysa Góra (2)',
  });
  const region = await backupLegacyRoutes();
  expect(parseRoutes(bytesToBase64(region!.bytes)).map(({ name }) => name)).toEqual([
    'To the cove',
    'Lysa Góra',
    'Lysa Góra (2)',
  ]);
  const listed = await backupLegacyWaypoints();
  expect(listed?.map(({ routeName }) => routeName)).toEqual([
    '',
    ...['Lysa Góra', 'Lysa Góra'],
    ...['Lysa Góra (2)', 'Lysa Góra (2)'],
  ]);
});

test('a route across the date line stays in one piece', () => {
  // Taken as they are, these longitudes would have their middle at 0, on the other side of the
  // earth. Counted as 179.9 and 180.1, they have it at 180.
  const points = [179.9, -179.9].map((lon) => ({ lat: -17, lon }));
  const [read] = parseRoutes(
    bytesToBase64(appendLegacyRoutes(null, [{ name: 'Fiji', points, distanceM: 0 }])),
  );
  expect(read?.points.map(({ lon }) => lon.toFixed(3))).toEqual(['179.900', '-179.900']);
});

test('a backup restores routes and places', async () => {
  const { watch } = await linked();
  await sendLegacyRoute(sent('Ridge'));
  const [routes, places] = [await backupLegacyRoutes(), await backupLegacyWaypoints()];
  watch.waypoints = new Uint8Array();
  // Zeros over the 32 bytes of the head are enough to make the region count as empty, though the
  // records and points behind it are still in memory.
  watch.memory.write(270_000, new Uint8Array(32));
  expect(await backupLegacyRoutes()).toBeNull();
  expect(await backupLegacyWaypoints()).toBeNull();
  expect(await restoreLegacyWaypoints(places!)).toEqual({ count: 3 });
  expect(await restoreLegacyRoutes(routes!.bytes)).toEqual({ routeCount: 2 });
  expect([await backupLegacyRoutes(), await backupLegacyWaypoints()]).toEqual([routes, places]);
});

test.each([
  ['readLegacyRegion', '', 'The watch sent only part of its memory.'],
  ['writeLegacyWaypoints', -1, 'The watch refused this change.'],
])('restoring places changes nothing if %s returns %j', async (operation, answer, message) => {
  const { watch, port } = await linked();
  const { waypoints } = watch;
  port.control.answerNext(operation, answer);
  // Restoring an empty list would remove every place if it went through, so unchanged memory shows
  // that the failure came first.
  await expect(restoreLegacyWaypoints([])).rejects.toThrow(message);
  expect(watch.waypoints).toEqual(waypoints);
});

test('the hundredth waypoint of a route has a time 99 seconds after the first', () => {
  const waypoints = legacyRouteWaypoints(
    'R',
    Array(100).fill({ name: 'A name of twenty ch.', lat: -1, lon: 1 }),
  );
  const last = encodeWaypoints(waypoints).subarray(-48);
  expect(String.fromCharCode(...last.subarray(0, 16))).toBe('A name of twent\0');
  // The last two bytes are 1 minute and 39 seconds: 99 seconds, carried over into minutes.
  expect([...last.subarray(40)]).toEqual([17, 0xb2, 7, 1, 1, 0, 1, 39]);
});
