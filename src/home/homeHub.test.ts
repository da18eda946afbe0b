/*
 * Runs the whole home hub against virtual devices: watches on a cable or Bluetooth port, two
 * Garmin handhelds with drives and a Garmin watch read file by file. Before a test, a fresh phone,
 * its devices and the served orbit files are set up, and the hub is created last. A test opens the
 * hub, plugs devices in or out, moves the app's clock and then checks the hub's state, the stored
 * activities and the operations the devices recorded. Time passes only when a test advances the
 * clock, so waiting goes through the helpers below.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { isFitReimportPending } from '../devices/sync/rereadFlags.ts';
import {
  BACKUPS_DIR,
  connect,
  disconnect,
  getDeviceInfo,
  writeCustomModesRaw,
} from '../devices/watch/connector.ts';
import { demoDeviceFor } from '../devices/watch/demo.tsx';
import { linkedWatch } from '../devices/watch/linkedWatch.ts';
import { isUnderWay } from '../devices/watch/reportedJob.ts';
import { openWatchJobs, withWatch } from '../devices/watch/watchJobs.ts';
import { getAllActivities } from '../library/store/activityStore.ts';
import { applyServedSettings } from '../phone/serviceAddresses.ts';
import type { TestPhone } from '../phone/test/testPhone.ts';
import { createHandheld } from '../virtual/garmin/handheld.ts';
import { gpsmap } from '../virtual/garmin/handheldContents.ts';
import { attachedHandhelds, firstVolumeOf, joinedHandhelds } from '../virtual/garmin/handhelds.ts';
import { createMtpWatch } from '../virtual/garmin/mtpWatch.ts';
import { phoneWithWatch } from '../virtual/test/phoneWithWatch.ts';
import { createVirtualWatch, recordActivity } from '../virtual/watch/virtualWatch.ts';
import type { WatchPort } from '../virtual/watch/watchPort.ts';
import { createHomeHub, type HomeHub } from './homeHub.ts';
import { type HomeState, isGarminStorageLinked } from './homeState.ts';
import { statusOf } from './progressTexts.ts';

const WATCH_MAKER = 'https://device-service.test';
/**
 * Months count from zero here, so 5 is June. The GLONASS answer below carries the same day.
 */
const NOW = Date.UTC(2026, 5, 15, 12);

let phone: TestPhone;
let port: WatchPort;
let handheld: ReturnType<typeof createHandheld>;
let secondHandheld: ReturnType<typeof createHandheld>;
let mtpWatch: ReturnType<typeof createMtpWatch>;
let home: HomeHub;
let stop = () => {};

beforeEach(() => {
  // The parentheses are needed because a statement that starts with a brace would be read as a
  // block.
  ({ phone, port } = phoneWithWatch({
    now: NOW,
    delayMs: 20,
    // Called later, not now: the three devices it reads are created only after this call. A
    // plugged-in MTP watch takes precedence over the drives.
    otherAttached: () => (mtpWatch.isPlugged() ? 'garmin' : attachedHandhelds([handheld, secondHandheld])),
  }));
  // Three seconds of mounting leave room for the test that pulls the cable when two are left.
  handheld = createHandheld({ mountSeconds: 3 });
  secondHandheld = createHandheld({ model: gpsmap, firstVolume: firstVolumeOf(1) });
  mtpWatch = createMtpWatch();
  Object.assign(phone.native.modules, {
    GarminModule: joinedHandhelds([handheld, secondHandheld]),
    GarminMtp: mtpWatch.module,
  });
  applyServedSettings({ addresses: { watchMaker: WATCH_MAKER } });
  phone.http.answer(`${WATCH_MAKER}/devices/gpsorbit/binary`, { bytes: new Uint8Array(900).fill(7) });
  const glonass = new Uint8Array(600);
  // Bytes 6 to 9 hold the day of NOW, the year with its high byte first: 7 * 256 + 234 = 2026,
  // then month 6 and day 15.
  glonass.set([0x07, 0xea, 6, 15], 6);
  phone.http.answer(`${WATCH_MAKER}/devices/glonassorbit/binary`, { bytes: glonass });
  // The hub takes its clock from the current phone at this call, so the test phone has to be in
  // place before it.
  home = createHomeHub();
});

