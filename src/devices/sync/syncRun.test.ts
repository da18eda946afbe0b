/*
 * Syncs a simulated watch with a test phone through the real `runSync`, then checks the library,
 * the progress reports, the status line and the calls that reached the watch. A test usually
 * records activities on the watch, syncs, changes something and syncs again, so the library's
 * memory of earlier logs carries over within a test. Faults come in by two ways: a provider copied
 * from a real one with one method replaced, or a failure or delay set on the port, the files or
 * the database. The table at the end calls the firmware check directly, without a sync.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { clearActivityGear, getGearLedger } from '../../library/gear/activityGear.ts';
import { newGear, setAssignments, upsertGear } from '../../library/gear/gearStore.ts';
import { deleteActivity } from '../../library/import/deletedActivities.ts';
import { importFitFromPath } from '../../library/import/importActivity.ts';
import { showInList } from '../../library/import/settle.ts';
import type { SyncProgress } from '../../library/import/syncProgress.ts';
import { adoptOrphanGpx } from '../../library/list/adoptOrphanGpx.ts';
import {
  getAllActivities,
  markActivitySynced,
  type NewActivityRow,
  updateImportedActivity,
} from '../../library/store/activityStore.ts';
import type { TestPhone } from '../../phone/test/testPhone.ts';
import { toFit } from '../../virtual/generator/encodeFit.ts';
import { totalsOf } from '../../virtual/generator/totals.ts';
import { phoneWithWatch } from '../../virtual/test/phoneWithWatch.ts';
import { createVirtualWatch, recordActivity, type VirtualWatch } from '../../virtual/watch/virtualWatch.ts';
import { activityOf, logId } from '../../virtual/watch/watchLogs.ts';
import type { WatchPort } from '../../virtual/watch/watchPort.ts';
import { loadHrProfile } from '../../watchconfig/wearer.ts';
import {
  ambitBleDeviceProvider,
  ambitDeviceProvider,
  type DeviceProvider,
  dedozevDeviceProvider,
  resolveMarkSyncedSupport,
} from './providers.ts';
import { runSync } from './syncRun.ts';

/**
 * Replaced before each test. The helpers below read these variables only when called, so they work
 * on the current test's phone and watch.
 */
let phone: TestPhone;
let port: WatchPort;
let watch: VirtualWatch;

// The watch starts without logs, so the counts that a test expects come from what it records
// itself. Tests for another model unplug this watch first.
beforeEach(() => {
  const { plugIn, ...rest } = phoneWithWatch();
  ({ phone, port } = rest);
  watch = plugIn('Emu', { logs: [] });
});

/**
 * Runs one sync to its end and collects its reports. `last` exists whenever `runSync` returns,
 * because it reports "connecting" before anything else. If `runSync` throws, so does this, and the
 * reports are lost.
 */
const sync = async (options = {}, provider: DeviceProvider = ambitDeviceProvider) => {
  const reports: SyncProgress[] = [];
  const count = await runSync((progress) => reports.push(progress), provider, options);
  return { count, reports, last: reports.at(-1)! };
};
/**
 * Must use the same key as `lastStatus` in syncRun.ts. The line is kept only after the logs are
 * stored, so a sync that ends in an error leaves the previous one in place.
 */
const status = () => phone.preferences.getItem('talvor_sml_last_status');

// The watch has no logs here, which also shows that the side jobs don't depend on there being
// something to store.
test('the wearer’s heart rates are read too', async () => {
  expect(await loadHrProfile()).toBeNull();
  await sync();
  expect(await loadHrProfile()).toMatchObject({ maxHr: expect.any(Number), restHr: expect.any(Number) });
});

