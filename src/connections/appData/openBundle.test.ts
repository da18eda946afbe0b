/*
 * Checks that `openBundle` and the restore after it keep what is usable in a file, refuse what
 * isn't a backup, and don't take a file out of reach for a damaged one. Backups are made on a test
 * phone with `savedAppData`, or written by hand for version 1. Where one is made here, another
 * `installTestPhone` comes before the restore; otherwise the activities would already be there and
 * the counts would prove nothing.
 */
import { expect, test } from 'vitest';
import { writeGpxFile } from '../../library/files/activityFiles.ts';
import { getAllGear } from '../../library/gear/gearStore.ts';
import { getActivity, getAllActivities, markActivitySynced } from '../../library/store/activityStore.ts';
import { installTestPhone } from '../../phone/test/testPhone.ts';
import { activityRow, restoredFrom, savedAppData } from '../test/movedAppData.ts';
import { BUNDLE_VERSION } from './bundleContent.ts';
import { openBundle } from './openBundle.ts';
import { applyAppDataBundle } from './restoreAppData.ts';
import { openZip } from './zipReader.ts';
import { pack, zipped } from './zipWriter.ts';

test('a truncated file gives what it still has, and a damaged one everything except the damaged part', async () => {
  const old = installTestPhone();
  const ids = ['20260501T080000', '20260502T080000', '20260503T080000'];
  // The random part gives each file a content of its own.
  for (const id of ids) await writeGpxFile(id, `${id} ${Math.random()}`);
  await markActivitySynced(...ids.map((id) => activityRow(id)));
  const backup = await savedAppData(old);
  // This decoding gives one character for each byte, so an index in the text is also an offset in
  // the bytes.
  const text = new TextDecoder('latin1').decode(backup);
  // Offsets just after the names of the second and third files. In a ZIP archive, a file's data
  // follows its name.
  const [second, third] = ids.slice(1).map((id) => text.indexOf(`${id}.gpx`) + `${id}.gpx`.length);

  // The cut falls five bytes after the third name, so that file's data and the directory at the
  // archive's end are lost. The head and the rows come earlier: three activities return, but two
  // files.
  const cut = await openBundle(new Blob([backup.slice(0, third! + 5) as Uint8Array<ArrayBuffer>]));
  expect(cut).toMatchObject({ isWhole: false, activities: 3 });
  installTestPhone();
  expect(await applyAppDataBundle(cut)).toMatchObject({ activities: 3, files: 2 });

  const damaged = backup.slice();
  // Inverts the bits of one byte in the second file's data. The length stays the same, so the
  // files around it can still be found and restored.
  damaged[second! + 9]! ^= 0xff;
  expect(await restoredFrom(installTestPhone(), damaged)).toMatchObject({
    activities: 3,
    files: 2,
    damaged: 1,
  });
});

test('a backup on a drive that was removed isn’t reported as damaged', async () => {
  const old = installTestPhone();
  await writeGpxFile('20260501T080000', '<gpx/>');
  const file = new Blob([(await savedAppData(old)) as Uint8Array<ArrayBuffer>]);
  installTestPhone();
  const bundle = await openBundle(file);
  const gone = async () => Promise.reject(new DOMException('gone', 'NotReadableError'));
  // Replaced after opening, so the bundle is accepted and the first read during the restore fails.
  // The error has to end the restore; counting it as damage would leave files out without need.
  file.slice = () => Object.assign(new Blob(), { arrayBuffer: gone });
  await expect(applyAppDataBundle(bundle)).rejects.toThrow('can’t be reached');
});

test('a backup that a computer has unpacked and repacked is restored without the folder and files that it added', async () => {
  const old = installTestPhone();
  await writeGpxFile('20260501T080000', '<gpx/>');
  await markActivitySynced(activityRow('20260501T080000'));
  const archive = await openZip(new Blob([(await savedAppData(old)) as Uint8Array<ArrayBuffer>]));
  async function* again() {
    // The first name ends with `._backup.json`, so it doesn't pass for a head. The second lies
    // inside the folder, and is refused because its last part starts with a dot.
    for (const name of ['__MACOSX/my data/._backup.json', 'my data/files/activities/.DS_Store'])
      yield pack(name, new Uint8Array(9));
    // Reversed, because another program may write the entries in any order, and the head must be
    // found wherever it stands.
    for (const { name, read } of archive!.files.toReversed()) yield pack(`my data/${name}`, await read());
  }
  const pieces: BlobPart[] = [];
  for await (const piece of zipped(again(), new Date())) pieces.push(piece);
  const next = installTestPhone();
  const packed = new Uint8Array(await new Blob(pieces).arrayBuffer());
  expect(await restoredFrom(next, packed)).toMatchObject({ activities: 1, files: 1, damaged: 0 });
});

