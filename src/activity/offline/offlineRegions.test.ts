import { beforeEach, expect, test } from 'vitest';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { type AreaPoint, getTileCacheSizeBytes, regionTiles } from '../map/tileCache.ts';
import { type Area, bboxCorners, deleteRegion, downloadArea, listRegions } from './offlineRegions.ts';

let phone: TestPhone;
beforeEach(() => {
  phone = installTestPhone();
  phone.http.answer(/./, { bytes: Uint8Array.of(1), headers: { 'content-type': 'image/png' } });
});

const area = (minLon: number, maxLon: number): Area => ({
  provider: 'osm',
  bbox: { minLat: 48.1, maxLat: 48.2, minLon, maxLon },
  zooms: [12, 13],
});
const west = area(-4.5, -4.2);
const east = area(-4.3, -4);

const tilesOf = ({ bbox, zooms }: Area) => regionTiles(bboxCorners(bbox) as AreaPoint[], zooms, 0).length;
const save = (one: Area, name: string) => downloadArea(one, name, () => {});
const idOf = async (name: string) => (await listRegions()).find((region) => region.name === name)!.id;

test('a deleted area leaves the tiles that another one needs', async () => {
  await save(west, 'west');
  await save(east, 'east');
  await deleteRegion(await idOf('west'));
  expect((await listRegions()).map(({ name }) => name)).toEqual(['east']);
  // Each tile is one byte.
  expect(await getTileCacheSizeBytes()).toBe(tilesOf(east));
});

test('an area downloaded during a deletion is whole', async () => {
  await save(west, 'west');
  const deletion = deleteRegion(await idOf('west'));
  while ((await getTileCacheSizeBytes()) === tilesOf(west));
  await Promise.all([deletion, save(east, 'east')]);
  expect((await listRegions()).map(({ name }) => name)).toEqual(['east']);
  expect(await getTileCacheSizeBytes()).toBe(tilesOf(east));
});

test('an area deleted during a download leaves it what it needs', async () => {
  await save(west, 'west');
  const id = await idOf('west');
  await Promise.all([save(east, 'east'), deleteRegion(id)]);
  expect((await listRegions()).map(({ name }) => name)).toEqual(['east']);
  expect(await getTileCacheSizeBytes()).toBe(tilesOf(east));
});