test('only new logs are stored, and the progress is reported', async () => {
  await recordActivity(watch, 'run');
  expect((await sync()).count).toBe(1);
  await recordActivity(watch, 'ride');
  // Ignores the known ids and asks for everything, so the run is delivered a second time and the
  // library itself has to recognise it.
  const provider = { ...ambitDeviceProvider, getLogs: () => ambitDeviceProvider.getLogs([]) };
  const { reports } = await sync({}, provider);
  const written = reports.filter(({ phase }) => phase === 'writing' || phase === 'done');
  // The first report comes before the loop, and each later "writing" report comes before its log
  // is stored, so `newCount` lags by one log. Log 1 is the known run and adds nothing, so log 2
  // still reports 0. The ride is counted only in "done", with 1 new of 2.
  expect(written.map(({ phase, current, newCount }) => [phase, current, newCount])).toEqual([
    ['writing', 0, 0],
    ['writing', 1, 0],
    ['writing', 2, 0],
    ['done', 2, 1],
  ]);
  // `smlFiles` counts what the watch delivered, `smlWritten` only the files of new activities: two
  // came, but the run was already stored, so one was written. The time is that of the phone's
  // clock.
  expect(await status()).toMatch(
    /^2026-06-1\dT\d\d:\d\d:00.000Z {2}logs=2 ; fits=2 ; modeNames=\d+ ; smlFiles=2 nonEmpty=2 ; smlWritten=1 ; newMoves=1$/,
  );
});

test('the watch is asked only for logs that the library neither has nor had', async () => {
  for (const sport of ['run', 'ride'] as const) await recordActivity(watch, sport);
  await sync();
  const [deleted, kept] = await getAllActivities();
  await deleteActivity(deleted!.id);
  await recordActivity(watch, 'hike');
  await sync();
  // Both syncs called `getLogs`, so the last call is the one that counts. The hike's id must not
  // be in its list, or the watch would hold the hike back.
  const asked = port.control.calls.filter(({ operation }) => operation === 'getLogs').at(-1);
  expect(new Set(asked?.args[0] as string[])).toEqual(new Set([kept!.id, deleted!.id]));
});

test('a log from the watch replaces the training log’s copy, unless the user deleted that', async () => {
  const fromLog = { synced_at: 1, gpx_path: '', duration_s: 2400, distance_m: 8000, d_plus: 0 };
  for (const [index, id] of ['icu:i1', 'icu:i2'].entries()) {
    await recordActivity(watch, 'run');
    // The copies get the exact start of the watch's logs, because their ids have nothing in common
    // with the log's id.
    const { startMs } = watch.logs[index]!;
    const date = new Date(startMs).toISOString().slice(0, 19);
    await markActivitySynced({ ...fromLog, id, date, activity_type: 'Running', start_ms: startMs });
  }
  // `icu:i1` is the copy of log 0, so that log must stay out, and only log 1 is stored, in place
  // of `icu:i2`.
  await deleteActivity('icu:i1');
  expect((await sync()).count).toBe(1);
  expect(await getAllActivities()).toMatchObject([{ id: logId(watch.logs[1]!) }]);
});

describe('an outing that the library has or had from elsewhere', () => {
  /** The outing as a bike computer or another phone has it, a few seconds off. */
  async function storeEarlier(more: Partial<NewActivityRow> = {}): Promise<void> {
    await recordActivity(watch, 'ride');
    const { startMs } = watch.logs[0]!;
    const { elapsedS } = totalsOf(activityOf(watch.logs[0]!));
    // The copy starts 40 s before the watch's log and lasts 60 s longer, so it ends 20 s after it.
    // Neither the start nor the duration is equal, and the outing must still be recognised.
    const date = new Date(startMs - 40_000).toISOString();
    const ride = { id: 'bryton_1', synced_at: 1, gpx_path: '', date, duration_s: elapsedS + 60 };
    // `more` is spread last, so that a test can override the duration and the distance.
    await markActivitySynced({ ...ride, distance_m: 30_000, d_plus: 0, activity_type: 'Cycling', ...more });
  }

  test.each([3600, 360])('is listed once, and the watch is not asked for it again', async (duration_s) => {
    // At 5 m/s the copies are 18 km in an hour and 1.8 km in six minutes. The watch's log must
    // take the place of either.
    await storeEarlier({ duration_s, distance_m: duration_s * 5 });
    expect((await sync()).count).toBe(1);
    expect((await getAllActivities()).map(({ id }) => id)).toEqual([logId(watch.logs[0]!)]);
    await sync();
    const asked = port.control.calls.filter(({ operation }) => operation === 'getLogs').at(-1);
    expect(asked?.args[0]).toContain(logId(watch.logs[0]!));
  });

  test('stays deleted, until everything is read again', async () => {
    await storeEarlier();
    await deleteActivity('bryton_1');
    // The deleted copy has another id than the log, so comparing ids wouldn't be enough here.
    // `forceRefresh` then empties the list of deleted activities before it reads, which lets the
    // outing in.
    expect((await sync()).count).toBe(0);
    expect((await sync({ forceRefresh: true })).count).toBe(1);
  });
});

