/*
 * Imports activities from the training log against scripted HTTP answers and checks what the
 * library lists afterwards. The import stores figures first, under ids that begin with "icu:";
 * tracks follow in a separate backfill, which asks for the streams of activities without a track.
 * Each test gets a new phone with credentials, a fixed clock and an empty list as the answer to
 * every GET, which the test then overrides for the addresses it needs. The cases turn mostly on
 * time: the log gives a local start without a zone, and only sometimes the instant as well.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { saveIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import { writeGpxFile } from '../files/activityFiles.ts';
import { getGearLedger, recordActivityGear } from '../gear/activityGear.ts';
import { adoptOrphanGpx } from '../list/adoptOrphanGpx.ts';
import { recordingOf } from '../outings/recording.ts';
import { deleteOwnFiles } from '../outings/unusedFiles.ts';
import {
  type ActivityRow,
  getAllActivities,
  getAllRecordings,
  getRecordingsBeside,
  markActivitySynced,
} from '../store/activityStore.ts';
import { run } from '../store/libraryDatabase.ts';
import { deleteActivity, rejectDuplicateImport } from './deletedActivities.ts';
import { importActivitiesFromIntervals, runIntervalsAutoSync } from './intervalsImport.ts';
import { settle } from './settle.ts';
import { backfillIntervalsTracks } from './trackBackfill.ts';

const HOUR = 3_600_000;
let phone: TestPhone;
beforeEach(async () => {
  // Noon of 15 June in the zone of the machine that runs the tests; the expected `newest` and
  // `oldest` days below depend on it.
  phone = installTestPhone({ now: new Date(2024, 5, 15, 12).getTime() });
  await saveIntervalsIcuCredentials('i7', 'key');
  phone.http.answer(/^GET/, { json: [] });
});

/** The local time that the service gives for an instant on this phone. */
const wallClock = (date: Date): string =>
  new Date(date.getTime() - date.getTimezoneOffset() * 60_000).toISOString().slice(0, 19);

/**
 * Half past midnight local time, so that east of UTC the UTC date is still the day before. A
 * comparison by UTC day would miss the match there.
 */
const START = new Date(2024, 4, 1, 0, 30);
/**
 * Seconds from START as a UTC time; negative values lie before it.
 */
const at = (seconds: number) => new Date(START.getTime() + seconds * 1000).toISOString();

/**
 * An activity as the service lists it. There is no `start_date` unless a case adds one, so by
 * default only the local time is known.
 */
const remote = (id: string, more: Record<string, unknown> = {}) => ({
  id,
  start_date_local: wallClock(START),
  moving_time: 3600,
  distance: 10_000,
  type: 'Run',
  device_name: 'Watch',
  calories: 500,
  ...more,
});

/**
 * The same outing as a device would have recorded it: 100 seconds longer, 50 metres further and
 * under another sport name, so equality of the figures can't be what matches them. The id stays
 * the same even where a case changes the date.
 */
const local = (more: Partial<ActivityRow> = {}): ActivityRow => ({
  id: '20240501T003000',
  synced_at: 1,
  gpx_path: '',
  date: START.toISOString(),
  duration_s: 3700,
  distance_m: 10_050,
  d_plus: 0,
  activity_type: 'Trail running',
  device: '',
  updated_at: 1,
  energy_kcal: 0,
  ...more,
});

/**
 * Covers the list only, not the streams. A later call takes the place of the earlier answer.
 */
const serve = (activities: unknown) => phone.http.answer(/\/activities\?/, { json: activities });
const ids = async () => (await getAllActivities()).map(({ id }) => id).sort();

test('a second import adds nothing twice, and fills in missing calories', async () => {
  serve([
    remote('i1', { calories: null }),
    remote('i2', { start_date_local: '2024-05-02T10:00:00', type: 'Ride' }),
  ]);
  expect(await importActivitiesFromIntervals()).toEqual({ imported: 2, skipped: 0 });
  serve([remote('i1'), remote('i2', { start_date_local: '2024-05-02T10:00:00', type: 'Ride' })]);
  // Both count as skipped although i1 gets its 500 kcal now: filling in a figure is no import.
  expect(await importActivitiesFromIntervals()).toEqual({ imported: 0, skipped: 2 });
  const rows = await getAllActivities();
  expect(rows.map(({ id, energy_kcal }) => [id, energy_kcal])).toEqual([
    ['icu:i2', 500],
    ['icu:i1', 500],
  ]);
});

