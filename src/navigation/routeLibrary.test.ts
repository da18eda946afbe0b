import { beforeEach, expect, test } from 'vitest';
import { installTestPhone, type TestPhone } from '../phone/test/testPhone.ts';
import { parseRouteGpx } from './gpxRoute.ts';
import { pointsToGpx } from './pointsToGpx.ts';
import {
  deleteLibraryRoute,
  getLibraryGpx,
  listLibrary,
  renameLibraryRoute,
  saveToLibrary,
} from './routeLibrary.ts';
import { hashText } from './storedGpx.ts';
import { routeFromGpx } from './watchRoute.ts';

let phone: TestPhone;
beforeEach(() => {
  phone = installTestPhone();
});

const line = (count: number) =>
  Array.from({ length: count }, (_, i) => ({ lat: 45 + i / 1000, lon: 6, ele: null }));
const save = async (name: string, count = 3) => {
  await phone.clock.advance(1000);
  const gpx = pointsToGpx(name, line(count));
  return saveToLibrary(name, gpx, routeFromGpx(gpx, name));
};
const names = async () => (await listLibrary()).map(({ name }) => name);
const INDEX = '/Documents/route_library/index.json';

test.each([
  ['', '811c9dc5:0'],
  ['abc', '1a47e90b:3'],
  ['\u00e9', '6c0b6c44:1'],
])('the hash of "%s"', (text, hash) => expect(hashText(text)).toBe(hash));

test('a route is kept once, renamed, listed newest first, and deleted', async () => {
  expect(await listLibrary()).toEqual([]);
  const gpx = pointsToGpx('Ridge', line(121));
  const figures = { distanceM: 1234.5, ascentM: 7, points: line(121) };
  const { id } = await saveToLibrary('', gpx, figures);
  await save('Later');
  expect(await saveToLibrary(' Ridge ', gpx, figures)).toEqual({ id, existed: true });
  expect(await saveToLibrary('', gpx, figures)).toEqual({ id, existed: true });
  expect(await names()).toEqual(['Later', ' Ridge ']);
  await renameLibraryRoute(id, '  ');
  await renameLibraryRoute(id, ' Crest ');
  expect(await getLibraryGpx(id)).toBe(gpx);

  const [, entry] = await listLibrary();
  expect(entry).toMatchObject({
    name: 'Crest',
    distanceMeters: 1235,
    ascentMeters: 7,
    created: new Date(2026, 5, 15, 12).getTime(),
  });
  expect(entry?.preview).toHaveLength(120);
  expect([line(121)[0], line(121)[120]]).toMatchObject([entry?.preview[0], entry?.preview.at(-1)]);
  await deleteLibraryRoute(id);
  expect(await names()).toEqual(['Later']);
  await expect(getLibraryGpx(id)).rejects.toThrow();
});

test('the ascent of a route that an earlier version saved is measured again', async () => {
  // Going up and down by a metre is noise, which earlier versions added up.
  const noisy = Array.from({ length: 400 }, (_, i) => ({ ...line(400)[i]!, ele: 100 + (i % 2) + i / 2 }));
  const gpx = pointsToGpx('Ridge', noisy);
  const { id } = await saveToLibrary('Ridge', gpx, routeFromGpx(gpx, ''));
  const [kept] = await listLibrary();
  const { climbing, ...older } = { ...kept!, ascentMeters: 400 };
  await phone.files.writeText(INDEX, JSON.stringify([older, { ...older, id: 'gone', hash: '' }]));
  phone.files.fail = (operation) => operation === 'writeText';
  expect(await listLibrary()).toEqual([kept, { ...older, id: 'gone', hash: '' }]);
  phone.files.fail = false;
  expect(await listLibrary()).toEqual([kept, { ...older, id: 'gone', hash: '' }]);
  await phone.files.remove(`/Documents/route_library/${id}.gpx`);
  expect((await listLibrary())[0]).toEqual(kept);
});

test('several changes at the same time are all kept', async () => {
  await Promise.all(['A', 'B', 'C'].map((name, i) => save(name, i + 2)));
  expect((await names()).sort()).toEqual(['A', 'B', 'C']);
});

test.each([
  ['cut off', async () => phone.files.writeText(INDEX, (await phone.files.readText(INDEX)).slice(0, 200))],
  ['not an index', () => phone.files.writeText(INDEX, '{"routes":3}')],
  ['missing', () => phone.files.remove(INDEX)],
  ['unfinished', () => phone.files.move(INDEX, `${INDEX}.tmp`)],
])('no route is lost when the index is %s', async (_, damage) => {
  await save('Ridge');
  await save('Café & <lake>');
  const before = await listLibrary();
  await damage();
  expect(await listLibrary()).toEqual(before);
  await save('Third');
  expect(await names()).toEqual(['Third', 'Café & <lake>', 'Ridge']);
});

test('a damaged index is kept, and an older unfinished one doesn’t hide any route', async () => {
  await save('Ridge');
  await phone.files.copy(INDEX, `${INDEX}.tmp`);
  await save('Later', 4);
  await phone.files.writeText(INDEX, '[{"id":');
  expect(await names()).toEqual(['Later', 'Ridge']);
  await save('Third', 5);
  expect(await names()).toEqual(['Third', 'Later', 'Ridge']);
  expect(await phone.files.readText(`${INDEX}.bad`)).toBe('[{"id":');
  expect(await phone.files.exists(`${INDEX}.tmp`)).toBe(false);
});

test('a route written from points is read back unchanged', () => {
  const points = [
    { lat: 1e-7, lon: -0.5, ele: 0 },
    { lat: 45.1234567891, lon: 6, ele: null },
  ];
  const gpx = pointsToGpx('"Up" & <down>', points);
  expect(gpx).not.toContain('\n');
  expect(gpx).toContain('<name>"Up" &amp; &lt;down&gt;</name>');
  expect(parseRouteGpx(gpx, 'R')).toMatchObject({
    name: '"Up" & <down>',
    points: [
      { lat: 1e-7, lon: -0.5, ele: 0 },
      { lat: 45.1234567891, lon: 6, ele: null },
    ],
  });
});