test('a log replaces a part of it that came as a file, and is requested once', async () => {
  await recordActivity(watch, 'ride');
  const [log] = watch.logs;
  const fit = toFit(activityOf(log!));
  // Half of the bytes make a FIT file that breaks off in the middle. The activity imported from it
  // has the same start as the log, and so the same id.
  await phone.files.writeBytes('/Caches/half', fit.slice(0, fit.length / 2));
  await importFitFromPath('/Caches/half');
  await showInList(logId(log!));
  const asked = () => port.control.calls.filter(({ operation }) => operation === 'getLogs').at(-1)?.args[0];
  expect((await sync()).count).toBe(1);
  // The part has the log's id, yet it must not count as a known log, or the watch would never
  // deliver the rest. Once the whole log is stored, the id is sent.
  expect(asked()).toEqual([]);
  // With -1 digits, `closeTo` allows a difference of less than 5 m, so the distance of the half
  // file wouldn't pass.
  const { distanceM } = totalsOf(activityOf(log!));
  expect(await getAllActivities()).toMatchObject([
    { id: logId(log!), distance_m: expect.closeTo(distanceM, -1), activity_type: 'Cycling' },
  ]);
  expect((await sync()).count).toBe(0);
  expect(asked()).toEqual([logId(log!)]);
});

test('reading everything again loses nothing of an outing of which the watch now has less', async () => {
  await recordActivity(watch, 'run');
  const [log] = watch.logs;
  await sync();
  const whole = await getAllActivities();
  // The watch now has only ten minutes of the run. The forced sync sends no known ids, so this
  // shorter log is delivered and meets the longer one in the library.
  log!.recordedMs = 600_000;
  expect((await sync({ forceRefresh: true })).count).toBe(0);
  expect(await getAllActivities()).toEqual(whole);
});

test('a log with an unreadable summary doesn’t stop the others', async () => {
  await recordActivity(watch, 'run');
  await recordActivity(watch, 'ride');
  const provider = {
    ...ambitDeviceProvider,
    getLogs: async (ids: readonly string[]) => {
      const [first, ...others] = await ambitDeviceProvider.getLogs(ids);
      // Without the `g` flag only the first time is replaced, and the tags stay intact, so the
      // file is still well-formed XML. `storeLog` returns null for it, and the loop goes on to the
      // ride.
      return [first!.replace(/<time>[^<]+/, '<time>soon'), ...others];
    },
  };
  expect((await sync({}, provider)).last).toMatchObject({ phase: 'done', newCount: 1 });
});

test('a log without times is stored once', async () => {
  await recordActivity(watch, 'run');
  const provider = {
    ...ambitDeviceProvider,
    // Without a date, `storeLog` makes the id from a hash of the text. The same text gives the
    // same id, so the second delivery isn't new, although this provider ignores the known ids.
    getLogs: async () =>
      (await ambitDeviceProvider.getLogs([])).map((gpx) => gpx.replace(/<time>[^<]+<\/time>/g, '')),
  };
  expect((await sync({}, provider)).count).toBe(1);
  expect((await sync({}, provider)).count).toBe(0);
});

// The first name is known as another word for Running. The second is no sport, so the log's own
// sport wins. The third is a known sport and more precise than the log's, so it is kept.
test.each([
  ['Course à pied', 'Running'],
  ['Sunday Long', 'Running'],
  ['Trail running', 'Trail running'],
])('a run in a sport mode called "%s" counts as %s', async (modeName, sport) => {
  await recordActivity(watch, 'run');
  // Keeps the ids of the watch's modes and changes only their names, because a log refers to its
  // mode by id.
  const getLogSmlFiles: DeviceProvider['getLogSmlFiles'] = (folder, names = {}) =>
    ambitDeviceProvider.getLogSmlFiles!(
      folder,
      Object.fromEntries(Object.keys(names).map((mode) => [mode, modeName])),
    );
  await sync({}, { ...ambitDeviceProvider, getLogSmlFiles });
  expect(await getAllActivities()).toMatchObject([{ activity_type: sport }]);
});