test('activities that reached the service through Strava are counted separately, and replace nothing', async () => {
  serve([remote('i1')]);
  await importActivitiesFromIntervals();
  // Such an entry has neither distance nor duration. Taken at its word, it would wipe the 10,000
  // metres of the stored i1.
  const stub = (id: string) => ({ id, start_date_local: '2024-05-02T10:00:00', source: 'STRAVA', _note: '' });
  serve([stub('i1'), stub('i2')]);
  // The withheld ones are among the skipped, not in addition to them.
  expect(await importActivitiesFromIntervals()).toEqual({ imported: 0, skipped: 2, withheld: 2 });
  expect(await getAllActivities()).toMatchObject([{ id: 'icu:i1', distance_m: 10_000 }]);
});

test('an activity that has grown in the log is updated, with its track', async () => {
  // All points lie at one place, since only their number tells the old track from the new. `data`
  // holds the latitudes, `data2` the longitudes.
  const track = (points: number) => ({
    json: [{ type: 'latlng', data: Array(points).fill(45), data2: Array(points).fill(3) }],
  });
  const bringAll = async () => {
    await importActivitiesFromIntervals();
    await backfillIntervalsTracks();
  };
  const points = async () => {
    const [row] = await getAllActivities();
    // Splitting gives one piece more than there are points.
    return (await phone.files.readText(row!.gpx_path)).split('<trkpt').length - 1;
  };
  serve([remote('i1', { moving_time: 1800, distance: 5000 })]);
  phone.http.answer(/streams/, track(3));
  await bringAll();
  await recordActivityGear('icu:i1', 'bike', 5000, 1800);
  serve([remote('i1')]);
  // The figures grow while the track can't be fetched. The path must be emptied then: the old
  // three points don't fit the new distance, and without a path the next backfill asks again.
  phone.http.answer(/streams/, { status: 503 });
  await bringAll();
  expect(await getAllActivities()).toMatchObject([{ duration_s: 3600, distance_m: 10_000, gpx_path: '' }]);
  phone.http.answer(/streams/, track(6));
  await bringAll();
  // The gear entry of 5000 metres has grown to 10,000; a second entry beside it would count the
  // first half twice.
  expect([await points(), await getGearLedger()]).toMatchObject([6, [{ distanceM: 10_000, timeS: 3600 }]]);
});

test('an early run in the east is imported at once, though UTC hasn’t reached its day', async () => {
  vi.stubEnv('TZ', 'Asia/Tokyo');
  // 23:00 UTC on the 15th is 08:00 on the 16th in Tokyo, so the last day asked for has to be the
  // local one.
  phone.clock.set(Date.UTC(2024, 5, 15, 23));
  await importActivitiesFromIntervals();
  expect(phone.http.requests[0]?.url).toContain('newest=2024-06-16');
  vi.unstubAllEnvs();
});

