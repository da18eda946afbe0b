import { beforeEach, expect, test } from 'vitest';
import { fileStamp } from '../../base/dates.ts';
import { BACKUPS_DIR } from '../../devices/watch/connector.ts';
import type { TestPhone } from '../../phone/test/testPhone.ts';
import { type PhoneWithWatch, phoneWithWatch } from '../../virtual/test/phoneWithWatch.ts';
import { ROUTES, WAYPOINTS } from '../../virtual/watch/models.ts';
import type { WatchPort } from '../../virtual/watch/watchPort.ts';
import { createDedozevArchive, listDedozevArchives } from './dedozevArchive.ts';
import { backupNavToFile, createNavBackup, listNavBackups, restoreNavBackup } from './navBackups.ts';

let phone: TestPhone;
let port: WatchPort;
let plugIn: PhoneWithWatch['plugIn'];
beforeEach(() => {
  ({ phone, port, plugIn } = phoneWithWatch());
});
const fileNames = async () =>
  (await phone.files.list(BACKUPS_DIR)).map(({ name }) => name.replace(/^\d+_/, ''));

test.each([
  ['Emu', ['routes.bin', 'waypoints.bin']],
  ['Duck', ['legacy-routes.bin', 'legacy-waypoints.json']],
  ['Hoopoe', ['dedozev-history.json', 'dedozev-track.gpx']],
] as const)(
  'a %s is backed up in its own form, also when nobody says what it is',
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

test('routes and places come back to a watch of the first generation, and to no other', async () => {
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
    'the connected watch is a Suunto Ambit3 Peak',
  );
  await expect(restoreNavBackup('1')).rejects.toThrow('This backup can’t be written back');
  await phone.files.writeText(`${BACKUPS_DIR}/7_legacy-routes.bin`, 'twenty bytes, no more');
  port.control.calls.length = 0;
  await expect(restoreNavBackup('7')).rejects.toThrow(
    'This backup holds no routes that can be written back.',
  );
  expect(port.control.operations()).toEqual([]);
});

test('what a restore replaces can be brought back, too', async () => {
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

test('a watch is backed up in its own form, also when another one was there before', async () => {
  plugIn('Duck');
  await createNavBackup('Emu');
  expect(await listNavBackups()).toMatchObject([{ legacyRoutes: true, legacyWaypoints: true }]);
});

test('a watch without anything leaves no empty backup behind', async () => {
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

test('the whole navigation goes into one file, and no copy stays', async () => {
  const emu = plugIn('Emu');
  await backupNavToFile();
  const [file] = phone.fileDialogs.savedAs;
  expect(file?.fileName).toBe(`dravik-nav-backup-${fileStamp(phone.clock.now())}.ambitbak`);
  const backup = JSON.parse(new TextDecoder().decode(file?.bytes));
  expect(Object.keys(backup)).toEqual(['format', 'version', 'createdAt', 'routes_b64', 'waypoints_b64']);
  expect([atob(backup.routes_b64).length, atob(backup.waypoints_b64).length]).toEqual([
    ROUTES.size,
    WAYPOINTS.size,
  ]);
  phone.fileDialogs.cancelSave = true;
  await expect(backupNavToFile()).rejects.toMatchObject({ code: 'SAVE_AS_CANCELLED' });
  expect(await phone.files.list(phone.files.caches)).toEqual([]);
  port.unplug(emu);
  plugIn('Duck');
  await expect(backupNavToFile()).rejects.toThrow('An Ambit or Ambit 2 can’t be saved in this form');
  expect([new Date(2025, 2, 3, 9, 5), new Date(2025, 11, 31, 23, 59)].map(fileStamp)).toEqual([
    '20250303-0905',
    '20251231-2359',
  ]);
});