test('a bundle of version 1 is restored, except what reaches beyond the app’s own tables and folder', async () => {
  const phone = installTestPhone();
  const first = {
    ...activityRow('20260501T080000'),
    gpx_path: '/old/phone/Documents/activities/ride 1%.gpx',
    energy_kcal: null,
  };
  // No screen could show such figures.
  const wild = { ...activityRow('20260503T080000'), start_ms: 1e300, distance_m: 'far', duration_s: [1] };
  // Of the five activities, the one without an `id` and the 7 are skipped, which leaves three. Of
  // the three files, `../escaped.gpx` is refused. The setting with the value 7 isn't a text and is
  // dropped.
  const bundle = {
    format: 'talvor-appdata-backup',
    version: 1,
    createdAt: 1,
    tables: {
      activities: [
        first,
        { ...activityRow('20260502T080000'), gpx_path: '/x/..', of_later: 1 },
        { 'id") --': 1 },
        7,
        wild,
      ],
      gear: [{ id: 'g', name: 'Bike', updated_at: 5 }],
      elsewhere: [{ id: 1 }],
      'gear; DROP TABLE gear': [{ id: 1 }],
      sqlite_master: [{ name: 'gear' }],
    },
    files: [
      { name: 'ride 1%.gpx', enc: 'utf8', data: 'é' },
      { name: 'ride 1%.fit', enc: 'base64', data: 'Dv8=' },
      { name: '../escaped.gpx', enc: 'utf8', data: 'x' },
    ],
    extras: { 'bikeImportSeen.v2': '["a"]', 'workoutCalendarPlan.v1': 7 },
  };
  // Stored before the restore, so that both phones have a list: the result must be the two joined,
  // with this phone's entry first.
  await phone.preferences.setItem('bikeImportSeen.v2', '["b"]');
  expect(await restoredFrom(phone, JSON.stringify(bundle))).toMatchObject({ activities: 3, files: 2 });
  // An unusable start is replaced by the one that the date gives; the other two figures have no
  // such substitute and become 0.
  expect(await getActivity(wild.id)).toMatchObject({
    start_ms: Date.parse(wild.date),
    distance_m: 0,
    duration_s: 0,
  });
  // `/x/..` doesn't end in a file name, so that activity's path is built from its id instead.
  const paths = (await getAllActivities()).map(({ gpx_path }) => gpx_path);
  expect(paths.sort()).toEqual([
    '/Documents/activities/20260502T080000.gpx',
    '/Documents/activities/20260503T080000.gpx',
    '/Documents/activities/ride 1%.gpx',
  ]);
  expect(await phone.files.readText('/Documents/activities/ride 1%.gpx')).toBe('é');
  expect(await phone.files.exists('/Documents/escaped.gpx')).toBe(false);
  expect((await getAllGear()).map(({ name }) => name)).toEqual(['Bike']);
  expect(await phone.preferences.getItem('bikeImportSeen.v2')).toBe('["b","a"]');
});

test.each([
  ['PK', 'This file could not be read as a dravik backup.'],
  ['{}', 'This file is not a dravik app-data backup.'],
  [{ version: '1' }, 'This file is not a dravik app-data backup.'],
  [{ files: {} }, 'This file is not a dravik app-data backup.'],
  [{ version: BUNDLE_VERSION + 1 }, 'This backup comes from a newer version of the app.'],
])('the file %j is refused', async (content, message) => {
  const bundle = { format: 'talvor-appdata-backup', version: 1, tables: {}, files: [] };
  // A text is the whole file. An object replaces fields of an otherwise valid, empty bundle, so
  // each of these cases has a single fault.
  const text = typeof content === 'string' ? content : JSON.stringify({ ...bundle, ...content });
  await expect(restoredFrom(installTestPhone(), text)).rejects.toThrow(message);
});