describe('what the library already has is not imported again', () => {
  const FIVE_HOURS_LATER = at(5 * 3600);
  // Each row gives the stored activity, what the log tells otherwise, and whether both are one
  // outing. At -1815 seconds the stored one starts at 23:59:45 the day before and runs 5000
  // seconds, to 01:23:05, so it overlaps most of the log's hour from 00:30. In the last two rows
  // `start_date` decides over the wall clock: the same instant matches under another local time,
  // and the same local time nine hours later doesn't.
  test.each([
    ['the same start shortly after midnight, under another sport name', local(), {}, true],
    ['the same start, without long pauses', local(), { moving_time: 1800 }, true],
    [
      'the same distance again on that day',
      local({ activity_type: 'Running', date: FIVE_HOURS_LATER }),
      {},
      false,
    ],
    ['a start some seconds before midnight', local({ date: at(-1815), duration_s: 5000 }), {}, true],
    [
      'the same instant in the local time of another country',
      local(),
      { start_date: START.toISOString(), start_date_local: '2024-05-01T14:30:00' },
      true,
    ],
    [
      'the same time on the clocks of two countries',
      local(),
      { start_date: new Date(START.getTime() + 9 * HOUR).toISOString() },
      false,
    ],
  ])('%s', async (_, own, more, isSame) => {
    await markActivitySynced(own);
    serve([remote('i1', more)]);
    expect((await importActivitiesFromIntervals()).imported).toBe(isSame ? 0 : 1);
  });

  test('nor is what another phone has shared of it, whatever the time zone of this one', async () => {
    const localStart = wallClock(START);
    // The two instants are nine hours apart, so a comparison by instant fails here. What agrees is
    // the device name and the local start.
    const sharedStart = START.getTime() - 9 * HOUR;
    await markActivitySynced(local({ date: localStart, device: 'Watch', start_ms: sharedStart }));
    serve([remote('i1', { start_date: START.toISOString() })]);
    expect((await importActivitiesFromIntervals()).imported).toBe(0);
  });

  test('nor is an outing whose recording from the watch was deleted', async () => {
    await markActivitySynced(local());
    // The deleted row has another id than the log's copy, so the deletion must be recognised by
    // the outing.
    await deleteActivity(local().id);
    serve([remote('i1')]);
    expect((await importActivitiesFromIntervals()).imported).toBe(0);
  });

  test('but what an earlier version took for a duplicate is, unlike what the user deleted', async () => {
    const deleted = { start_date_local: '2024-05-03T10:00:00' };
    serve([remote('i1'), remote('i2', deleted)]);
    await importActivitiesFromIntervals();
    // Both disappear from the list, but for different reasons: i2 by the user's wish, which lasts,
    // and i1 as a duplicate, which the next import may judge anew.
    await deleteActivity('icu:i2');
    await rejectDuplicateImport('icu:i1');
    serve([remote('i1'), remote('i2', deleted)]);
    await importActivitiesFromIntervals();
    expect(await ids()).toEqual(['icu:i1']);
  });

  test('but a second training session on the same day is', async () => {
    const training = { type: 'WeightTraining', distance: 0 };
    await markActivitySynced(local({ activity_type: 'Weight training', distance_m: 0 }));
    // Ten hours after the first session. Both distances are zero, and equal zeros are no sign of
    // the same outing.
    serve([remote('i2', { ...training, start_date_local: wallClock(new Date(at(36_000))) })]);
    expect((await importActivitiesFromIntervals()).imported).toBe(1);
  });

  test('two copies in the log are listed once, and replaced by a device’s recording', async () => {
    const later = wallClock(new Date(START.getTime() + 60_000));
    // The two start one minute apart. Only one is listed and counted as imported, but both are
    // kept as recordings.
    serve([remote('i10', { start_date_local: later }), remote('i9')]);
    expect(await importActivitiesFromIntervals()).toEqual({ imported: 1, skipped: 1 });
    expect(await getAllRecordings()).toHaveLength(2);
    // The device's row isn't stored beforehand: settling stores it, lists it, and puts both copies
    // of the log beside it.
    await settle(recordingOf(local()), { rows: [local()] });
    expect(await ids()).toEqual(['20240501T003000']);
    expect(await getRecordingsBeside(local().id)).toHaveLength(2);
  });
});

test('activities gone from the service are deleted here with their tracks, unless the answer is suspiciously short', async () => {
  const all = [1, 2, 3, 4].map((day) => remote(`i${day}`, { start_date_local: `2024-05-0${day}T10:00:00` }));
  serve(all);
  await importActivitiesFromIntervals();
  const path = (await writeGpxFile('icu:i4', '<gpx/>'))!;
  const fourth = (await getAllActivities()).find(({ id }) => id === 'icu:i4')!;
  // The row has to name the file, or the deletion at the end would have no track to remove.
  await markActivitySynced({ ...fourth, gpx_path: path });
  // One of four: so many missing looks like a faulty answer, and nothing is deleted.
  serve(all.slice(0, 1));
  await importActivitiesFromIntervals();
  expect(await ids()).toHaveLength(4);
  serve(all.slice(0, 3));
  // Three of four is believable, but an import that begins at a given day deletes nothing. The
  // next one, without a start day, removes i4 and its file.
  await importActivitiesFromIntervals('2024-05-01');
  expect(await ids()).toHaveLength(4);
  await importActivitiesFromIntervals();
  expect(await ids()).toEqual(['icu:i1', 'icu:i2', 'icu:i3']);
  expect(await phone.files.exists(path)).toBe(false);
});

