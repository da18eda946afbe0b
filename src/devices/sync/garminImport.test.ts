import { beforeEach, expect, test } from 'vitest';
import { DAY_MS, HOUR_MS } from '../../base/calendarDays.ts';
import { fitPathForGpx } from '../../library/files/activityFiles.ts';
import { deleteActivity } from '../../library/import/deletedActivities.ts';
import { importFitFromPath } from '../../library/import/importActivity.ts';
import { settleRest } from '../../library/import/settle.ts';
import type { SyncProgress } from '../../library/import/syncProgress.ts';
import { adoptOrphanGpx } from '../../library/list/adoptOrphanGpx.ts';
import { deleteOuting } from '../../library/list/deleteListed.ts';
import { getAllActivities, markActivitySynced } from '../../library/store/activityStore.ts';
import { run } from '../../library/store/libraryDatabase.ts';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { createHandheld, type Handheld } from '../../virtual/garmin/handheld.ts';
import { gpsmap } from '../../virtual/garmin/handheldContents.ts';
import { firstVolumeOf, joinedHandhelds } from '../../virtual/garmin/handhelds.ts';
import { toPlainGpx } from '../../virtual/generator/encodeGpx.ts';
import { activityOf, newLog, type WatchLog } from '../../virtual/watch/watchLogs.ts';
import { connect } from '../garmin/garminStorage.ts';
import { syncGarminActivities } from './garminImport.ts';

let phone: TestPhone;
let etrex: Handheld;
let other: Handheld;
beforeEach(() => {
  phone = installTestPhone();
  etrex = createHandheld();
  other = createHandheld({ model: gpsmap, firstVolume: firstVolumeOf(1) });
  phone.native.modules.GarminModule = joinedHandhelds([etrex, other]);
  etrex.plugIn();
});

async function sync(onProgress = (_: SyncProgress) => {}): Promise<SyncProgress | undefined> {
  let last: SyncProgress | undefined;
  await syncGarminActivities(await connect(), (progress) => {
    last = progress;
    onProgress(progress);
  });
  await adoptOrphanGpx();
  return last;
}

/** When each stored activity began and ended. */
const storedTimes = async () =>
  (await getAllActivities()).map(({ start_ms, end_ms }) => [start_ms, end_ms]).sort();
const timesOf = (logs: readonly WatchLog[]) =>
  logs
    .map((log) => activityOf(log).samples.filter((_, i) => i % 5 === 0))
    .map((samples) => [samples[0]!.timeMs, samples.at(-1)!.timeMs])
    .sort();

test('each outing in the log, the saved tracks and the archive is imported once, but no planned track', async () => {
  const { running, tracks, saved } = etrex.state;
  const archived = tracks.filter(({ form }) => form.times !== false).map(({ log }) => log);
  const outings = [...running, ...archived, ...saved[0]!.logs];
  expect(await sync()).toMatchObject({ phase: 'done', newCount: outings.length, note: '' });
  expect(await storedTimes()).toEqual(timesOf(outings));
  expect(await sync()).toMatchObject({ phase: 'done', newCount: 0 });

  etrex.record('hike');
  expect(await sync()).toMatchObject({ phase: 'done', newCount: 1 });
  expect(await getAllActivities()).toHaveLength(outings.length + 1);
});

test('a device whose files have another name for it is recognised by its running log', async () => {
  const info = await connect();
  info.volumes[0]!.model = 'eTrex 3x';
  expect(await syncGarminActivities(info, () => {})).toBe(etrex.outingCount());
});

test('an outing that was read at lunchtime is completed in the evening', async () => {
  const log = newLog('hike', 1, phone.clock.now());
  const savedMs = log.startMs + HOUR_MS / 2;
  Object.assign(etrex.state, {
    running: [],
    tracks: [],
    saved: [{ fileName: 'Lunch.gpx', logs: [log], savedMs }],
  });
  expect(await sync()).toMatchObject({ newCount: 1 });
  const [lunch] = await getAllActivities();
  expect(lunch!.end_ms).toBeLessThan(savedMs);
  etrex.state.running = [log];
  expect(await sync()).toMatchObject({ newCount: 1 });
  expect(await getAllActivities()).toMatchObject([{ id: lunch!.id, end_ms: timesOf([log])[0]![1] }]);
  expect(await sync()).toMatchObject({ newCount: 0 });
});

test('a pulled cable and a full phone are reported, and the next sync brings the rest, but nothing that was deleted', async () => {
  const pulled = await sync(({ current }) => {
    if (current === 1) etrex.unplug();
  });
  expect(pulled).toMatchObject({ phase: 'error', error: 'No Garmin device is attached' });
  etrex.plugIn();
  phone.files.fail = (operation) => operation === 'writeText';
  expect(await sync()).toMatchObject({ phase: 'error', error: expect.stringContaining('stored') });
  phone.files.fail = false;
  expect(await sync()).toMatchObject({ phase: 'done', newCount: etrex.outingCount() });
  const [latest] = await getAllActivities();
  await deleteActivity(latest!.id);
  expect(await sync()).toMatchObject({ phase: 'done', newCount: 0 });
});