test('reading everything again credits no gear twice, keeps values from other sources, and brings deleted activities back', async () => {
  const shoes = newGear('Trail', 'Shoes');
  await upsertGear(shoes);
  await setAssignments('Running', [shoes.id]);
  await recordActivity(watch, 'run');
  await sync();
  const credited = await getGearLedger();
  expect(credited).toHaveLength(1);

  await phone.clock.advance(86_400_000);
  const [{ id } = { id: '' }] = await getAllActivities();
  // Stands for a value that the watch's log didn't bring. Reading the log again must not overwrite
  // it.
  await updateImportedActivity(id, { energy_kcal: 640 });
  expect((await sync({ forceRefresh: true })).count).toBe(0);
  expect(await getAllActivities()).toMatchObject([{ id, energy_kcal: 640 }]);
  await deleteActivity(id);
  expect((await sync()).count).toBe(0);
  expect((await sync({ forceRefresh: true })).count).toBe(1);
  expect(await getAllActivities()).toHaveLength(1);
  // The activity was deleted and brought back in between, and the ledger must still hold the same
  // single credit.
  expect(await getGearLedger()).toEqual(credited);

  // Gear that was taken off an activity must stay off: a forced sync finds the activity in the
  // library and doesn't assign the default shoes again.
  await clearActivityGear(id);
  await sync({ forceRefresh: true });
  expect(await getGearLedger()).toEqual([]);
});

test('a watch of the first generation gives complete activities, and is not asked for what it lacks', async () => {
  port.unplug(watch);
  const first = createVirtualWatch('Duck');
  port.plugIn(first);
  expect((await sync()).count).toBe(first.logs.length);
  // `modeNames=0` rather than a failure: `readCustomModeNames` returns an empty record for these
  // models before it asks for the modes.
  expect(await status()).toContain(`fits=${first.logs.length} ; modeNames=0 ; smlFiles=${first.logs.length}`);
  for (const lacking of ['readCustomModesRaw', 'readObjectRaw']) {
    expect(port.control.operations()).not.toContain(lacking);
  }
});

test('an outing of a Dedozev is one activity, by cable and by Bluetooth, and new only once', async () => {
  port.unplug(watch);
  const dedozev = createVirtualWatch('Hoopoe', { serial: '3' });
  // Every third track begins minutes late, because the watch had no satellites yet.
  expect(dedozev.logs.some(({ seed }) => seed % 3 === 0)).toBe(true);
  const byCable = async () => {
    port.plugIn(dedozev);
    const { count } = await sync({}, dedozevDeviceProvider);
    port.unplug(dedozev);
    return count;
  };
  // Needs the Bluetooth link to be open already, which `scanAndConnect` does below.
  const byBluetooth = async () => (await sync({}, ambitBleDeviceProvider)).count;
  expect(await byCable()).toBe(dedozev.logs.length);
  expect(await byCable()).toBe(0);
  port.offerBluetooth(dedozev);
  await port.ble.scanAndConnect();
  expect(await byBluetooth()).toBe(0);
  await recordActivity(dedozev, 'hike');
  expect(await byBluetooth()).toBe(1);
  const [latest] = await getAllActivities();
  await deleteActivity(latest!.id);
  expect(await byCable()).toBe(0);
  // The hike made the watch's logs one longer, so one less is the number from the first sync.
  expect(await getAllActivities()).toHaveLength(dedozev.logs.length - 1);
});

test('a Dedozev gives less of a track by cable than over Bluetooth, but the library loses nothing', async () => {
  port.unplug(watch);
  const dedozev = createVirtualWatch('Hoopoe');
  port.offerBluetooth(dedozev);
  await port.ble.scanAndConnect();
  // The fuller tracks must come first. The forced sync by cable then delivers the shorter ones,
  // and the library has to keep what it has.
  await sync({}, ambitBleDeviceProvider);
  const whole = await getAllActivities();
  port.loseBluetooth(dedozev);
  port.plugIn(dedozev);
  expect((await sync({ forceRefresh: true }, dedozevDeviceProvider)).count).toBe(0);
  expect(await getAllActivities()).toEqual(whole);
});