test('another account’s activities don’t affect those of the first one', async () => {
  serve([remote('i1'), remote('i2', { start_date_local: '2024-05-02T10:00:00' })]);
  await importActivitiesFromIntervals();
  await saveIntervalsIcuCredentials('i8', 'key');
  // The second account first has i3 and i4, then only i4. Its own i3 goes, while i1 and i2 stay
  // although neither answer names them. Inside the loop `ids` is the list of the answer, not the
  // helper used below.
  for (const ids of [['i3', 'i4'], ['i4']]) {
    serve(ids.map((id, at) => remote(id, { start_date_local: `2024-06-0${at + 1}T10:00:00` })));
    await importActivitiesFromIntervals();
  }
  expect(await ids()).toEqual(['icu:i1', 'icu:i2', 'icu:i4']);
});

test('the background import waits between runs, and imports everything once a day', async () => {
  // Keeps only the query of each list request, so a run that was put off leaves no entry.
  const asked = () => phone.http.requests.flatMap(({ url }) => /activities\?(.*)/.exec(url)?.[1] ?? []);
  expect(await runIntervalsAutoSync()).toBe(true);
  expect(await runIntervalsAutoSync()).toBe(false);
  phone.clock.set(phone.clock.now() + HOUR);
  expect(await runIntervalsAutoSync()).toBe(true);
  // The first run asks for everything since 2010; the one an hour later goes back 30 days, from 15
  // June to 16 May.
  expect(asked()).toEqual([
    'oldest=2010-01-01&newest=2024-06-15T23:59:59',
    'oldest=2024-05-16&newest=2024-06-15T23:59:59',
  ]);
  phone.http.answer(/\/activities\?/, { status: 503 });
  // More than a day later, so a run is due. Its failure must reach the caller and must not start
  // the waiting time, or the retry at the same clock time would return false.
  phone.clock.set(phone.clock.now() + 25 * HOUR);
  await expect(runIntervalsAutoSync()).rejects.toThrow('intervals.icu isn’t working');
  // A failed import is tried again at the next start.
  serve([]);
  expect(await runIntervalsAutoSync()).toBe(true);
});

describe('tracks follow', () => {
  // The second point has no latitude and the fourth no longitude, so both are dropped; the third
  // lacks only its altitude and is kept without one. Its longitude would turn into 1e-7 if it were
  // simply made a string, hence the check for 0.0000001 in the file.
  const streams = [
    { type: 'latlng', data: [45, null, 45.000001, 4], data2: [3, 3, 0.0000001] },
    { type: 'altitude', data: [100, 1, null] },
  ];
  beforeEach(async () => {
    for (const day of [1, 2, 3]) {
      await markActivitySynced(local({ id: `icu:i${day}`, date: `2024-05-0${day}T10:00:00` }));
    }
  });

  test('newest first; an activity without a track is never requested again, a failed one is', async () => {
    phone.http.answer(/i3\/streams/, { json: streams });
    phone.http.answer(/i2\/streams/, { status: 404 });
    phone.http.answer(/i1\/streams/, { status: 500 });
    // The 404 is a final answer, so i2 is neither filled nor remaining; the 500 leaves i1 for the
    // next run, which asks for nothing else.
    expect(await backfillIntervalsTracks()).toEqual({ filled: 1, remaining: 1 });
    const [newest] = await getAllActivities();
    const gpx = await phone.files.readText(newest!.gpx_path);
    expect(gpx).toContain(
      '<trkpt lat="45" lon="3"><ele>100</ele></trkpt><trkpt lat="45.000001" lon="0.0000001"></trkpt></trkseg>',
    );
    await backfillIntervalsTracks();
    expect(phone.http.requests.map(({ url }) => /i\d/.exec(url.slice(-40))?.[0])).toEqual([
      'i3',
      'i2',
      'i1',
      'i1',
    ]);
  });

  test('a service that doesn’t answer is asked once, and again the next time', async () => {
    phone.http.answer(/streams/, new Error('no answer'));
    expect(await backfillIntervalsTracks()).toEqual({ filled: 0, remaining: 3 });
    // Without any answer the run stops after the first request instead of trying the other two;
    // all three remain to be done.
    expect(phone.http.requests).toHaveLength(1);
  });

  test('an activity that is imported during a run gets its track in the next one', async () => {
    let letArrive = () => {};
    // Holds back the streams until `letArrive` is called, so that the first run is surely still
    // busy when i4 is imported.
    const onTheirWay = new Promise<void>((resolve) => {
      letArrive = resolve;
    });
    phone.http.answer(/streams/, async () => {
      await onTheirWay;
      return { json: streams };
    });
    const first = backfillIntervalsTracks();
    serve([remote('i4', { start_date_local: '2024-05-04T10:00:00' })]);
    expect(await importActivitiesFromIntervals()).toEqual({ imported: 1, skipped: 0 });
    // Started before the streams arrive, this run must neither share the first one's result nor
    // repeat its work: it fills i4 alone, which makes four stream requests in all.
    const second = backfillIntervalsTracks();
    letArrive();
    expect(await Promise.all([first, second])).toEqual([
      { filled: 3, remaining: 0 },
      { filled: 1, remaining: 0 },
    ]);
    expect(phone.http.requests.filter(({ url }) => url.includes('streams'))).toHaveLength(4);
  });

  test('an activity that is deleted meanwhile doesn’t come back', async () => {
    phone.http.answer(/streams/, async () => {
      // The deletion falls between the request and the storing of the track. Writing the row back
      // as it was read before would revive the activity.
      await deleteActivity('icu:i3');
      return { json: streams };
    });
    await backfillIntervalsTracks(1);
    expect(await ids()).toEqual(['icu:i1', 'icu:i2']);
  });
});

