import { afterAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { HOUR_MS } from '../../base/calendarDays.ts';
import { deleteActivity } from '../../library/import/deletedActivities.ts';
import { importFitFromPath } from '../../library/import/importActivity.ts';
import { importActivitiesFromIntervals } from '../../library/import/intervalsImport.ts';
import { settleRest, showInList, standAlone } from '../../library/import/settle.ts';
import { takeRecording } from '../../library/import/takeRecording.ts';
import { deleteOuting } from '../../library/list/deleteListed.ts';
import {
  getAllActivities,
  getAllRecordings,
  markActivitySynced,
  updateImportedActivity,
} from '../../library/store/activityStore.ts';
import type { TestPhone } from '../../phone/test/testPhone.ts';
import { saveIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import { restoredFrom, savedAppData } from '../test/movedAppData.ts';
import {
  addWithTrack,
  on,
  recordedRun,
  sharingPhone,
  trackOf,
  twoSharingPhones,
} from '../test/sharingPhones.ts';
import { startServices } from '../test/standInServices.ts';
import { runTalvorSync } from './talvorSync.ts';

const services = await startServices();
afterAll(services.close);

let first: TestPhone;
let second: TestPhone;

const sync = (phone: TestPhone) => on(phone, runTalvorSync);
const activities = (phone: TestPhone) => on(phone, getAllActivities);

beforeEach(async () => {
  [first, second] = await twoSharingPhones(services);
});

describe('what one phone has deleted', () => {
  const ID = '20240501T073000';
  const ride = { device: '', duration_s: 5400 };
  const deleteOnFirst = async (syncing = [first, second]) => {
    await addWithTrack(first, ID, ride);
    await on(first, async () => deleteOuting((await getAllActivities())[0]!));
    for (const phone of syncing) await sync(phone);
  };
  /** What becomes of what another device tells. */
  const taken = (id: string, date: string) =>
    on(second, async () => {
      const gpx = trackOf(recordedRun(id, { date, duration_s: 5300 }));
      return (await takeRecording({ id, gpx })).taken;
    });

  test('another phone takes from no device', async () => {
    await deleteOnFirst();
    expect(await taken('near', '2024-05-01T07:31:40.000Z')).toBe('deleted');
    expect(await taken('later', '2024-05-01T17:30:00.000Z')).toBe('new');
  });

  test('leaves what was recorded elsewhere, also while that can’t be read', async () => {
    const own = recordedRun('own', { date: '2024-05-01T07:31:00.000Z', duration_s: 5400 });
    const gpx = trackOf(own).replace(/lat="\d+/g, 'lat="12');
    await on(second, () => takeRecording({ id: 'own', gpx }));
    second.files.fail = (operation, path) => operation === 'readText' && path.endsWith('own.gpx');
    await deleteOnFirst();
    expect(await activities(second)).toHaveLength(1);
  });

  test('leaves the other recording of its outing on all phones, though both began in one minute', async () => {
    await addWithTrack(first, ID, ride);
    await addWithTrack(first, 'bike', { ...ride, date: '2024-05-01T07:30:20.000Z', duration_s: 5380 });
    await on(first, settleRest);
    for (const phone of [first, second]) await sync(phone);
    await on(first, () => deleteActivity(ID));
    for (const phone of [first, second]) await sync(phone);
    for (const phone of [first, second])
      expect((await on(phone, getAllRecordings)).map(({ duration_s }) => duration_s)).toEqual([5380]);
  });

  test('goes alone from all phones, though its name there was not known yet', async () => {
    for (const phone of [second, first]) {
      await addWithTrack(phone, ID, ride);
      await addWithTrack(phone, 'bike', { ...ride, date: '2024-05-01T07:30:05.000Z', distance_m: 9900 });
      await on(phone, settleRest);
    }
    await sync(second);
    await on(first, () => deleteActivity(ID));
    for (const phone of [first, second, first]) await sync(phone);
    for (const phone of [first, second])
      expect((await on(phone, getAllRecordings)).map(({ distance_m }) => distance_m)).toEqual([9900]);
  });

  test('leaves the other recording also on a phone that has deleted the same and then met a new server', async () => {
    await addWithTrack(first, ID, ride);
    await addWithTrack(first, 'bike', { ...ride, date: '2024-05-01T07:30:20.000Z', duration_s: 5380 });
    await on(first, settleRest);
    for (const phone of [first, second]) await sync(phone);
    services.reset();
    await sync(second);
    for (const phone of [first, second]) await on(phone, () => deleteActivity(ID));
    for (const phone of [first, second, first]) await sync(phone);
    for (const phone of [first, second])
      expect((await on(phone, getAllRecordings)).map(({ duration_s }) => duration_s)).toEqual([5380]);
  });

  test('leaves on all phones what a person took for another outing of that time', async () => {
    await addWithTrack(first, ID, ride);
    await addWithTrack(first, 'friend', { ...ride, date: '2024-05-01T07:32:20.000Z', duration_s: 5280 });
    await on(first, settleRest);
    for (const phone of [first, second]) await sync(phone);
    await on(first, () => standAlone('friend'));
    await on(first, () => deleteActivity('friend'));
    for (const phone of [first, second, first]) await sync(phone);
    for (const phone of [first, second])
      expect((await on(phone, getAllRecordings)).map(({ duration_s }) => duration_s)).toEqual([5400]);
  });

  test('was a part: the whole that another phone has read meanwhile stays there', async () => {
    await addWithTrack(first, ID, { ...ride, duration_s: 1800 });
    await sync(first);
    await on(first, () => deleteActivity(ID));
    await addWithTrack(second, ID, ride);
    for (const phone of [first, second, first]) await sync(phone);
    for (const phone of [first, second])
      expect((await activities(phone)).map(({ duration_s }) => duration_s)).toEqual([5400]);
  });

  test.each([
    ['a part: the whole that another phone has shared already', 1800, {}],
    ['a part: the whole from a version that noted no pauses', 1800, { duration_s: 1200, end_ms: 0 }],
    ['nearly all of it: the whole', 5200, {}],
  ])('was %s stays, and comes back', async (_, duration_s, noted) => {
    await addWithTrack(second, ID, ride);
    await on(second, () => updateImportedActivity(ID, noted));
    await sync(second);
    await addWithTrack(first, ID, { ...ride, duration_s, distance_m: 2 * duration_s - 600 });
    await on(first, () => deleteActivity(ID));
    for (const phone of [first, second, first]) await sync(phone);
    for (const phone of [first, second])
      expect((await activities(phone)).map(({ distance_m }) => distance_m)).toEqual([10_000]);
  });

  test('goes from all phones that have a recording of it', async () => {
    await addWithTrack(first, ID, ride);
    await addWithTrack(second, 'bike', { ...ride, date: '2024-05-01T07:31:20.000Z', duration_s: 5300 });
    for (const phone of [first, second, first]) await sync(phone);
    await on(second, async () => deleteOuting((await getAllActivities())[0]!));
    for (const phone of [second, first, second]) await sync(phone);
    expect([await on(first, getAllRecordings), await on(second, getAllRecordings)]).toEqual([[], []]);
  });

  test.each([
    ['after the others heard of it: there it stays deleted', () => [first, second], 0],
    ['before anybody heard of it: it is shared again', () => [], 1],
  ])('the user takes back here %s', async (_, syncing, elsewhere) => {
    await deleteOnFirst(syncing());
    await first.files.writeText('/Caches/ride.gpx', trackOf(recordedRun(ID, ride)));
    expect(await on(first, () => importFitFromPath('/Caches/ride.gpx', true))).toMatchObject({
      status: 'imported',
    });
    for (const phone of [second, first, second, first]) await sync(phone);
    expect([(await activities(first)).length, (await activities(second)).length]).toEqual([1, elsewhere]);
  });

  test('and the user has taken back stays on the phone that takes over from a backup', async () => {
    await deleteOnFirst();
    await first.files.writeText('/Caches/ride.gpx', trackOf(recordedRun(ID, ride)));
    await on(first, () => importFitFromPath('/Caches/ride.gpx', true));
    const next = await sharingPhone(services);
    await restoredFrom(next, await savedAppData(first));
    for (const phone of [next, first, next]) await sync(phone);
    expect([(await activities(first)).length, (await activities(next)).length]).toEqual([1, 1]);
  });

  test('and the user has taken back stays, also once the server is set up anew', async () => {
    await deleteOnFirst();
    await first.files.writeText('/Caches/ride.gpx', trackOf(recordedRun(ID, ride)));
    await on(first, () => importFitFromPath('/Caches/ride.gpx', true));
    await sync(first);
    services.reset();
    for (const phone of [first, second, first]) await sync(phone);
    expect(await activities(first)).toHaveLength(1);
  });

  test('leaves what the training log knows of the whole ride, where a device gave up', async () => {
    const start_ms = Date.UTC(2024, 4, 1, 7, 30);
    const told = { date: '2024-05-01T09:30:00', start_ms, end_ms: start_ms + 7_200_000 };
    const whole = { ...told, duration_s: 7200, distance_m: 40_000, device: 'Log' };
    for (const phone of [first, second])
      await on(phone, () => markActivitySynced(recordedRun('icu:i1', whole)));
    const part = { duration_s: 4300, distance_m: 24_000, device: '' };
    await on(first, () => markActivitySynced(recordedRun(ID, part)));
    await sync(first);
    await on(first, () => deleteActivity(ID));
    for (const phone of [first, second, first]) await sync(phone);
    for (const phone of [first, second]) {
      expect((await activities(phone)).map(({ id }) => id)).toEqual(['icu:i1']);
    }
  });

  test('goes from there, but not the ride that began in the same minute', async () => {
    const [falseStart, ride] = ['20240501T073010', '20240501T073140'];
    for (const phone of [first, second]) {
      await on(phone, () =>
        markActivitySynced(recordedRun(falseStart, { duration_s: 40, date: '2024-05-01T07:30:10Z' })),
      );
    }
    await on(second, () => markActivitySynced(recordedRun(ride, { date: '2024-05-01T07:30:55Z' })));
    await on(first, () => deleteActivity(falseStart));
    for (const phone of [first, second]) await sync(phone);
    expect((await activities(second)).map(({ id }) => id)).toEqual([ride]);
  });

  test('keeps the ride that another phone has of that minute from nobody', async () => {
    const third = await sharingPhone(services);
    await addWithTrack(second, 'ride', { ...ride, date: '2024-05-01T07:30:40.000Z' });
    await sync(second);
    await addWithTrack(first, 'false start', {
      device: '',
      duration_s: 30,
      date: '2024-05-01T07:30:05.000Z',
    });
    await on(first, () => deleteActivity('false start'));
    for (const phone of [first, second, first, third]) await sync(phone);
    for (const phone of [first, third]) expect(await activities(phone)).toMatchObject([{ duration_s: 5400 }]);
  });

  test('an older version of the app tells by the minute', async () => {
    await on(second, () => markActivitySynced(recordedRun(ID)));
    const deleted = ['Ambit3 Peak|2024-05-01T07:30', '|2024-05-02T07:30'];
    second.http.answer(/^GET .*c=activities/, { json: { records: [], deleted, now: 1 } });
    await sync(second);
    expect(await activities(second)).toEqual([]);
    expect(await taken('same minute', '2024-05-02T07:30:40.000Z')).toBe('deleted');
    expect(await taken('later', '2024-05-02T07:33:00.000Z')).toBe('new');
  });
});

describe('what a training log knows by its local time', () => {
  beforeEach(() => {
    vi.stubEnv('TZ', 'Europe/Paris');
  });
  const logged = () =>
    markActivitySynced(recordedRun('icu:i5', { date: '2024-05-01T09:30:00', updated_at: 5000 }));
  const count = async (phone: TestPhone) => (await activities(phone)).length;

  test('is the same activity as the watch tells of, on every phone and wherever it travels', async () => {
    const third = await sharingPhone(services);
    await addWithTrack(first, '20240501T073000', { device: '' });
    await on(second, logged);
    for (const phone of [first, second, first, third, second, first]) await sync(phone);
    expect([await count(first), await count(second), await count(third)]).toEqual([1, 1, 1]);
    vi.stubEnv('TZ', 'Asia/Tokyo');
    for (const phone of [first, second, first]) await sync(phone);
    expect([await count(first), await count(second)]).toEqual([1, 1]);
  });

  test.each([
    ['the watch', () => first],
    ['the training log', () => second],
  ])('goes from all phones when it is deleted where it came from %s', async (_, deleting) => {
    await addWithTrack(first, '20240501T073000', { device: '' });
    await on(second, logged);
    for (const phone of [first, second, first]) await sync(phone);
    await on(deleting(), async () => deleteOuting((await getAllActivities())[0]!));
    for (const phone of [first, second, first, second]) await sync(phone);
    expect([await count(first), await count(second)]).toEqual([0, 0]);
  });

  test('stands there once when the watch tells of it later', async () => {
    await on(second, logged);
    for (const phone of [second, first]) await sync(phone);
    await addWithTrack(first, '20240501T073000', { device: '' });
    for (const phone of [first, second, first]) await sync(phone);
    expect([await count(first), await count(second)]).toEqual([1, 1]);
  });

  test('stands there once again when the phone is back in the zone where it was recorded', async () => {
    await on(second, logged);
    await sync(second);
    vi.stubEnv('TZ', 'Asia/Tokyo');
    await addWithTrack(first, '20240501T073000', { device: '' });
    await sync(first);
    vi.stubEnv('TZ', 'Europe/Paris');
    for (const phone of [second, first]) await sync(phone);
    expect(await count(first)).toBe(1);
  });

  test('is shown under a corrected sport on the other phones too', async () => {
    await on(second, () => saveIntervalsIcuCredentials('i1', 'key'));
    const told = { id: 'i5', start_date_local: '2024-05-01T09:30:00', moving_time: 3600, distance: 10_000 };
    for (const type of ['Run', 'Hike']) {
      second.http.answer(/\/activities\?/, { json: [{ ...told, type }] });
      await on(second, importActivitiesFromIntervals);
      for (const phone of [second, first]) await sync(phone);
    }
    expect((await activities(first)).map((one) => one.activity_type)).toEqual(['Hiking']);
  });

  test('stays away where the user has deleted it', async () => {
    await addWithTrack(first, '20240501T073000', { device: '' });
    await on(first, () => deleteActivity('20240501T073000'));
    await on(second, logged);
    for (const phone of [second, first]) await sync(phone);
    expect(await count(first)).toBe(0);
  });
});

test('which recording of an outing one phone picks, and what another one changes of them, both hold', async () => {
  const ride = { device: '', duration_s: 5400 };
  await addWithTrack(first, '20240501T073000', ride);
  await addWithTrack(first, 'bike', { ...ride, date: '2024-05-01T07:30:20.000Z', distance_m: 9900 });
  await on(first, settleRest);
  await on(first, () => showInList('bike'));
  for (const phone of [first, second]) await sync(phone);
  const [shown] = await activities(second);
  await on(first, () => showInList('20240501T073000'));
  const updated_at = second.clock.now() + HOUR_MS;
  await on(second, () => updateImportedActivity(shown!.id, { activity_type: 'Trail running', updated_at }));
  for (const phone of [first, second, first]) await sync(phone);
  for (const phone of [first, second]) {
    expect(await activities(phone)).toMatchObject([{ distance_m: 10_000 }]);
    const sports = (await on(phone, getAllRecordings)).map(({ activity_type }) => activity_type);
    expect(sports.sort()).toEqual(['Running', 'Trail running']);
  }
});

test('a backup of a phone that still waits for a track adds nothing to the phone that has it', async () => {
  await addWithTrack(first, 'ride', { device: '', date: '2024-05-01T07:30:10.000Z' });
  await sync(first);
  second.http.fail = (_, url) => /blob=.*2024/.test(url);
  await sync(second);
  await restoredFrom(first, await savedAppData(second));
  expect(await on(first, getAllRecordings)).toMatchObject([{ id: 'ride' }]);
});

test('two that one device began in the same minute come to the other phone, each with its own track', async () => {
  const started = (second: number, duration_s: number) => ({
    date: `2024-05-01T07:30:${second}.000Z`,
    duration_s,
  });
  await addWithTrack(first, '20240501T073010', started(10, 30));
  await addWithTrack(first, '20240501T073050', started(50, 3600));
  for (const phone of [first, second, first]) await sync(phone);
  for (const phone of [first, second]) {
    const rows = await activities(phone);
    const tracks = await Promise.all(rows.map(({ gpx_path }) => phone.files.readText(gpx_path)));
    expect(tracks).toEqual(rows.map(trackOf));
  }
});

test('two phones that each read a device of their own in the same minute both have both', async () => {
  const started = (second: number, distance_m: number) => ({
    date: `2024-05-01T07:30:${second}.000Z`,
    distance_m,
    device: '',
  });
  await addWithTrack(first, '20240501T073010', started(10, 10_000));
  await addWithTrack(second, '20240501T073025', started(25, 9800));
  for (const phone of [first, second, first, second]) await sync(phone);
  for (const phone of [first, second]) {
    const metres = (await on(phone, getAllRecordings)).map(({ distance_m }) => distance_m);
    expect(metres).toEqual([9800, 10_000]);
    expect(await activities(phone)).toHaveLength(1);
  }
});

test('what two phones read off one device is one recording, though one of them has named it otherwise', async () => {
  const run = { date: '2024-05-01T07:30:10.000Z', device: '' };
  await addWithTrack(first, 'run', run);
  await addWithTrack(second, 'run', run);
  await addWithTrack(second, 'ride', { ...run, date: '2024-05-01T07:30:40.000Z', duration_s: 7200 });
  for (const phone of [second, first, second]) await sync(phone);
  await on(first, () => updateImportedActivity('run', { activity_type: 'Hiking', updated_at: 2000 }));
  for (const phone of [first, second]) await sync(phone);
  const rows = await on(second, getAllRecordings);
  expect(rows.map((row) => row.activity_type)).toEqual(['Running', 'Hiking']);
});

test('activities without a full start minute stay out of the exchange', async () => {
  await on(first, () => markActivitySynced(recordedRun('log_1', { date: '', device: '' })));
  await on(second, () => markActivitySynced(recordedRun('log_2', { date: '', device: '' })));
  await on(first, () => deleteActivity('log_1'));
  await sync(first);
  await sync(second);
  expect(await activities(second)).toHaveLength(1);
});

test('what an older version of the app told of such activities is left aside', async () => {
  await on(second, () => markActivitySynced(recordedRun('log_2', { date: '', device: '' })));
  const record = { uid: '|2024-05-01', start_time: '2024-05-01', duration_s: 3600, updated_at: 9000 };
  second.http.answer(/^GET .*c=activities/, { json: { records: [record], deleted: ['|'], now: 1 } });
  await sync(second);
  expect((await activities(second)).map(({ id }) => id)).toEqual(['log_2']);
});