test('after a log that counted as a single outing is deleted, its outings are imported', async () => {
  const { logs } = etrex.state.saved[0]!;
  const times = timesOf(logs);
  const [startMs, endMs] = [times[0]![0]!, times.at(-1)![1]!];
  const date = new Date(startMs).toISOString();
  const id = `garmin_etrex32x_${date.replace(/\D/g, '')}`;
  await markActivitySynced({
    id,
    synced_at: 1,
    gpx_path: '',
    date,
    duration_s: (endMs - startMs) / 1000,
    distance_m: 90_000,
    d_plus: 0,
    activity_type: 'Hiking',
    end_ms: endMs,
  });
  await deleteActivity(id);
  await sync();
  expect(await storedTimes()).toEqual(expect.arrayContaining(times));
});

test('recordings in FIT files are read, and those that can’t be are reported', async () => {
  etrex.unplug();
  other.plugIn();
  const { activities } = other.state;
  activities.push(
    newLog('indoorRide', 3, phone.clock.now()),
    newLog('run', 4, phone.clock.now() - HOUR_MS * 30),
  );
  other.control.failNext('readActivityFile', 'damaged');
  expect(await sync()).toMatchObject({
    phase: 'done',
    newCount: 2,
    note: '1 recording has no GPS track, 1 file can’t be read',
  });
  expect(await sync()).toMatchObject({ newCount: 1, note: '1 recording has no GPS track' });
  const rows = await getAllActivities();
  expect(rows.map(({ activity_type }) => activity_type).sort()).toEqual(['Cycling', 'Hiking', 'Running']);
});

test('a FIT file is read only if it is new or has grown, or if its outing was lost', async () => {
  etrex.unplug();
  other.plugIn();
  const log = newLog('ride', 5, phone.clock.now());
  const earlier = [1, 2, 3].map((day) => newLog('ride', day, log.startMs - day * DAY_MS));
  const { state, control } = other;
  const show = (activities: WatchLog[]) =>
    Object.assign(state, { activities, running: [], tracks: [], saved: [] });
  const readsOfSync = async () => {
    control.calls.length = 0;
    await sync();
    return control.operations().filter((operation) => operation === 'readActivityFile').length;
  };
  show([...earlier, { ...log, recordedMs: HOUR_MS / 2 }]);
  expect([await readsOfSync(), await readsOfSync()]).toEqual([4, 0]);
  show([...earlier, log]);
  expect([await readsOfSync(), await readsOfSync()]).toEqual([1, 0]);
  expect(await storedTimes()).toHaveLength(4);
  const [latest] = await getAllActivities();
  await run('DELETE FROM activities WHERE id = ?', [latest!.id]);
  await phone.files.remove(latest!.gpx_path);
  expect(await readsOfSync()).toBe(1);

  // The outing is deleted together with a longer recording of it from a watch.
  const [duration_s, distance_m] = [latest!.duration_s * 2, latest!.distance_m * 2];
  await markActivitySynced({
    ...latest!,
    id: 'watch',
    beside: 'watch',
    gpx_path: '',
    duration_s,
    distance_m,
    end_ms: null,
  });
  await settleRest();
  const [shown] = await getAllActivities();
  expect(shown!.id).toBe('watch');
  await deleteOuting(shown!);
  expect([await readsOfSync(), (await storedTimes()).length]).toEqual([0, 3]);
});

test('the device’s own file replaces its track that was imported before, and stays deleted once deleted', async () => {
  etrex.unplug();
  other.plugIn();
  const log = newLog('hike', 5, phone.clock.now());
  Object.assign(other.state, { activities: [log], running: [], tracks: [], saved: [] });
  await phone.files.writeText('/Caches/hike.gpx', toPlainGpx(activityOf(log)));
  await importFitFromPath('/Caches/hike.gpx');
  const [track] = await getAllActivities();
  expect(await sync()).toMatchObject({ phase: 'done', newCount: 1 });
  const rows = await getAllActivities();
  expect(rows.map(({ id }) => id)).toEqual([track!.id]);
  expect(await fitPathForGpx(rows[0]!.gpx_path)).not.toBeNull();
  await deleteActivity(track!.id);
  expect(await sync()).toMatchObject({ newCount: 0 });
  expect(await getAllActivities()).toEqual([]);
});

test('the log’s copy of a recorded activity, or of a part of it, isn’t imported as another outing', async () => {
  etrex.unplug();
  other.plugIn();
  const { activities, running } = other.state;
  const log = newLog('hike', 5, phone.clock.now());
  const early = { ...log, startMs: log.startMs - 5 * HOUR_MS };
  activities.splice(0, 2, { ...early, minutes: log.minutes + 330 });
  running.push(early, log);
  expect(await sync()).toMatchObject({ phase: 'done', newCount: 1 });
  expect(await sync()).toMatchObject({ newCount: 0 });
});

test('the outings of two handhelds are all imported, even if one is unplugged in between', async () => {
  other.plugIn();
  const info = await connect();
  etrex.unplug();
  let last: SyncProgress | undefined;
  await syncGarminActivities(info, (progress) => {
    last = progress;
  });
  expect(last).toMatchObject({ phase: 'error', newCount: other.outingCount() });
  etrex.plugIn();
  expect(await sync()).toMatchObject({ phase: 'done', newCount: etrex.outingCount() });
  const ids = (await getAllActivities()).map(({ id }) => id.split('_')[1]);
  expect(ids.filter((model) => model === 'gpsmap66s')).toHaveLength(other.outingCount());
  expect(ids.filter((model) => model === 'etrex32x')).toHaveLength(etrex.outingCount());
});
