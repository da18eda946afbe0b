import { expect, test } from 'vitest';
import { writeFitFile, writeGpxFile } from '../../library/files/activityFiles.ts';
import { newGear, upsertGear } from '../../library/gear/gearStore.ts';
import { getAllActivities, markActivitySynced } from '../../library/store/activityStore.ts';
import { installTestPhone } from '../../phone/test/testPhone.ts';
import { backupAppDataToFile, buildAppDataBundle, timestampName } from './appDataBundle.ts';
import { buildInsert, isSafeIdent, rewriteActivityPath } from './bundleRows.ts';
import { applyAppDataBundle, isRestorableBundle, restoreAppDataFromFile } from './restoreAppData.ts';

const COUNT = 1200;
const row = (i: number) => ({
  id: `20260101T${String(i).padStart(6, '0')}`,
  synced_at: 1,
  gpx_path: i % 2 ? '' : `/old/phone/Documents/activities/ride ${i}%.gpx`,
  date: '2026-01-01T08:00:00.000Z',
  duration_s: 3600,
  distance_m: 10_000 + i,
  d_plus: 1,
  activity_type: "L'Étape",
});

test('a full library moves to another phone, once however often it is restored', async () => {
  const old = installTestPhone();
  for (let i = 0; i < COUNT; i++) await markActivitySynced(row(i));
  await writeGpxFile('ride', '<gpx>é</gpx>');
  await writeFitFile('ride', btoa('\x0e\xff'));
  await old.files.writeText('/Documents/activities/ride.sml', '<sml/>');
  await upsertGear(newGear('Old "bike"', 'bike'));
  await old.preferences.setItem('bikeImportSeen.v1', '["a"]');
  expect(await backupAppDataToFile()).toEqual({ activities: COUNT, gear: 1, files: 2 });
  const [file] = old.fileDialogs.savedAs;
  expect(file?.fileName).toMatch(/^dravik-data-\d{8}-\d{4}\.talvordata$/);
  const before = await getAllActivities();

  const next = installTestPhone();
  for (let round = 0; round < 2; round++) {
    next.fileDialogs.give('data', file!.bytes);
    const restored = await restoreAppDataFromFile();
    expect(restored).toMatchObject({ activities: COUNT, gear: 1, files: 2 });
  }
  const after = await getAllActivities();
  expect(after.map(({ distance_m }) => distance_m)).toEqual(before.map(({ distance_m }) => distance_m));
  expect(new Set(after.map(({ gpx_path }) => gpx_path)).size).toBe(COUNT / 2 + 1);
  expect(after.find(({ distance_m }) => distance_m === 10_002)?.gpx_path).toBe(
    '/Documents/activities/ride 2%.gpx',
  );
  expect(await next.files.readText('/Documents/activities/ride.gpx')).toBe('<gpx>é</gpx>');
  expect(await next.preferences.getItem('bikeImportSeen.v1')).toBe('["a"]');
});

test('what a bundle should not hold is left out, and the rest comes in', async () => {
  const phone = installTestPhone();
  const bundle = await buildAppDataBundle();
  const outside = { ...row(0), gpx_path: '/x/..' };
  const counts = await applyAppDataBundle({
    ...bundle,
    tables: {
      activities: [outside, { ...row(2), nothing_like_it: 1 }, { 'id") VALUES (1);--': 1 }, 7, row(4)],
      elsewhere: [{ id: 1 }],
      'gear; DROP TABLE gear': [{ id: 1 }],
      sqlite_sequence: [{ name: 'gear', seq: 9 }],
    },
    files: [
      { name: '../escaped.gpx', enc: 'utf8', data: 'x' },
      { name: 'kept.gpx', enc: 'utf8', data: 'x' },
    ],
    extras: { 'bikeImportSeen.v1': 7, 'corvell:mapProvider': 'osm' },
  });
  expect(counts).toEqual({ activities: 2, gear: 0, files: 1, tables: 1 });
  const paths = (await getAllActivities()).map(({ gpx_path }) => gpx_path);
  expect(paths.sort()).toEqual([
    '/Documents/activities/20260101T000000.gpx',
    '/Documents/activities/ride 4%.gpx',
  ]);
  expect(await phone.files.exists('/Documents/escaped.gpx')).toBe(false);
  expect(await phone.preferences.getItem('corvell:mapProvider')).toBeNull();
});

test.each([
  [{ version: 0 }, true],
  [{ version: 2 }, false],
  [{ version: '1' }, false],
  [{ format: 'other' }, false],
  [{ tables: null }, false],
  [{ files: {} }, false],
])('a bundle with %j can be restored: %s', (change, expected) => {
  const bundle = { format: 'talvor-appdata-backup', version: 1, tables: {}, files: [] };
  expect(isRestorableBundle({ ...bundle, ...change })).toBe(expected);
});

test('files that are no bundle are told apart', async () => {
  const phone = installTestPhone();
  phone.fileDialogs.give('a', 'PK');
  phone.fileDialogs.give('b', '{}');
  await expect(restoreAppDataFromFile()).rejects.toThrow('This file could not be read as a dravik backup.');
  await expect(restoreAppDataFromFile()).rejects.toThrow('This file is not a dravik app-data backup.');
  await expect(restoreAppDataFromFile()).rejects.toMatchObject({ code: 'GPX_PICK_CANCELLED' });
});

test.each([
  ['/a/b/ride.gpx', '/F/ride.gpx'],
  ['', ''],
  [null, ''],
  ['/a/', '/F/i_d.gpx'],
  ['/a/..', '/F/i_d.gpx'],
  ['.', '/F/i_d.gpx'],
  ['/a/..\\b.gpx', '/F/i_d.gpx'],
])('the path %j becomes %j', (path, expected) =>
  expect(rewriteActivityPath({ id: 'i:d', gpx_path: path }, '/F')).toEqual({ id: 'i:d', gpx_path: expected }),
);

test('a statement has names that were looked at, and values beside it', () => {
  expect(buildInsert('gear', { id: 1, notes: { a: 1 }, none: null })).toEqual({
    sql: 'INSERT OR REPLACE INTO "gear" ("id", "notes", "none") VALUES (?, ?, ?)',
    values: [1, '{"a":1}', null],
  });
  expect([buildInsert('gear', {}), buildInsert('a b', { id: 1 }), buildInsert('gear', { '1a': 1 })]).toEqual([
    null,
    null,
    null,
  ]);
  expect(['_a1', '1a', 'é', 3].map(isSafeIdent)).toEqual([true, false, false, false]);
  expect(timestampName(new Date(2025, 10, 9, 18, 7).getTime())).toBe('dravik-data-20251109-1807.talvordata');
});