/** Jobs outlive the screen, and the next test needs an empty queue. */
afterEach(async () => {
  // Stopping comes first, so that the hub's timers can't start new jobs while the queue runs
  // empty. A job that never ends makes the wait below throw.
  stop();
  await until(() => openWatchJobs() === 0);
});

const open = async () => {
  // Keeps the stop function for the cleanup after the test.
  stop = home.start();
  home.show();
  await phone.clock.advance(100);
};
const pass = (seconds: number) => phone.clock.advance(seconds * 1000);
const state = () => home.state.get();
/**
 * Advances the app's clock until something has happened. The database and code that is still loading also take real
 * time.
 */
async function until(hasHappened: (state: HomeState) => boolean): Promise<void> {
  // Gives up after 6000 steps of 20 ms, which is two minutes on the app's clock.
  for (let tries = 0; tries < 6000; tries++) {
    // Checked before the clock moves, so a condition that already holds returns at once. To see a
    // new run of a job, wait for it to be under way first, since the phase may still be "done"
    // from the last run.
    if (hasHappened(state())) return;
    await phone.clock.advance(20);
    // Every tenth step also yields real time, a little longer each time: nothing at first, 10 ms
    // at step 1000, nearly 60 ms at the end. Quick tests stay quick, and slow loading still gets
    // about 18 s in all.
    if (tries % 10 === 0) await new Promise((resolve) => setTimeout(resolve, tries / 100));
  }
  throw new Error(`This never happened: ${JSON.stringify(state()).slice(0, 2000)}`);
}

/** From the start of the automatic jobs to their end. */
async function allJobs(): Promise<void> {
  // Both beginnings are awaited because the state may still show the end of an earlier run. Call
  // this before the sync is over, or the first wait fails. Orbits that end with an error count as
  // ended too.
  await until(({ sync }) => isUnderWay(sync));
  await until(({ orbit }) => isUnderWay(orbit));
  await until(({ orbit }) => !isUnderWay(orbit));
}

/**
 * Counts the requests since the test began, whatever host they went to.
 */
const asked = (path: string) => phone.http.requests.filter(({ url }) => url.endsWith(path)).length;

async function filesOf(ending: string): Promise<number> {
  const files = await phone.files.sizesBelow(`${phone.files.documents}/activities`);
  // An empty file doesn't count, so a download that was only begun can't pass as complete.
  return [...files].filter(([path, size]) => path.endsWith(ending) && size > 0).length;
}

/** Checks that every log of the watch is one activity with all its files. */
async function expectWhole(count: number): Promise<void> {
  // An exact count catches both losses and duplicates. With 5 logs there must be 5 activities and
  // 5 files of each kind.
  expect(await getAllActivities()).toHaveLength(count);
  for (const ending of ['.gpx', '.fit', '.sml']) expect(await filesOf(ending)).toBe(count);
}

test('a plugged-in watch is linked and read, and gets the time and its orbits, all once', async () => {
  await open();
  const watch = createVirtualWatch('Emu');
  port.plugIn(watch);
  await pass(2);
  expect(state()).toMatchObject({ status: 'connected', watch: { name: 'Suunto Ambit3 Peak' } });
  await allJobs();
  expect(state()).toMatchObject({ sync: { newCount: watch.logs.length }, timeSyncResult: 'Time synced' });
  await expectWhole(watch.logs.length);
  expect(watch.clockOffMs).toBe(0);

  // Other screens learn of the watch through this store, which the hub updates from its own state.
  expect(linkedWatch().get().watch?.serial).toBe(watch.serial);
  port.unplug(watch);
  await pass(5);
  expect(state().status).toBe('searching');
  expect(linkedWatch().get().watch).toBeNull();
  // Recorded while unplugged, so the second connection has exactly one new log to find among those
  // already stored.
  await recordActivity(watch, 'run');
  port.plugIn(watch);
  await allJobs();
  expect(state().sync.newCount).toBe(1);
  await expectWhole(watch.logs.length);
  // The second connection fetches the GPS orbits again but not the GLONASS file.
  expect(asked('/gpsorbit/binary')).toBe(2);
  expect(asked('/glonassorbit/binary')).toBe(1);
});

