/*
 * Builds the byte layouts of a watch by hand and checks what the parsers make of them: first the
 * memory map, then the waypoint and route regions. The two region builders serve both the decoding
 * test and the test of used sizes. Their regions are cut short, so decoding has to stop at the
 * last complete record, while the used size follows from the announced count.
 */
import { expect, test } from 'vitest';
import { bytesToBase64 } from '../../base/bytes.ts';
import { existing, navBasesFrom, parseMemoryMap } from './memoryMap.ts';
import { decodeNavigation, navigationToGpx, navUsedSizes } from './navigationRegions.ts';

const text = (value: string) => [...new TextEncoder().encode(value)];
const u32 = (value: number) => [value & 255, (value >> 8) & 255, (value >> 16) & 255, value >>> 24];

test('regions are found by name, whatever surrounds them', () => {
  // An entry is two zero-ended texts, then base and size. "Other" isn't expected in the map, and
  // "Routes" stops after one byte of its size, so it has to be left out too.
  const map = parseMemoryMap(
    Uint8Array.from([
      ...[...text('Other'), 0, 0, ...u32(1), ...u32(2)],
      ...[...text('Apps'), 0, ...text('x'), 0, ...u32(1048576), ...u32(32768)],
      ...[...text('GlonassSGEE'), 0, 0, ...u32(0xffffffff), ...u32(9)],
      ...[...text('Routes'), 0, 0, ...u32(7), 1],
    ]),
  );
  expect(map).toEqual({
    Apps: { base: 1048576, size: 32768 },
    GlonassSGEE: { base: 4294967295, size: 9 },
  });
  expect(existing(map.GlonassSGEE)).toBeNull();
  expect(navBasesFrom(map)).toEqual({
    waypointBase: 20480,
    waypointSize: 16384,
    routeBase: 1360000,
    routeSize: 130000,
  });
});

function waypointRegion(version: 820 | 822) {
  const extra = version === 822 ? 2 : 0;
  const bytes = new Uint8Array(32 + 52 + extra);
  const view = new DataView(bytes.buffer);
  view.setUint16(0, version, true);
  view.setUint16(2, 10, true);
  view.setInt32(32, 455_000_000, true);
  view.setInt32(36, -12_500_000, true);
  // 0xe9 would start a three-byte sequence, but a zero follows it, so one replacement character is
  // expected after "Café".
  bytes.set([...text('Caf'), 0xc3, 0xa9, 0xe9], 40 + extra);
  bytes.set(text('A&B'), 56 + extra);
  bytes[79 + extra] = 3;
  return bytesToBase64(bytes);
}

function routeRegion() {
  const bytes = new Uint8Array(2632 + 24);
  const view = new DataView(bytes.buffer);
  view.setUint16(0, 13324, true);
  view.setUint16(4, 1, true);
  // Five points are announced, but only two follow, 12 bytes each from offset 2632 on.
  view.setUint16(32 + 20, 5, true);
  view.setUint32(32 + 22, 1414, true);
  view.setInt32(32 + 26, 450_000_000, true);
  view.setInt32(32 + 30, 60_000_000, true);
  view.setUint16(2632 + 8, 30000, true);
  view.setInt32(2644, 1000, true);
  view.setInt32(2648, 1000, true);
  view.setUint16(2644 + 8, 812, true);
  return bytesToBase64(bytes);
}

test.each([820, 822] as const)(
  'waypoints of version %i and routes are decoded as far as they are complete',
  (version) => {
    const navigation = decodeNavigation(waypointRegion(version), routeRegion());
    expect(navigation.waypoints).toEqual([
      { name: 'Café\ufffd', routeName: 'A&B', lat: 45.5, lon: -1.25, rank: 3 },
    ]);
    const [route] = navigation.routes;
    expect(route).toMatchObject({ name: 'Route 1', distanceM: 1414 });
    expect(route?.points).toHaveLength(2);
    const gpx = navigationToGpx(navigation);
    expect(gpx).toContain('<desc>A&amp;B</desc>');
    expect(gpx).toContain('<rtept lat="45.0000000" lon="6.0000000"></rtept>');
    // 1000 m to the north are about 0.009 degrees. To the east, at latitude 45, they are 0.009 /
    // cos 45° ≈ 0.0127.
    expect(gpx).toContain('<rtept lat="45.0089993" lon="6.0127269"><ele>812</ele></rtept>');
  },
);

test('the start of each region shows how much is in use', () => {
  const sizes = navUsedSizes(waypointRegion(822), routeRegion(), 16384, 130000);
  // All five announced points count, not just the two present: 2632 + 60 + 12 = 2704.
  expect(sizes).toEqual({ waypointUsed: 576, routeUsed: 2632 + 12 * 5 + 12 });
  expect(navUsedSizes('', bytesToBase64(new Uint8Array(20)), 16384, 130000)).toEqual({
    waypointUsed: 16384,
    routeUsed: 130000,
  });
});
