import { expect, test } from 'vitest';
import { base64ToBytes } from '../../base/bytes.ts';
import { addPoi, BACKUPS_DIR } from '../../devices/watch/connector.ts';
import { linkedJob } from '../../devices/watch/watchJobs.ts';
import { phoneWithWatch } from '../../virtual/test/phoneWithWatch.ts';
import type { Codename } from '../../virtual/watch/models.ts';
import { getCachedPois } from '../cachedPois.ts';
import { pickAndParseWaypoints } from '../pickedGpx.ts';
import { addPoiToWatch, type PoiAddProgress, removePoisFromWatch } from './changePois.ts';
import { exportPoisToGpx, exportSinglePoiToGpx } from './exportPois.ts';
import { buildPoiList, isEmptyEntry, poiEntries, poisToKeep } from './poiList.ts';
import { readOnWatchPois } from './readPois.ts';

const HEADER = Array.from({ length: 14 }, (_, i) => 100 + i);
const i32 = (value: number) => [...new Uint8Array(Int32Array.of(value).buffer)];
const payload = (name: number[] | string, lat = 459_000_000, lon = -61_000_000, more: number[] = []) => [
  ...(typeof name === 'string' ? new TextEncoder().encode(name) : name),
  ...[0, 120, 0, 0],
  ...[1, 2, 3, 4, 5],
  ...i32(lat),
  ...i32(lon),
  ...more,
];
const entry = (bytes: number[], id = 85) =>
  bytes.length < 255 ? [id, bytes.length, ...bytes] : [id, 255, ...i32(bytes.length), ...bytes];
const list = (...entries: number[][]) => Uint8Array.from([...HEADER, ...entries.flat()]);
const names = (image: Uint8Array) => poiEntries(image).map(({ poi }) => poi?.name ?? null);

test.each([
  ['nothing', new Uint8Array(), []],
  ['a header and a byte', list([85]), []],
  [
    'names in lenient UTF-8',
    list(entry(payload([0xf4, 0x90, 0x80, 0x80, 0xc3, 0xa9])), entry(payload(''))),
    ['\ufffd\ufffd\ufffd\ufffdé', 'POI'],
  ],
  [
    'a long entry between short ones',
    list(entry(payload('A')), entry(payload('B', 1, 1, Array(300).fill(7))), entry(payload('C'))),
    ['A', 'B', 'C'],
  ],
  [
    'an entry of another kind, an empty one and one without coordinates',
    list(entry(payload('A'), 84), entry([]), entry([65, 0, 0, 0, 1])),
    [null, null],
  ],
  ['an entry that runs past the end', list(entry(payload('A')), [85, 200, 65]), ['A']],
])('the list with %s', (_, image, expected) => expect(names(image)).toEqual(expected));

test('a rebuilt list has the entries to keep, byte for byte', () => {
  const kept = [entry(payload('A', 1, 2, Array(231).fill(9))), entry([65, 0, 0, 0, 1])];
  const image = list(
    entry(payload('Same')),
    kept[0]!,
    entry([]),
    entry(payload('X'), 3),
    entry(payload('Same')),
    kept[1]!,
  );
  const same = { name: 'Same', lat: 45.9, lon: -6.1 };
  const once = poisToKeep(poiEntries(image), [same]);
  expect(once.empty).toBe(1);
  expect(names(buildPoiList(image, once.keep))).toEqual(['A', 'Same', null]);
  const both = poisToKeep(poiEntries(image), [same, same]);
  expect(buildPoiList(image, both.keep)).toEqual(list(...kept));
  expect(() => poisToKeep(poiEntries(image), [same, same, same])).toThrow('“Same” is no longer on the watch');
  expect(buildPoiList(image, [])).toHaveLength(0);
});

const add = async (name: string, lat = 45.5, type?: number): Promise<PoiAddProgress> => {
  const reported: PoiAddProgress[] = [];
  await addPoiToWatch(name, lat, 6.25, (progress) => reported.push(progress), type);
  return reported.at(-1)!;
};