// Each operation belongs to a different step of reading, so the cable is pulled at three different
// depths.
test.each(['getLogs', 'getLogFits', 'getLogSmlFiles'])(
  'a cable pulled during %s loses nothing: once it is plugged in again, everything arrives once',
  async (operation) => {
    await open();
    const watch = createVirtualWatch('Emu');
    // Half a second per call keeps the operation open long enough for the cable to be pulled
    // during it.
    port.control.delay(500, operation);
    port.plugIn(watch);
    await until(() => port.control.operations().includes(operation));
    port.unplug(watch);
    await until(({ sync }) => sync.phase === 'error');
    // Leaves the interrupted job time to store something late, which the next check would catch.
    await pass(1);
    expect(await getAllActivities()).toHaveLength(0);
    // The mark has to outlast the failure, so that the next connection still knows there are files
    // to read again.
    expect(await isFitReimportPending()).toBe(true);
    port.plugIn(watch);
    await allJobs();
    await expectWhole(watch.logs.length);
  },
);

test('with two watches, each job keeps to its own, and the jobs of other screens wait their turn', async () => {
  await open();
  const [peak, sport] = [createVirtualWatch('Emu'), createVirtualWatch('Finch')];
  port.plugIn(peak);
  // The settings job below must find the watch taken, so the sync has to be running first.
  await until(({ sync }) => isUnderWay(sync));
  // A settings screen starts a job in between; then the other watch links itself.
  const settings = withWatch(async () => {
    await connect();
    const { serial } = await getDeviceInfo();
    // Lets other pending work run without time passing. If another job could slip in here, the
    // second answer might come from the other watch.
    await phone.clock.advance(0);
    const again = await getDeviceInfo();
    await disconnect();
    return [serial, again.serial];
  });
  home.pairWatch();
  port.offerBluetooth(sport);
  await until(({ overBle, sync }) => overBle && isUnderWay(sync));
  // Both answers come from the cable watch, although the hub linked the Bluetooth one in the
  // meantime.
  expect(await settings).toEqual([peak.serial, peak.serial]);
  await allJobs();
  expect(state()).toMatchObject({
    overBle: true,
    bleAddress: sport.address,
    watch: { serial: sport.serial },
  });
  expect(sport.clockOffMs).toBe(0);
  const links = port.control.operations().filter((name) => /^(dis)?connect$/.test(name));
  // Even places must be "connect" and odd ones "disconnect". Two connects in a row would mean that
  // one job opened a link inside another's.
  expect(links).toEqual(links.map((_, index) => (index % 2 ? 'disconnect' : 'connect')));
  await expectWhole(peak.logs.length + sport.logs.length);

  await recordActivity(sport, 'run');
  // A request from the watch right after a sync is ignored; the same request a minute later is
  // followed.
  port.requestSync(sport);
  await pass(1);
  expect(isUnderWay(state().sync)).toBe(false);
  await pass(60);
  port.requestSync(sport);
  // The phase is still "done" from the earlier sync, so the start has to be seen before the end.
  await until(({ sync }) => isUnderWay(sync));
  await until(({ sync }) => sync.phase === 'done');
  expect(state().sync.newCount).toBe(1);

  port.unplug(peak);
  await until(({ usbWatches }) => usbWatches.length === 0);
  port.plugIn(peak);
  await until(({ usbWatches }) => usbWatches.length === 1);
  // Read from the state after the new plug-in, because the entry of the earlier one left the list
  // when the cable was pulled.
  const [choice] = state().usbWatches;
  home.selectWatch({ transport: 'usb', deviceName: choice!.deviceName, name: choice!.name });
  // The Bluetooth watch is "connected" as well, so only the three conditions together prove the
  // change to the cable.
  await until(
    ({ status, overBle, watch }) => status === 'connected' && !overBle && watch?.serial === peak.serial,
  );
  await allJobs();

  port.plugIn(sport);
  await allJobs();
  // Plugging in a second watch must not take the link from the one that was chosen.
  expect(state().watch?.serial).toBe(peak.serial);
  port.unplug(peak);
  // When the linked watch goes, the one still plugged in takes its place; the search starts only
  // once both are gone.
  await until(({ status, watch }) => status === 'connected' && watch?.serial === sport.serial);
  await allJobs();
  port.unplug(sport);
  await until(({ status }) => status === 'searching');
});

