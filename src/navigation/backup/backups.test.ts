import { beforeEach, expect, test } from 'vitest';
import { bytesToBase64 } from '../../base/bytes.ts';
import { fileStamp } from '../../base/dates.ts';
import { addPoi, BACKUPS_DIR } from '../../devices/watch/connector.ts';
import { linkedJob } from '../../devices/watch/watchJobs.ts';
import type { TestPhone } from '../../phone/test/testPhone.ts';
import { type PhoneWithWatch, phoneWithWatch } from '../../virtual/test/phoneWithWatch.ts';
import { heldRoutes } from '../../virtual/watch/heldRoutes.ts';
import { ROUTES, WAYPOINTS } from '../../virtual/watch/models.ts';
import type { VirtualWatch } from '../../virtual/watch/virtualWatch.ts';
import type { WatchPort } from '../../virtual/watch/watchPort.ts';
import { getCachedPois } from '../cachedPois.ts';
import { readOnWatchPois } from '../pois/readPois.ts';
import { removeRouteFromWatch, uploadRoute } from '../routes/changeRoutes.ts';
import { getCachedNavigation, readOnWatchNavigation } from '../routes/navigationOnWatch.ts';
import { createDedozevArchive, listDedozevArchives } from './dedozevArchive.ts';
import { backupNavToFile, createNavBackup, listNavBackups } from './navBackups.ts';
import { restoreNavBackup } from './restoreNavBackup.ts';

let phone: TestPhone;
let port: WatchPort;
let plugIn: PhoneWithWatch['plugIn'];
beforeEach(() => {
  ({ phone, port, plugIn } = phoneWithWatch());
});
const fileNames = async () =>
  (await phone.files.list(BACKUPS_DIR)).map(({ name }) => name.replace(/^\d+_/, ''));

test.each([
  ['Emu', ['pois.bin', 'routes.bin', 'waypoints.bin']],
  ['Duck', ['legacy-routes.bin', 'legacy-waypoints.json']],
  ['Hoopoe', ['dedozev-history.json', 'dedozev-track.gpx']],
] as const)(
  'a %s is backed up in its own format, even if the caller doesn’t name the model',
  async (codename, expected) => {
    plugIn(codename);
    await createNavBackup();
    expect((await fileNames()).sort()).toEqual(expected);
    await phone.clock.advance(1000);
    if (codename === 'Hoopoe') await createDedozevArchive();
    else await createNavBackup(codename);
    const lists = [await listNavBackups(), await listDedozevArchives()];
    const [own, other] = codename === 'Hoopoe' ? lists.reverse() : lists;
    expect(other).toEqual([]);
    expect(own!.map(({ createdAt }) => createdAt)).toEqual([phone.clock.now(), phone.clock.now() - 1000]);
  },
);

test('the backup of a first-generation watch can be restored there, and on no other watch', async () => {
  const watch = plugIn('Duck');
  await createNavBackup('Duck');
  const [entry] = await listNavBackups();
  expect(entry).toMatchObject({ legacy: true, legacyRoutes: true, legacyWaypoints: true });
  const held = [watch.memory.read(270_000, 600), watch.waypoints];
  watch.memory.write(270_000, new Uint8Array(600));
  watch.waypoints = new Uint8Array();
  expect(await restoreNavBackup(entry!.prefix)).toEqual({ routeCount: 1, waypointCount: 1 });
  expect([watch.memory.read(270_000, 600), watch.waypoints]).toEqual(held);

  port.control.calls.length = 0;
  port.control.failNext('getDeviceInfo', 'cable');
  await expect(restoreNavBackup(entry!.prefix)).rejects.toThrow('cable');
  expect(port.control.operations()).not.toContain('writeLegacyRegion');

  port.unplug(watch);
  plugIn('Emu');
  await expect(restoreNavBackup(entry!.prefix)).rejects.toThrow(
    'from another kind of watch than the connected Suunto Ambit3 Peak',
  );
  await expect(restoreNavBackup('1')).rejects.toThrow('This backup is damaged');
  await phone.files.writeText(`${BACKUPS_DIR}/7_legacy-routes.bin`, 'twenty bytes, no more');
  port.control.calls.length = 0;
  await expect(restoreNavBackup('7')).rejects.toThrow('This backup has no routes that can be restored.');
  expect(port.control.operations()).toEqual([]);
});

test('restoring the backup of a later watch removes what was added since', async () => {
  const watch = plugIn('Jabiru');
  const contents = () => [heldRoutes(watch), watch.pois];
  const before = contents();
  await createNavBackup();
  const [entry] = await listNavBackups();
  await phone.clock.advance(1000);
  await linkedJob(() => addPoi('Hut', 45, 6));
  await removeRouteFromWatch('Seafront');
  const since = contents();
  for (const read of [readOnWatchNavigation, readOnWatchPois]) await read();
  const restore = () => restoreNavBackup(entry!.prefix);
  expect(await restore()).toEqual({ routeCount: 1, waypointCount: 2 });
  expect(contents()).toEqual(before);
  expect([await getCachedNavigation(), await getCachedPois()]).toEqual([null, null]);
  // What the restore replaced was saved as a backup.
  const [replaced] = await listNavBackups();
  await phone.clock.advance(1000);
  await restoreNavBackup(replaced!.prefix);
  expect(contents()).toEqual(since);

  // Earlier versions saved only the routes.
  await phone.files.remove(`${BACKUPS_DIR}/${entry!.prefix}_pois.bin`);
  await phone.clock.advance(1000);
  expect(await restore()).toEqual({ routeCount: 1, waypointCount: 0 });
  expect(contents()).toEqual([before[0], since[1]]);
  await phone.files.writeText(`${BACKUPS_DIR}/${entry!.prefix}_routes.bin`, 'cut off');
  await expect(restore()).rejects.toThrow('This backup is damaged');
});