test('if the history can’t be read, the outings don’t become a single activity', async () => {
  port.unplug(watch);
  const dedozev = createVirtualWatch('Hoopoe');
  port.plugIn(dedozev);
  // One failure is survived, and the outings still come apart correctly. Two in a row, as below,
  // end the sync with an error before anything is stored, so the library stays as it was.
  port.control.failNext('readDeviceHistoryRaw', 'busy');
  expect((await sync({}, dedozevDeviceProvider)).count).toBe(dedozev.logs.length);
  port.control.failNext('readDeviceHistoryRaw', 'busy');
  port.control.failNext('readDeviceHistoryRaw', 'busy');
  expect((await sync({}, dedozevDeviceProvider)).last).toMatchObject({ phase: 'error', error: 'busy' });
  expect(await getAllActivities()).toHaveLength(dedozev.logs.length);
});

// The two cases leave `runSync` at different points: a failed `connect` returns at once, while a
// failed `getLogs` still passes through the `finally` that disconnects. Both return 0.
test.each([
  ['connect', 'Connection failed'],
  ['getLogs', 'The activities couldn’t be read'],
])('a failing %s is reported, not thrown', async (operation, text) => {
  port.control.failNext(operation, '');
  const { count, last } = await sync();
  expect(count).toBe(0);
  expect(last).toMatchObject({ phase: 'error', error: text });
});

test('if a sync breaks off before a log’s row is stored, the next sync adds it, and credits its gear once', async () => {
  const shoes = newGear('Trail', 'Shoes');
  await upsertGear(shoes);
  await setAssignments('Running', [shoes.id]);
  await recordActivity(watch, 'run');
  // Only inserting fails, so the log's files may already be on the phone when the sync breaks off.
  phone.openDatabase.fail = (_, sql) => sql.startsWith('INSERT');
  await expect(sync()).rejects.toThrow();
  phone.openDatabase.fail = false;
  expect((await sync()).count).toBe(1);
  // Runs after the second sync to show that the GPX file left by the first one doesn't become a
  // second activity.
  await adoptOrphanGpx();
  expect(await getAllActivities()).toHaveLength(1);
  expect(await getGearLedger()).toHaveLength(1);
});

test('the GPX file is written last: it alone makes an activity, even if the app is closed before the end', async () => {
  await recordActivity(watch, 'run');
  const stored: string[] = [];
  // Used here only to listen: it returns false, so no operation fails. The last three characters
  // of the path are the file's extension.
  phone.files.fail = (operation, subject) => {
    if (/^(write|move)/.test(operation)) stored.push(subject.slice(-3));
    return false;
  };
  await sync();
  expect(stored.slice(-3)).toEqual(['fit', 'sml', 'gpx']);
});

test('if a log can’t be stored, the error is thrown and the link is closed', async () => {
  await recordActivity(watch, 'run');
  phone.files.fail = (operation) => operation === 'writeText';
  await expect(sync()).rejects.toThrow('writeText');
  // The link is closed in a `finally`, so `disconnect` is the last call to the watch even when
  // storing throws.
  expect(port.control.operations().at(-1)).toBe('disconnect');
});

test('slow sport-mode names don’t hold up the sync', async () => {
  await recordActivity(watch, 'run');
  // The answer takes 9 s, and the limit is 8 s. The sync goes on with no names, and the status
  // line says why.
  port.control.delay(9000, 'readCustomModesRaw');
  expect((await phone.clock.during(sync())).count).toBe(1);
  expect(await status()).toContain('modeNames FAILED: sport-mode names: no answer within 8 s');
});

// The parts of a version are compared as numbers: 2.10 is later than 2.4.1, because 10 is more
// than 4, and a plain 3 is later than both. The firmware alone isn't enough: the last two models
// are refused whatever their number.
test.each([
  ['Emu Suunto Ambit3 Peak', '2.4.1', true],
  ['Emu Suunto Ambit3 Peak', '2.10', true],
  ['Emu Suunto Ambit3 Peak', '3', true],
  ['Emu Suunto Ambit3 Peak', '2.4.0', false],
  ['Kaka Suunto Ambit3 Vertical', '2.4.1', false],
  ['Jabiru Suunto Traverse', '9', false],
])('%s with firmware %s supports the synced mark: %s', (identity, firmware, supported) =>
  expect(resolveMarkSyncedSupport(identity, firmware).supported).toBe(supported),
);