test('a confirmed new download is only for the watch it was asked about, not for the next one', async () => {
  await open();
  const [asked, next] = [createVirtualWatch('Emu'), createVirtualWatch('Finch')];
  port.plugIn(asked);
  await allJobs();
  // Opens the question while the first watch is linked. The answer comes only after the other
  // watch has taken its place.
  home.confirmRedownload();
  port.unplug(asked);
  port.plugIn(next);
  await allJobs();
  await phone.dialogs.press('Download again');
  expect(phone.dialogs.open?.message).toBe('Another watch is connected now (Suunto Ambit3 Sport).');
  // The late answer must not start a download from the wrong watch.
  expect(isUnderWay(state().sync)).toBe(false);
});

test('when a second watch links over Bluetooth, its own sport modes are backed up before a write', async () => {
  await open();
  const [peak, run] = [createVirtualWatch('Emu'), createVirtualWatch('Ibisbill')];
  port.offerBluetooth(peak);
  home.pairWatch();
  await allJobs();
  // The next read of the sport modes fails once, so the backup checked below has to come from a
  // later read.
  port.control.failNext('readCustomModesRaw', 'busy');
  port.offerBluetooth(run);
  home.selectWatch({ transport: 'ble', address: run.address, name: run.model.name });
  await allJobs();
  // Nothing advances the app's clock while the write is awaited, so the port has to answer without
  // a delay from here on.
  port.control.delay(0);
  await writeCustomModesRaw('AAAA');
  // Backups are filed by serial number; a copy of the first watch's modes would not be found in
  // this folder.
  const [copy] = await phone.files.list(`${BACKUPS_DIR}/CustomModes/${run.serial}`);
  const { base, size } = run.model.regions.CustomModes!;
  expect(await phone.files.readBytes(copy!.path)).toEqual(run.memory.read(base, size));
});

test('a lost Bluetooth link is reported, and the watch reconnects by itself', async () => {
  await open();
  const watch = createVirtualWatch('Jabiru');
  home.pairWatch();
  await pass(1);
  // Asked for in the middle of pairing, this must not divert the hub: the watch is still linked as
  // "ambit" below.
  home.importFromGarminWatch();
  port.offerBluetooth(watch);
  await allJobs();
  expect(state()).toMatchObject({ status: 'connected', deviceKind: 'ambit' });
  port.loseBluetooth(watch, 'adapter_off');
  // Checked without advancing the clock, so the loss has to reach the state within the call
  // itself.
  expect(state()).toMatchObject({ status: 'connect-error', overBle: false, lostLink: 'bluetooth-off' });
  await recordActivity(watch, 'hike');
  // Only being in reach again is enough; nobody calls pairWatch a second time.
  port.offerBluetooth(watch);
  await until(({ sync }) => isUnderWay(sync));
  await until(({ sync }) => sync.phase === 'done');
  expect(state()).toMatchObject({ status: 'connected', lostLink: null, sync: { newCount: 1 } });

  port.plugIn(watch);
  // With the cable already in, losing Bluetooth moves the link over to the cable instead of ending
  // in an error.
  port.loseBluetooth(watch);
  await until(({ status, overBle }) => status === 'connected' && !overBle);
  await allJobs();
});

test('a Dedozev delivers its places and tracks', async () => {
  await open();
  const watch = createVirtualWatch('Hoopoe');
  port.plugIn(watch);
  await allJobs();
  expect(state().travelHistory?.visitedPlaces.length).toBeGreaterThan(0);
  expect(await getAllActivities()).toHaveLength(watch.logs.length);

  port.unplug(watch);
  port.offerBluetooth(watch);
  home.pairWatch();
  await allJobs();
  await home.exportTrack();
  const [file] = phone.fileDialogs.downloads;
  // The part after the underscore may hold no colon, dot or slash, so a plain ISO time such as
  // 12:00:00.000Z would fail here.
  expect(file?.fileName).toMatch(/^dedozev_[^:./\\]+\.gpx$/);
  expect(phone.dialogs.alerts.at(-1)?.message).toMatch(/^The track is in Downloads \(\d+ points\)/);
});