test.each([
  ['routes', (watch: VirtualWatch) => watch.memory.write(270_000, new Uint8Array(32))],
  ['places', (watch: VirtualWatch) => Object.assign(watch, { waypoints: new Uint8Array() })],
])('a first-generation watch has no %s again after a backup without them is restored', async (_, empty) => {
  const watch = plugIn('Duck');
  empty(watch);
  const contents = () => [heldRoutes(watch), watch.waypoints];
  const before = contents();
  await createNavBackup();
  const [entry] = await listNavBackups();
  await phone.clock.advance(1000);
  const points = [45, 45.1].map((lat) => ({ lat, lon: 6, alt: null }));
  const waypoints = points.map((point, pointIndex) => ({ ...point, name: 'Pass', pointIndex }));
  const route = { name: 'Pass', points, waypoints, distanceM: 1, ascentM: 0, descentM: 0, timestampSec: 0 };
  await uploadRoute(route, () => {});
  expect(contents()).not.toEqual(before);
  await restoreNavBackup(entry!.prefix);
  expect(contents()).toEqual(before);
});

test('what a restore replaced can be restored too', async () => {
  const watch = plugIn('Duck');
  await createNavBackup();
  const before = watch.waypoints;
  const since = new Uint8Array([...before, ...before]);
  watch.waypoints = since;
  for (const expected of [before, since]) {
    const [newest] = await listNavBackups();
    await phone.clock.advance(1000);
    await restoreNavBackup(newest!.prefix);
    expect(watch.waypoints).toEqual(expected);
  }
});

test.each<[string, string, (file: Uint8Array) => Uint8Array]>([
  ['cut off', 'legacy-routes.bin', (file) => file.subarray(0, 100)],
  ['with a flipped bit', 'legacy-routes.bin', (file) => file.with(2440, file[2440]! ^ 1)],
  ['of another kind', 'legacy-waypoints.json', () => new TextEncoder().encode('{"waypoints":3}')],
  ['cut off', 'legacy-waypoints.json', (file) => file.subarray(0, 30)],
  ['without places', 'legacy-waypoints.json', () => new TextEncoder().encode('[{"name":"Hut"}]')],
])('a backup %s (%s) is refused before anything is written', async (_, ending, damage) => {
  const watch = plugIn('Duck');
  await createNavBackup();
  const [entry] = await listNavBackups();
  const path = `${BACKUPS_DIR}/${entry!.prefix}_${ending}`;
  await phone.files.writeBytes(path, new Uint8Array(damage(await phone.files.readBytes(path))));
  const held = [watch.memory.read(270_000, 600), watch.waypoints];
  port.control.calls.length = 0;
  await expect(restoreNavBackup(entry!.prefix)).rejects.toThrow(
    'This backup is damaged. Nothing was written',
  );
  expect(port.control.operations()).toEqual([]);
  expect([watch.memory.read(270_000, 600), watch.waypoints]).toEqual(held);
});

test('a watch is backed up in its own format, even if another one was connected before', async () => {
  plugIn('Duck');
  await createNavBackup('Emu');
  expect(await listNavBackups()).toMatchObject([{ legacyRoutes: true, legacyWaypoints: true }]);
});

test('a watch with no data leaves no empty backup behind', async () => {
  const duck = plugIn('Duck');
  duck.memory.write(270_000, new Uint8Array(32));
  duck.waypoints = new Uint8Array();
  await expect(createNavBackup('Duck')).rejects.toThrow('This watch has no routes or POIs to back up.');
  port.unplug(duck);
  plugIn('Hoopoe', { logs: [] });
  port.control.failNext('readDeviceHistoryRaw', 'busy');
  await expect(createDedozevArchive()).rejects.toThrow('no travel history or GPS track to archive');
  expect([await listNavBackups(), await listDedozevArchives()]).toEqual([[], []]);
});

test('all routes and places are saved to one file, and no temporary copy stays', async () => {
  const emu = plugIn('Emu');
  await backupNavToFile();
  const [file] = phone.fileDialogs.savedAs;
  expect(file?.fileName).toBe(`dravik-nav-backup-${fileStamp(phone.clock.now())}.ambitbak`);
  const backup = JSON.parse(new TextDecoder().decode(file?.bytes));
  expect(Object.keys(backup)).toEqual([
    'format',
    'version',
    'createdAt',
    'routes_b64',
    'waypoints_b64',
    'pois_b64',
  ]);
  expect([atob(backup.routes_b64).length, atob(backup.waypoints_b64).length]).toEqual([
    ROUTES.size,
    WAYPOINTS.size,
  ]);
  expect(backup.pois_b64).toBe(bytesToBase64(emu.pois));
  phone.fileDialogs.cancelSave = true;
  await expect(backupNavToFile()).rejects.toMatchObject({ code: 'SAVE_AS_CANCELLED' });
  expect(await phone.files.list(phone.files.caches)).toEqual([]);
  port.unplug(emu);
  plugIn('Duck');
  await expect(backupNavToFile()).rejects.toThrow('This doesn’t work with an Ambit or Ambit 2');
  expect([new Date(2025, 2, 3, 9, 5), new Date(2025, 11, 31, 23, 59)].map(fileStamp)).toEqual([
    '20250303-0905',
    '20251231-2359',
  ]);
});
