/*
 * Tests the list of saved areas together with the tile cache, on a new test phone for each test.
 * Every tile is answered with the same three bytes, so the size of the cache tells how many tiles
 * it holds: 3 means one tile, 6 means two. The areas overlap on purpose, to show which tiles a
 * deletion must keep.
 */
import { beforeEach, expect, test } from 'vitest';
import { countRegionTiles, getTileCacheSizeBytes } from '../../maps/tileCache.ts';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import {
  type Area,
  bboxCorners,
  deleteOfflineMaps,
  deleteRegion,
  downloadArea,
  listRegions,
} from './offlineRegions.ts';

let phone: TestPhone;
beforeEach(() => {
  phone = installTestPhone();
  phone.http.answer(/./, { bytes: Uint8Array.of(0xff, 0xd8, 0xff) });
});

/** One tile wide and `height` tiles high at zoom 14. All these areas start with the same tile. */
const area = (height: number): Area => ({
  provider: 'osm',
  bbox: { minLat: 45.9 - 0.0153 * (height - 1), minLon: 6.11, maxLat: 45.9, maxLon: 6.111 },
  zooms: [14],
});
const ignore = () => {};

test('deleting a region also deletes the tiles that no other region needs', async () => {
  await downloadArea(area(3), () => 'large', ignore);
  await downloadArea(area(1), () => 'small', ignore);
  const [small, large] = await listRegions();
  expect([small?.name, small?.tileCount, large?.tileCount]).toEqual(['small', 1, 3]);
  // Two of the three tiles go; the first one stays because the small area shares it.
  expect(await deleteRegion(large!.id)).toBe(2);
  expect(await getTileCacheSizeBytes()).toBe(3);
  // The id is no longer in the list, so nothing is left to delete.
  expect(await deleteRegion(large!.id)).toBe(0);
});

test('deleting a region during a download leaves the new one complete', async () => {
  await downloadArea(area(1), () => 'old', ignore);
  const [old] = await listRegions();
  const download = downloadArea(area(2), () => 'new', ignore);
  // The order matters: `downloadArea` registers its area before its first wait, so the deletion
  // queued after it already sees that the shared tile is needed.
  await Promise.all([download, deleteRegion(old!.id)]);
  expect((await listRegions()).map(({ name }) => name)).toEqual(['new']);
  expect(await getTileCacheSizeBytes()).toBe(6);
});

test('two areas can be saved at the same time', async () => {
  // The heights differ, so neither entry replaces the other as the same area.
  await Promise.all([1, 2].map((height) => downloadArea(area(height), () => 'Lake', ignore)));
  expect(await listRegions()).toHaveLength(2);
});

test('the next download completes a partial area, and an area without any tiles isn’t listed', async () => {
  const tile = { bytes: Uint8Array.of(0xff, 0xd8, 0xff) };
  phone.http.answer(/./, { status: 503 });
  await expect(downloadArea(area(9), () => 'Lake', ignore)).rejects.toThrow(
    'OpenStreetMap isn’t sending any maps',
  );
  expect(await listRegions()).toEqual([]);
  // From here two of the nine tiles arrive, which is enough for the area to be listed.
  phone.http.answer(/5839\.png/, tile);
  phone.http.answer(/5840\.png/, tile);
  await downloadArea(area(9), () => 'Lake', ignore);
  phone.http.answer(/./, tile);
  // Same provider, box and zooms, so this entry replaces the partial one, name included.
  await downloadArea(area(9), () => 'The lake', ignore);
  expect(await listRegions()).toMatchObject([{ name: 'The lake', tileCount: 9 }]);
  await deleteOfflineMaps();
  expect([await listRegions(), await getTileCacheSizeBytes()]).toEqual([[], 0]);
});

test.each([
  ['more than half the world', -100, 100, 6],
  ['the world', -180, 180, 8],
  ['the world several times', -720, 720, 8],
  ['both sides of the date line', 170, 190, 2],
])('an area of %s counts with its whole width', (_, minLon, maxLon, columns) => {
  const corners = bboxCorners({ minLat: 10, minLon, maxLat: 20, maxLon });
  // Zoom 3 has eight columns of 45 degrees, and these latitudes lie in a single row, so the count
  // equals the columns. From -100 to 100 these are columns 1 to 6.
  expect(countRegionTiles(corners, [3], 0)).toBe(columns);
});