test('without a network, the watch is read, and what failed is named', async () => {
  await open();
  // Applies to every request, so whatever the watch still delivers can't depend on the network.
  phone.http.fail = new Error('No network');
  port.plugIn(createVirtualWatch('Emu'));
  await until(({ orbit }) => orbit.phase === 'error');
  expect(state().sync.phase).toBe('done');
  // The sync succeeded, so the status line has to be about the orbits that failed.
  expect(statusOf(state())).toEqual({ text: 'GPS data: No network', tone: 'alert' });
});

test('a watch in its bootloader is shown and left alone', async () => {
  await open();
  const watch = createVirtualWatch('Emu');
  watch.inBootloader = true;
  port.plugIn(watch);
  await until(({ status }) => status === 'connected');
  // Other watches are connected and being read within two seconds, so thirty would show any job
  // that starts by itself.
  await pass(30);
  expect(port.control.operations()).not.toContain('getLogs');
  expect(port.control.operations()).not.toContain('setDateTime');
});

test('Garmin devices give their activities, from drives and one by one', async () => {
  await open();
  // Reading the drive still works, but storing text files fails, which has to end in an error and
  // not in a silent loss.
  phone.files.fail = (operation) => operation === 'writeText';
  handheld.plugIn();
  // Null until mounting begins, so any number shows that the drive has been noticed.
  await until(({ mountSecondsLeft }) => mountSecondsLeft !== null);
  await until(({ garminSync }) => garminSync.phase === 'error');
  expect(statusOf(state())).toEqual({ text: expect.stringContaining('could not be stored'), tone: 'alert' });
  phone.files.fail = false;
  home.syncGarmin();
  await until(({ garminSync }) => garminSync.phase === 'done');
  expect(isGarminStorageLinked(state())).toBe(true);
  expect(state().garminSync.newCount).toBe(await filesOf('.gpx'));
  await pass(20);
  // The failed sync, the repeated one and the wait of 20 s all share a single mount.
  expect(handheld.control.operations().filter((name) => name === 'connect')).toHaveLength(1);

  handheld.unplug();
  mtpWatch.plugIn();
  await until(({ deviceKind }) => deviceKind === 'garmin');
  // This watch has no drives, so screens that need a mounted storage must not be offered it.
  expect(isGarminStorageLinked(state())).toBe(false);
  home.importFromGarminWatch();
  await until(({ mtpImport }) => mtpImport.isDone);
  // Two of the six were recorded indoors and have no track.
  expect(state().mtpImport.summary).toBe(
    '6 activities on the watch: 4 added, 0 already here, 2 without a GPS track.',
  );
  mtpWatch.unplug();
  await until(({ mtpImport }) => !mtpImport.isDone && mtpImport.summary === '');
});

test('a second handheld is read too, and stays when the first one is unplugged', async () => {
  await open();
  // One second per file keeps the first handheld busy while the second one arrives.
  handheld.control.delay(1000, 'readActivityFile');
  handheld.plugIn();
  await until(({ garminSync }) => isUnderWay(garminSync));
  secondHandheld.control.delay(100, 'connect');
  secondHandheld.plugIn();
  // Volumes without a model, such as a memory card might be, are left out before counting.
  const models = ({ garmin }: HomeState) => garmin?.volumes.map(({ model }) => model).filter(Boolean);
  // The check inside runs at every step, so even a short gap in the link fails the test at once.
  await until((state) => {
    // Menu and screens offer the first one all the time.
    expect(isGarminStorageLinked(state)).toBe(true);
    return models(state)?.length === 2;
  });
  await until(({ garminSync }) => garminSync.phase === 'done');
  expect(await getAllActivities()).toHaveLength(handheld.outingCount() + secondHandheld.outingCount());
  handheld.unplug();
  await until((state) => models(state)?.join() === 'GPSMAP 66s');
  secondHandheld.record('ride');
  await until(({ garminSync }) => garminSync.phase === 'done');
  home.syncGarmin();
  await until(({ garminSync }) => isUnderWay(garminSync));
  await until(({ garminSync }) => garminSync.phase === 'done');
  expect((await getAllActivities())[0]!.id).toMatch(/^garmin_gpsmap66s_/);
});