describe('if only the tracks of the log’s activities are left, without their times', () => {
  const days = ['2024-05-01', '2024-05-02'];
  const remotes = days.map((day, at) => remote(`i${at + 1}`, { start_date_local: `${day}T10:00:00` }));
  // Leaves out what may change when a row is stored anew, so that the rest can be compared field
  // by field.
  const whole = async () =>
    (await getAllActivities()).map(({ synced_at, updated_at, beside, ...row }) => row);

  // Starts a new phone on the old one's files, settings and connection. The database comes from
  // the argument: a fresh one stands for a lost library, the phone's own for a plain restart. The
  // clock moves an hour so that the automatic import is due again.
  const restartApp = ({ openDatabase }: Pick<TestPhone, 'openDatabase'>) => {
    const { files, preferences, secrets, http } = phone;
    const kept = { openDatabase, files, preferences, secrets, http };
    phone = Object.assign(installTestPhone({ now: phone.clock.now() + HOUR }), kept);
  };

  beforeEach(async () => {
    serve(remotes);
    phone.http.answer(/streams/, { json: [{ type: 'latlng', data: [45, 45.01], data2: [3, 3] }] });
    await runIntervalsAutoSync();
  });

  test('each is there once, and complete again after the next import', async () => {
    const before = await whole();
    const { openDatabase } = installTestPhone();
    restartApp({ openDatabase });
    // Adoption finds both tracks at first and nothing the second time. The rows get the log's ids
    // back, so the next import completes them instead of adding others.
    expect([await adoptOrphanGpx(), await adoptOrphanGpx()]).toEqual([2, 0]);
    expect(await ids()).toEqual(['icu:i1', 'icu:i2']);
    await runIntervalsAutoSync();
    await adoptOrphanGpx();
    expect(await whole()).toEqual(before);
  });

  test('a duplicate from an earlier version is deleted without the track, and a track deleted with one comes back', async () => {
    const before = await whole();
    for (const row of before) {
      // Puts a second row beside each activity, with an underscore in its id and no date, that
      // names the same track file.
      await markActivitySynced({ ...row, synced_at: 1, id: row.id.replace(':', '_'), date: '' });
    }
    // The newest activity still uses this file, so deleting on behalf of its duplicate must leave
    // it in place.
    await deleteOwnFiles({ ...before[0]!, id: 'icu_i2' });
    expect(await phone.files.exists(before[0]!.gpx_path)).toBe(true);
    // Sets the database's version back, so that opening it after the restart has the duplicates
    // cleared away.
    await run('PRAGMA user_version = 2');
    restartApp(phone);
    await adoptOrphanGpx();
    expect(await whole()).toEqual(before);
    // The row still names its path while the file is gone; the backfill must notice that and fetch
    // the track again.
    await phone.files.remove(before[0]!.gpx_path);
    await backfillIntervalsTracks();
    expect(await phone.files.exists(before[0]!.gpx_path)).toBe(true);
  });
});
