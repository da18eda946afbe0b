/*
 * Presses buttons on virtual devices and checks what the app's modules and the desk then report.
 * The first test goes through `virtualModules` and `virtualDesk`, which load the devices on
 * demand. The others call `createAllDevices` directly, and calling it again on the same phone
 * plays the part of a page reload: a new set of devices is built, and only what was kept carries
 * over.
 */
import { expect, test, vi } from 'vitest';
import { installTestPhone } from '../phone/test/testPhone.ts';
import { createAllDevices } from './allDevices.ts';
import { type DeskDevice, virtualDesk, virtualModules } from './desk.ts';
import { createEvents } from './events.ts';
import { keep } from './keptFiles.ts';

/**
 * Asks for the actions anew at each press. An unknown id throws, which fails the test.
 */
const press = (device: DeskDevice, id: string) =>
  device
    .actions()
    .find((action) => action.id === id)!
    .run();

test('the app finds nothing until the desk plugs something in', async () => {
  const { clock } = installTestPhone();
  const { AmbitUsbModule: usb } = virtualModules();
  let attached = 0;
  // The app can subscribe before any device is loaded, because the desk creates the event source
  // by module name and later hands the same one to the device.
  usb.on('AmbitUsbAttached', () => attached++);
  expect(await usb.detectAttachedDeviceType()).toBe('none');
  await expect(usb.connect()).rejects.toMatchObject({ code: 'AMBIT_NOT_FOUND' });

  const peak = () => virtualDesk.devices().find(({ name }) => name === 'Ambit3 Peak');
  // The first call of `peak` returns undefined and starts the import, so this polls until the
  // devices have arrived.
  const watch = await vi.waitUntil(peak, { timeout: 20_000 });
  await press(watch, 'plug');
  expect(attached).toBe(1);
  // Not awaited yet, because the clock has to be advanced while the connection is still under way.
  const connected = usb.connect();
  await clock.advance(100);
  expect((await connected).name).toBe('Suunto Ambit3 Peak');
});

test('after a restart, every device is where it was and remembers everything', async () => {
  installTestPhone();
  let inUse = false;
  const start = () =>
    createAllDevices({
      eventsOf: () => createEvents(),
      changed() {},
      setInUse(on) {
        inUse = on;
      },
    });
  const before = await start();
  const names = ['Dedozev', 'eTrex 32x', 'Forerunner 945'];
  for (const name of names) {
    const device = before.devices.find((each) => each.name === name)!;
    await press(device, 'record-hike');
    await press(device, 'plug');
  }
  await press(before.devices.find(({ name }) => name === 'Ambit 2')!, 'next');
  expect(inUse).toBe(true);

  const after = await start();
  expect(after.devices.map(({ name }) => name)).toEqual(before.devices.map(({ name }) => name));
  expect(after.devices.map((device) => device.status())).toEqual(
    before.devices.map((device) => device.status()),
  );
});

test('activities from before a device came to the desk stay the same, however often the page is loaded', async () => {
  const { clock } = installTestPhone();
  const start = () => createAllDevices({ eventsOf: () => createEvents(), changed() {}, setInUse() {} });
  const names = ['eTrex 32x', 'Forerunner 945', 'Aero 60'];
  for (const device of (await start()).devices) if (names.includes(device.name)) await press(device, 'plug');
  const filesNow = async () => {
    const { GarminModule, GarminMtp, BrytonUsb } = (await start()).modules;
    // Drives are unmounted again after each reload, and listing files before `connect` would be
    // rejected.
    await clock.during(GarminModule.connect());
    const listed = [GarminModule.listActivityFiles(0), GarminMtp.list(10), BrytonUsb.listDir('')];
    return clock.during(Promise.all<unknown>(listed));
  };
  const before = await filesNow();
  // One day. Sample outings are dated back from the current day, so generating them again instead
  // of reading the kept ones would change their file names.
  await clock.advance(86_400_000);
  expect(await filesNow()).toEqual(before);
});

test('a handheld stored by a version without a second card still has its card', async () => {
  installTestPhone();
  // The kept state has two folders and no `cards`, so the number of cards has to come from the
  // defaults.
  await keep('garmin-handheld', () =>
    JSON.stringify({ tracks: [], folders: [{}, { 'Tour.gpx': '<gpx/>' }] }),
  );
  const { devices } = await createAllDevices({ eventsOf: () => createEvents(), changed() {}, setInUse() {} });
  const handheld = devices.find(({ name }) => name === 'eTrex 32x')!;
  expect(handheld.status()).toContain('1 SD card');
});

test('the desk shows how a handheld reads the files on its card', async () => {
  installTestPhone();
  const points = (name: string, count: number) =>
    Array.from({ length: count }, (_, i) => `<${name} lon="6" lat="${45 + i / 1e5}"/>`).join('');
  // 10,001 points are one more than the eTrex shows of a track. The 20 points of the route are
  // below its limit, and a file with neither track nor route is counted as places.
  const card = {
    'Long.gpx': `<gpx><trk><name>A</name><trkseg>${points('trkpt', 10_001)}</trkseg></trk></gpx>`,
    'Short.gpx': `<gpx><rte>${points('rtept', 20)}</rte></gpx>`,
    'Places.gpx': `<gpx><wpt lat="45" lon="6"/></gpx>`,
  };
  await keep('garmin-handheld', () => JSON.stringify({ folders: [{}, card] }));
  const { devices } = await createAllDevices({ eventsOf: () => createEvents(), changed() {}, setInUse() {} });
  // The kept state has no logs and an empty folder for the device itself, so these three are the
  // whole list.
  expect(devices.find(({ name }) => name === 'eTrex 32x')!.contents!()).toMatchObject([
    { kind: 'route', title: 'Card 1: GPX/Long.gpx, the first 10000 of 10001 points' },
    { kind: 'route', title: 'Card 1: GPX/Short.gpx, no name', line: { length: 20, 0: { lat: 45, lon: 6 } } },
    { kind: 'app', title: 'Card 1: GPX/Places.gpx', about: '1 POI' },
  ]);
});