test('a place is added to the watch, read back, and removed after a copy was saved', async () => {
  const { phone, port, plugIn } = phoneWithWatch();
  const watch = plugIn('Emu');
  const { pois: before, serial } = watch;
  expect(await getCachedPois()).toBeNull();
  // The second time is like a retry after the link was lost just after the write.
  for (let time = 0; time < 2; time++) expect(await add('Café du port')).toEqual({ phase: 'done' });
  const leaveEmptyEntry = () => linkedJob(() => addPoi('N'.repeat(48), 45.6, 6));
  await leaveEmptyEntry();
  port.control.answerNext('addPoi', undefined);
  expect(await add('Lost', 45.6)).toMatchObject({ phase: 'error', error: /too long/ });
  expect(poiEntries(watch.pois).some(isEmptyEntry)).toBe(false);
  await leaveEmptyEntry();
  expect(await add('Beside an empty entry', 45.7)).toEqual({ phase: 'done' });
  expect((await readOnWatchPois()).map(({ name }) => name)).toEqual([
    'Home',
    'Harbour',
    'Café du port',
    'Beside an empty entry',
  ]);
  const cafe = { name: 'Café du port', lat: 45.5, lon: 6.25 };
  expect(await getCachedPois()).toContainEqual(cafe);
  // Every version of the app uses these names.
  expect(await phone.preferences.getItem('corvell:cachedPois')).toContain(
    '"latitude":45.5,"longitude":6.25}',
  );

  const { left, emptyCleared, backupPath } = await removePoisFromWatch([cafe]);
  expect([left, emptyCleared]).toEqual([3, 1]);
  expect(backupPath).toContain(`${BACKUPS_DIR}/POIs/${serial}/`);
  expect(names(base64ToBytes(await phone.files.readBase64(backupPath)))).toContain('Café du port');
  expect(await getCachedPois()).toBeNull();
  expect((await readOnWatchPois()).map(({ name }) => name)).toEqual([
    ...names(before),
    'Beside an empty entry',
  ]);
  expect(port.control.operations().at(-1)).toBe('disconnect');
});

test.each([
  ['POI_LIST_CHANGED', 'The POIs on the watch changed meanwhile. Nothing was written, try again.'],
  ['', 'Removing failed (full). The POIs were put back as they were.'],
])('a removal that fails with the code %j says what is on the watch now', async (code, message) => {
  const { port, plugIn } = phoneWithWatch();
  plugIn('Emu');
  const [home] = await readOnWatchPois();
  port.control.failNext('setPoiList', 'full', code);
  await expect(removePoisFromWatch([home!])).rejects.toThrow(message);
  expect(await readOnWatchPois()).toHaveLength(2);
});

test('nothing is removed if no copy can be saved, nor from a first-generation watch', async () => {
  const { phone, port, plugIn } = phoneWithWatch();
  const later = plugIn('Emu');
  const [home] = await readOnWatchPois();
  phone.files.fail = (operation) => operation === 'writeBase64';
  await expect(removePoisFromWatch([home!])).rejects.toThrow();
  port.unplug(later);
  plugIn('Duck');
  await expect(removePoisFromWatch([home!])).rejects.toThrow('can’t be taken off an Ambit');
  expect(port.control.operations()).not.toContain('setPoiList');
});

test.each<Codename>(['Emu', 'Duck'])(
  '%s stores the places in a file, and all of them can be exported',
  async (codename) => {
    const { phone, plugIn } = phoneWithWatch();
    plugIn(codename);
    phone.fileDialogs.give(
      'huts.gpx',
      '<gpx version="1.1"><wpt lat="45.5" lon="6.5"><name>Q &amp; "A"</name></wpt><wpt lat="45.6" lon="6.6"/></gpx>',
    );
    const places = await pickAndParseWaypoints();
    for (const { name, lat } of places ?? []) await add(name, lat);
    const reported: unknown[] = [];
    await exportPoisToGpx((progress) => reported.push(progress));
    const [file] = phone.fileDialogs.downloads;
    const text = new TextDecoder().decode(file?.bytes);
    expect(reported.at(-1)).toEqual({ phase: 'done', count: text.match(/<wpt /g)?.length });
    expect(text).toContain(
      '  <wpt lat="45.5000000" lon="6.2500000"><name>Q &amp; &quot;A&quot;</name></wpt>\n',
    );
    expect(text).toContain('<name>POI 2</name>');
    expect(await pickAndParseWaypoints()).toBeNull();
    phone.fileDialogs.give('track.gpx', '<gpx version="1.1"></gpx>');
    await expect(pickAndParseWaypoints()).rejects.toThrow('There are no POIs in this file');
  },
);

test('a failed addition is reported, and a place is exported under a valid file name', async () => {
  const { phone, port, plugIn } = phoneWithWatch();
  expect(await add('Hut')).toMatchObject({ phase: 'error', error: /^No watch is connected/ });
  plugIn('Emu');
  port.control.failNext('addPoi', '');
  expect(await add('Hut')).toEqual({ phase: 'error', error: 'The POI couldn’t be added' });
  await exportSinglePoiToGpx({ name: 'a/b:c', lat: 1, lon: 2 });
  await exportSinglePoiToGpx({ name: '', lat: 1, lon: 2 });
  expect(phone.fileDialogs.downloads.map(({ fileName }) => fileName)).toEqual(['a_b_c.gpx', 'poi.gpx']);
});
