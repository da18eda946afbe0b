/*
 * Pins the format of the apps image with literal bytes, then checks that entries survive decoding
 * and rebuilding, and that unusable images decode to an empty list. The later tests build their
 * images with the functions under test, so only the first one would notice a change of format made
 * on both sides.
 */
import { expect, test } from 'vitest';
import {
  appsUsedLength,
  buildAppsRegion,
  decodeApps,
  entryChecksum,
  MAGIC,
  nameOnWatch,
  rebuildAppsRegion,
} from './appsRegion.ts';

const body = Uint8Array.of(1, 2, 3);

test('an app is written byte for byte, with or without its magic', () => {
  const image = buildAppsRegion([], { binary: body, activityId: 3, name: 'A' });
  const name = [65, ...new Array(28).fill(0)];
  // The count 1 is followed by 1 ^ 2 = 3. The entry starts at 4 + 4 * 2 = 12 and ends at 12 + 3 +
  // 29 + 8 + 3 = 55.
  expect([...image]).toEqual([1, 0, 3, 0, 12, 0, 0, 0, 55, 0, 0, 0, 0, 3, 64, ...name, ...MAGIC, 1, 2, 3]);
  expect(buildAppsRegion([], { binary: Uint8Array.of(...MAGIC, 1, 2, 3), activityId: 3, name: 'A' })).toEqual(
    image,
  );
  expect(entryChecksum(new TextEncoder().encode('abc'))).toBe(32);
  expect([...rebuildAppsRegion([])]).toEqual([0, 0, 2, 0, 8, 0, 0, 0]);
});

test('entries are read back unchanged, and stay unchanged when one is added', () => {
  const first = buildAppsRegion([], { binary: body, name: 'Œuf à 1 €', activityId: 259 }, 1);
  const both = buildAppsRegion(
    decodeApps(first).map(({ rawBlock }) => rawBlock),
    { binary: Uint8Array.of(9), name: 'x'.repeat(40) },
  );
  expect(decodeApps(both)).toMatchObject([
    { name: 'Œuf à 1 €', activityId: 3, binary: body, rawBlock: first.slice(12) },
    { name: 'x'.repeat(28), activityId: 0, binary: Uint8Array.of(9) },
  ]);
  const followed = new Uint8Array(8192).fill(0xff);
  followed.set(both);
  expect(appsUsedLength(followed)).toBe(both.length);
  expect(nameOnWatch('Ω’s ¤')).toBe('??s €');
});

const damaged = buildAppsRegion(
  decodeApps(buildAppsRegion([], { binary: body })).map((e) => e.rawBlock),
  {
    binary: body,
  },
);
// Flips a bit within the magic of the second entry. The intact first entry must then be dropped
// too.
damaged[damaged.length - 4 - 3]! ^= 1;

test.each([
  ['nothing', []],
  ['erased memory', new Array(5000).fill(0xff)],
  ['a count of 0', [0, 0, 2, 0, 8, 0, 0, 0]],
  ['a count of 1001', [0xe9, 3, 0xeb, 3, ...new Array(5000).fill(0)]],
  ['one damaged entry', damaged],
])('%s holds no apps', (_, bytes) => {
  expect(decodeApps(Uint8Array.from(bytes))).toEqual([]);
});
