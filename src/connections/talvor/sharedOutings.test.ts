import { afterAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { HOUR_MS } from '../../base/calendarDays.ts';
import { addRecording } from '../../library/import/addRecording.ts';
import { deleteActivity } from '../../library/import/deletedActivities.ts';
import { importFitFromPath } from '../../library/import/importActivity.ts';
import { importActivitiesFromIntervals } from '../../library/import/intervalsImport.ts';
import { listSeparately, settleRest, showInList } from '../../library/import/settle.ts';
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

describe('a deletion on one phone', () => {
  const ID = '20240501T073000';
  const ride = { device: '', duration_s: 5400 };
  const deleteOnFirst = async (syncing = [first, second]) => {
    await addWithTrack(first, ID, ride);
    await on(first, async () => deleteOuting((await getAllActivities())[0]!));
    for (const phone of syncing) await sync(phone);
  };
  /** What becomes of a recording from another device. */
  const outcomeOf = (id: string, date: string) =>
    on(second, async () => {
      const gpx = trackOf(recordedRun(id, { date, duration_s: 5300 }));
      return (await addRecording({ id, gpx })).outcome;
    });

  test('keeps other phones from importing the outing from any device', async () => {
    await deleteOnFirst();
    expect(await outcomeOf('near', '2024-05-01T07:31:40.000Z')).toBe('deleted');
    expect(await outcomeOf('later', '2024-05-01T17:30:00.000Z')).toBe('new');
  });

  test('leaves what was recorded in another place, even while its file can’t be read', async () => {
    const own = recordedRun('own', { date: '2024-05-01T07:31:00.000Z', duration_s: 5400 });
    const gpx = trackOf(own).replace(/lat="\d+/g, 'lat="12');
    await on(second, () => addRecording({ id: 'own', gpx }));
    second.files.fail = (operation, path) => operation === 'readText' && path.endsWith('own.gpx');
    await deleteOnFirst();
    expect(await activities(second)).toHaveLength(1);
  });

  test('leaves the outing’s other recording on all phones, even if both began in the same minute', async () => {
    await addWithTrack(first, ID, ride);
    await addWithTrack(first, 'bike', { ...ride, date: '2024-05-01T07:30:20.000Z', duration_s: 5380 });
    await on(first, settleRest);
    for (const phone of [first, second]) await sync(phone);
    await on(first, () => deleteActivity(ID));
    for (const phone of [first, second]) await sync(phone);
    for (const phone of [first, second])
      expect((await on(phone, getAllRecordings)).map(({ duration_s }) => duration_s)).toEqual([5380]);
  });

  test('removes only that recording from all phones, even if they hadn’t agreed on its name yet', async () => {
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

  test('leaves the other recording even on a phone that deleted the same one and then met a new server', async () => {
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

  test('of a recording that the user had separated from an outing leaves the outing on all phones', async () => {
    await addWithTrack(first, ID, ride);
    await addWithTrack(first, 'friend', { ...ride, date: '2024-05-01T07:32:20.000Z', duration_s: 5280 });
    await on(first, settleRest);
    for (const phone of [first, second]) await sync(phone);
    await on(first, () => listSeparately('friend'));
    await on(first, () => deleteActivity('friend'));
    for (const phone of [first, second, first]) await sync(phone);
    for (const phone of [first, second])
      expect((await on(phone, getAllRecordings)).map(({ duration_s }) => duration_s)).toEqual([5400]);
  });

  test('of a partial recording leaves the whole one that another phone has read meanwhile', async () => {
    await addWithTrack(first, ID, { ...ride, duration_s: 1800 });
    await sync(first);
    await on(first, () => deleteActivity(ID));
    await addWithTrack(second, ID, ride);
    for (const phone of [first, second, first]) await sync(phone);
    for (const phone of [first, second])
      expect((await activities(phone)).map(({ duration_s }) => duration_s)).toEqual([5400]);
  });

  test.each([
    ['which another phone has already shared', 1800, {}],
    ['which comes from a version that didn’t note pauses', 1800, { duration_s: 1200, end_ms: 0 }],
    ['even if the part was nearly complete', 5200, {}],
  ])('of a partial recording leaves the whole one on all phones, %s', async (_, duration_s, noted) => {
    await addWithTrack(second, ID, ride);
    await on(second, () => updateImportedActivity(ID, noted));
    await sync(second);
    await addWithTrack(first, ID, { ...ride, duration_s, distance_m: 2 * duration_s - 600 });
    await on(first, () => deleteActivity(ID));
    for (const phone of [first, second, first]) await sync(phone);
    for (const phone of [first, second])
      expect((await activities(phone)).map(({ distance_m }) => distance_m)).toEqual([10_000]);
  });

  test('removes the outing from all phones that have a recording of it', async () => {
    await addWithTrack(first, ID, ride);
    await addWithTrack(second, 'bike', { ...ride, date: '2024-05-01T07:31:20.000Z', duration_s: 5300 });
    for (const phone of [first, second, first]) await sync(phone);
    await on(second, async () => deleteOuting((await getAllActivities())[0]!));
    for (const phone of [second, first, second]) await sync(phone);
    expect([await on(first, getAllRecordings), await on(second, getAllRecordings)]).toEqual([[], []]);
  });

  test.each([
    ['after the other phone heard of it still holds there', () => [first, second], 0],
    ['before any other phone heard of it has no effect there', () => [], 1],
  ])('that the user undoes %s', async (_, syncing, elsewhere) => {
    await deleteOnFirst(syncing());
    await first.files.writeText('/Caches/ride.gpx', trackOf(recordedRun(ID, ride)));
    expect(await on(first, () => importFitFromPath('/Caches/ride.gpx', true))).toMatchObject({
      status: 'imported',
    });
    for (const phone of [second, first, second, first]) await sync(phone);
    expect([(await activities(first)).length, (await activities(second)).length]).toEqual([1, elsewhere]);
  });

  test('that the user has undone stays undone on a phone that was restored from a backup', async () => {
    await deleteOnFirst();
    await first.files.writeText('/Caches/ride.gpx', trackOf(recordedRun(ID, ride)));
    await on(first, () => importFitFromPath('/Caches/ride.gpx', true));
    const next = await sharingPhone(services);
    await restoredFrom(next, await savedAppData(first));
    for (const phone of [next, first, next]) await sync(phone);
    expect([(await activities(first)).length, (await activities(next)).length]).toEqual([1, 1]);
  });

  test('that the user has undone stays undone when the server is set up again', async () => {
    await deleteOnFirst();
    await first.files.writeText('/Caches/ride.gpx', trackOf(recordedRun(ID, ride)));
    await on(first, () => importFitFromPath('/Caches/ride.gpx', true));
    await sync(first);
    services.reset();
    for (const phone of [first, second, first]) await sync(phone);
    expect(await activities(first)).toHaveLength(1);
  });

  test('of a recording that a device cut short leaves the training log’s entry for the whole ride', async () => {
    const start_ms = Date.UTC(2024, 4, 1, 7, 30);
    const times = { date: '2024-05-01T09:30:00', start_ms, end_ms: start_ms + 7_200_000 };
    const whole = { ...times, duration_s: 7200, distance_m: 40_000, device: 'Log' };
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

  test('of a false start leaves the ride that began in the same minute', async () => {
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

  test('of a part on a new phone leaves the whole one that only the server has', async () => {
    await addWithTrack(first, 'bike', { ...ride, date: '2024-05-01T07:30:20.000Z' });
    await sync(first);
    await addWithTrack(second, ID, { ...ride, duration_s: 1800 });
    await on(second, () => deleteActivity(ID));
    second.http.fail = (_, url) => /blob=.*2024/.test(url);
    await sync(second);
    second.http.fail = false;
    const third = await sharingPhone(services);
    for (const phone of [second, third]) await sync(phone);
    for (const phone of [second, third])
      expect(await activities(phone)).toMatchObject([{ gpx_path: expect.stringMatching(/gpx$/) }]);
  });

  test('of a whole recording whose track hadn’t arrived leaves its part on all phones', async () => {
    const whole = trackOf(recordedRun(ID, ride));
    const part = whole.replace(/<trkpt [^/]*<.time><.trkpt>(?=<.trkseg>)/, '');
    await on(first, () => addRecording({ id: ID, gpx: part }));
    for (const phone of [first, second]) await sync(phone);
    await on(first, () => addRecording({ id: ID, gpx: whole }));
    await sync(first);
    second.http.fail = (_, url) => /blob=.*2024/.test(url);
    await sync(second);
    second.http.fail = false;
    const awaited = (await on(second, getAllRecordings)).find(({ gpx_path }) => !gpx_path);
    await on(second, () => deleteActivity(awaited!.id));
    for (const phone of [second, first]) await sync(phone);
    for (const phone of [first, second]) expect(await activities(phone)).toHaveLength(1);
  });

  test('of a false start doesn’t keep any phone from getting another phone’s ride of that minute', async () => {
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

  test('from an older version of the app covers whatever began in that minute', async () => {
    await on(second, () => markActivitySynced(recordedRun(ID)));
    const deleted = ['Ambit3 Peak|2024-05-01T07:30', '|2024-05-02T07:30'];
    second.http.answer(/^GET .*c=activities/, { json: { records: [], deleted, now: 1 } });
    await sync(second);
    expect(await activities(second)).toEqual([]);
    expect(await outcomeOf('same minute', '2024-05-02T07:30:40.000Z')).toBe('deleted');
    expect(await outcomeOf('later', '2024-05-02T07:33:00.000Z')).toBe('new');
  });
});

describe('an activity that a training log knows by its local time', () => {
  beforeEach(() => {
    vi.stubEnv('TZ', 'Europe/Paris');
  });
  const logged = () =>
    markActivitySynced(recordedRun('icu:i5', { date: '2024-05-01T09:30:00', updated_at: 5000 }));
  const count = async (phone: TestPhone) => (await activities(phone)).length;

  test('is recognised as the watch’s activity on every phone and in every time zone', async () => {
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
  ])('disappears from all phones when it is deleted on the one that got it from %s', async (_, deleting) => {
    await addWithTrack(first, '20240501T073000', { device: '' });
    await on(second, logged);
    for (const phone of [first, second, first]) await sync(phone);
    await on(deleting(), async () => deleteOuting((await getAllActivities())[0]!));
    for (const phone of [first, second, first, second]) await sync(phone);
    expect([await count(first), await count(second)]).toEqual([0, 0]);
  });

  test('is listed once when the watch delivers it later', async () => {
    await on(second, logged);
    for (const phone of [second, first]) await sync(phone);
    await addWithTrack(first, '20240501T073000', { device: '' });
    for (const phone of [first, second, first]) await sync(phone);
    expect([await count(first), await count(second)]).toEqual([1, 1]);
  });

  test('is listed once after the phone returns to the time zone of the recording', async () => {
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
    const ride = { id: 'i5', start_date_local: '2024-05-01T09:30:00', moving_time: 3600, distance: 10_000 };
    for (const type of ['Run', 'Hike']) {
      second.http.answer(/\/activities\?/, { json: [{ ...ride, type }] });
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

test('one phone’s choice between an outing’s recordings and another phone’s edit of one are both kept', async () => {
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

test('two recordings that a device began in the same minute reach the other phone, each with its own track', async () => {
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

test('two recordings that two devices began in the same minute reach both phones', async () => {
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

test('two recordings of one minute are both kept if the first phone didn’t learn that its track had arrived', async () => {
  const started = (second: number) => ({ device: '', date: `2024-05-01T07:30:${second}.000Z` });
  await addWithTrack(first, 'bike', started(25));
  first.http.answer(/^GET .*blob=.*2024/, { status: 404 });
  await sync(first);
  await addWithTrack(second, 'watch', started(10));
  await sync(second);
  const third = await sharingPhone(services);
  await sync(third);
  for (const phone of [second, third]) {
    const rows = await on(phone, getAllRecordings);
    expect(rows.map(({ date, gpx_path }) => [date.slice(17, 19), gpx_path !== '']).sort()).toEqual([
      ['10', true],
      ['25', true],
    ]);
  }
});

test('a recording that two phones read off one device stays one, even if they named it differently', async () => {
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

test('activities without a full start minute aren’t exchanged', async () => {
  await on(first, () => markActivitySynced(recordedRun('log_1', { date: '', device: '' })));
  await on(second, () => markActivitySynced(recordedRun('log_2', { date: '', device: '' })));
  await on(first, () => deleteActivity('log_1'));
  await sync(first);
  await sync(second);
  expect(await activities(second)).toHaveLength(1);
});

test('records without a full start minute, from an older version of the app, are ignored', async () => {
  await on(second, () => markActivitySynced(recordedRun('log_2', { date: '', device: '' })));
  const record = { uid: '|2024-05-01', start_time: '2024-05-01', duration_s: 3600, updated_at: 9000 };
  second.http.answer(/^GET .*c=activities/, { json: { records: [record], deleted: ['|'], now: 1 } });
  await sync(second);
  expect((await activities(second)).map(({ id }) => id)).toEqual(['log_2']);
});