test('a drive that could not be mounted is noticed when it is plugged in again, however quickly', async () => {
  await open();
  handheld.control.failNext('connect', 'no drive');
  handheld.plugIn();
  // One failed mount is enough for the error; the drive is tried again only after a new plug-in.
  await until(({ status }) => status === 'connect-error');
  handheld.unplug();
  await pass(1);
  handheld.plugIn();
  await until(({ garminSync }) => garminSync.phase === 'done');
  expect(isGarminStorageLinked(state())).toBe(true);

  handheld.unplug();
  // No time passes between unplugging and plugging in, so the hub may never see the drive missing.
  handheld.plugIn();
  home.syncGarmin();
  await until(({ garminSync }) => isUnderWay(garminSync));
  await until(({ garminSync }) => garminSync.phase === 'done');
});

test('a handheld that is unplugged and soon plugged in again is read completely', async () => {
  await open();
  handheld.control.delay(100, 'readActivityFile');
  handheld.plugIn();
  // Pulls the cable in the middle of the list, with some files read and others not.
  await until(({ garminSync }) => garminSync.current === 2);
  handheld.unplug();
  await until(({ garminSync }) => garminSync.phase === 'error');
  // Only 300 ms, so the drive returns soon after the error.
  await pass(0.3);
  handheld.plugIn();
  await until(({ garminSync }) => garminSync.phase === 'done');
  expect(await getAllActivities()).toHaveLength(handheld.outingCount());
});

test('a drive is mounted even if its cable is loose for a moment', async () => {
  await open();
  handheld.plugIn();
  await until(({ mountSecondsLeft }) => mountSecondsLeft === 2);
  handheld.unplug();
  // A gap of 50 ms during mounting must not end the wait for the drive.
  await phone.clock.advance(50);
  handheld.plugIn();
  await until(isGarminStorageLinked);
});

test('a Garmin device is read while the orbits for an unplugged watch are still downloading', async () => {
  // A promise that never settles keeps the download open for the whole test. It replaces the usual
  // answer before the hub starts. The cleanup still needs an empty queue, so this download may not
  // hold the watch.
  phone.http.answer(`${WATCH_MAKER}/devices/gpsorbit/binary`, () => new Promise(() => {}));
  await open();
  const watch = createVirtualWatch('Emu', { logs: [] });
  port.plugIn(watch);
  await until(({ orbit }) => orbit.phase === 'downloading');
  port.unplug(watch);
  handheld.plugIn();
  await until(({ garminSync }) => garminSync.phase === 'done');
  // Losing the watch during the download is no failure of the orbits.
  expect(state().orbit.phase).not.toBe('error');
});

test('a watch that is plugged in while the phone looks for another one is linked afterwards', async () => {
  await open();
  home.pairWatch();
  await pass(1);
  port.plugIn(createVirtualWatch('Emu'));
  await pass(5);
  // Five seconds later the Bluetooth attempt still has priority; the cable watch has to wait until
  // it is over.
  expect(state()).toMatchObject({ status: 'connecting', isPairing: true });
  await allJobs();
  expect(state()).toMatchObject({ status: 'connected', overBle: false });
});

test('a search ends after a while, and a plug-in starts the next one', async () => {
  await open();
  // The search has to have given up by 16 s.
  await pass(16);
  expect(state().status).toBe('timeout');
  // Such a device doesn't report that it was plugged in.
  handheld.plugIn();
  await until(({ garminSync }) => garminSync.phase === 'done');
  handheld.unplug();
  await until(({ status }) => status === 'timeout');
  home.applyDemo(demoDeviceFor('Jabiru'));
  port.plugIn(createVirtualWatch('Emu'));
  await pass(10);
  // While the demo is shown, a real watch must not replace it, even after ten seconds.
  expect(state()).toMatchObject({ status: 'connected', watch: { model: 'Jabiru' } });
  // Ending the demo lets the real watch link without being plugged in again.
  home.applyDemo(null);
  await until(({ watch }) => watch?.model === 'Emu');
  await allJobs();
});
