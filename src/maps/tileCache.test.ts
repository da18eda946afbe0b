/*
 * Runs the tile cache against a test phone whose HTTP answers, files and clock the tests control.
 * Tile lists from `regionTiles` serve as the yardstick for counting, downloading, deleting and
 * recognising tiles. Where exact tiles matter, a margin of 0 replaces the default one. Within a
 * test, later steps build on the files that earlier downloads left.
 */
import { beforeEach, expect, test } from 'vitest';
import { STORAGE_FULL } from '../phone/files.ts';
import { installTestPhone, type TestPhone } from '../phone/test/testPhone.ts';
import {
  clearTileCache,
  countRegionTiles,
  deleteTiles,
  downloadRegion,
  getTileCacheSizeBytes,
  regionTest,
  regionTiles,
  tileKey,
} from './tileCache.ts';

let phone: TestPhone;
beforeEach(() => {
  phone = installTestPhone();
});

const picture = new Uint8Array(100);
// Lets `isPicture` accept the content, while the length of 100 makes cache sizes easy to predict.
picture.set([0x89, 0x50, 0x4e, 0x47]);

const annecy = [
  { lat: 45.85, lon: 6.12 },
  { lat: 45.9, lon: 6.17 },
];

test('the count of an area’s tiles matches their list, and a continent is counted without a list', () => {
  expect(regionTiles([annecy[0]!], [13, 14], 0)).toEqual([
    { z: 13, x: 4235, y: 2919 },
    { z: 14, x: 8470, y: 5838 },
  ]);
  // A zoom given twice counts twice in both.
  expect(countRegionTiles(annecy, [12, 13, 13])).toBe(regionTiles(annecy, [12, 13, 13]).length);
  const africa = [
    { lat: -35, lon: -18 },
    { lat: 37, lon: 51 },
  ];
  expect(countRegionTiles(africa, [17])).toBeGreaterThan(500_000_000);
});

test('a walk across the date line needs only a few tiles, and so does one at the pole', () => {
  const fiji = [
    { lat: -17, lon: 179.98 },
    { lat: -17.01, lon: -179.97 },
  ];
  const tiles = regionTiles(fiji, [13], 0);
  // Zoom 13 has columns 0 to 8191, so the one after the last wraps to 0.
  expect(tiles.map(({ x }) => x)).toEqual([8191, 0]);
  expect(countRegionTiles([{ lat: 89.99, lon: 10 }], [13, 14])).toBeLessThan(20);
});

test('a full device ends the download, which reports it', async () => {
  phone.http.answer(/./, { bytes: picture });
  phone.files.fail = (operation) =>
    operation === 'writeBytes' && Object.assign(new Error('full'), { code: STORAGE_FULL });
  // The first failed write sets `isFull`; the workers finish the tile in hand and take no more.
  const progress = await downloadRegion('osm', annecy, [13, 14, 15]);
  expect(progress.isFull).toBe(true);
  expect(progress.done).toBeLessThan(progress.total);
});

test('only real pictures are kept, and they are never fetched again', async () => {
  phone.http.answer(/./, { bytes: picture });
  const [missing, signIn, unreachable] = regionTiles(annecy, [14], 0);
  const addressOf = ({ z, x, y }: { z: number; x: number; y: number }) => new RegExp(`/${z}/${x}/${y}\\.png`);
  phone.http.answer(addressOf(missing!), { status: 404, text: 'none' });
  phone.http.answer(addressOf(signIn!), { text: '<html>' });
  phone.http.answer(addressOf(unreachable!), new Error('offline'));

  const total = countRegionTiles(annecy, [14], 0);
  const reported: number[] = [];
  const progress = await downloadRegion('osm', annecy, [14], ({ done }) => reported.push(done), 0);
  expect(progress).toEqual({ done: total, total, failed: 3 });
  // One report comes before the first tile, hence `total + 1` of them, from 0 to `total`.
  expect(reported).toEqual(Array.from({ length: total + 1 }, (_, done) => done));
  expect(await getTileCacheSizeBytes()).toBe(100 * (total - 3));

  phone.http.requests.length = 0;
  await downloadRegion('osm', annecy, [14], undefined, 0);
  // Failures leave no file, so just those three are asked for again.
  expect(phone.http.requests).toHaveLength(3);

  // An earlier version kept any answer.
  phone.http.answer(addressOf(signIn!), { bytes: picture });
  await phone.files.writeText(`/Caches/maptiles/osm/${tileKey(signIn!)}.png`, 'Please sign in');
  expect((await downloadRegion('osm', annecy, [14], undefined, 0)).failed).toBe(2);
  await deleteTiles('osm', [signIn!]);

  // The sign-in tile was deleted above, and the missing and unreachable ones were never stored.
  expect(await deleteTiles('osm', regionTiles(annecy, [14], 0))).toBe(total - 3);
  await clearTileCache();
  expect(await getTileCacheSizeBytes()).toBe(0);
});

test('a service that is silent or sends no maps ends the download within seconds', async () => {
  phone.http.answer(/./, () => new Promise(() => {}));
  const startedMs = phone.clock.now();
  const silent = await phone.clock.during(downloadRegion('ign', annecy, [13, 14, 15]));
  // Six workers wait side by side, so all six fail after one silence of 8 seconds.
  expect(silent).toMatchObject({
    done: 6,
    failed: 6,
    trouble: { message: expect.stringContaining('no answer') },
  });
  expect(phone.clock.now() - startedMs).toBeLessThan(10_000);

  phone.http.answer(/./, { text: 'Out of order' });
  // The sixth useless answer stops the download, when up to five other tiles are still in hand: at
  // most 11.
  expect((await downloadRegion('ign', annecy, [15, 16, 17])).done).toBeLessThan(12);
  // At sea there are no tiles, but the coast may follow.
  phone.http.answer(/./, { status: 404 });
  expect(await downloadRegion('ign', annecy, [14])).not.toHaveProperty('trouble');
});

test('a tile is recognised as part of an area, even across the date line', () => {
  const fiji = [
    { lat: -17, lon: 179.9 },
    { lat: -17.2, lon: -179.9 },
  ];
  const isIn = regionTest(fiji, [10, 11], 0);
  const tiles = regionTiles(fiji, [10, 11], 0);
  const around = regionTiles(fiji, [10, 11, 12], 1);
  // At zoom 10 the area runs from column 1023 to 1024, which is listed as 0. For column 0, 0 -
  // 1023 wraps to 1, which is within the block's width.
  expect(around.filter(isIn).map(tileKey).sort()).toEqual(tiles.map(tileKey).sort());
});
