/*
 * Runs picked files through the whole import on a simulated phone, and reads the outcome back from
 * the activity list, the gear ledger and the activities folder. One generated ride is encoded both
 * as FIT and as GPX, so the two files tell of the same recording and must lead to the same id.
 * Each test starts on a new phone, which keeps rows, files and injected failures from leaking into
 * the next. Failures are set through the `fail` hooks of the files and the database, and have to
 * be lifted before a retry.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { generateActivity } from '../../virtual/generator/activities.ts';
import { toFit } from '../../virtual/generator/encodeFit.ts';
import { toPlainGpx } from '../../virtual/generator/encodeGpx.ts';
import { deleteActivityFiles } from '../files/activityFiles.ts';
import { getActivityGears, getGearLedger, recordActivityGear } from '../gear/activityGear.ts';
import { newGear, setAssignments, upsertGear } from '../gear/gearStore.ts';
import { adoptOrphanGpx } from '../list/adoptOrphanGpx.ts';
import { getAllActivities, markActivitySynced } from '../store/activityStore.ts';
import { clearDeletedActivities, deleteActivity } from './deletedActivities.ts';
import { importFitFromPath } from './importActivity.ts';
import { importFitActivity } from './pickActivity.ts';

let phone: TestPhone;
beforeEach(() => {
  phone = installTestPhone();
});

/**
 * Months count from zero, so 4 is May. The id below is this same UTC instant without separators:
 * 07:30:15 becomes T073015.
 */
const startMs = Date.UTC(2026, 4, 1, 7, 30, 15);
const ID = '20260501T073015';
const FOLDER = '/Documents/activities';
const ride = generateActivity('ride', 1, { startMs, minutes: 10 });
const fit = toFit(ride);
const gpx = toPlainGpx(ride);
const text = new TextEncoder();

/**
 * Writes with `writeBytes` even for text, so that a test can make `writeText` fail without hitting
 * this preparation. A repeated call puts the file back after an import has removed it.
 */
const importing = async (content: Uint8Array | string, path = '/Caches/picked') => {
  await phone.files.writeBytes(path, typeof content === 'string' ? text.encode(content) : content);
  return importFitFromPath(path);
};
const fileNames = async () => (await phone.files.list(FOLDER)).map(({ name }) => name).sort();

test('a FIT file becomes an activity, and its gear is credited', async () => {
  const bike = newGear('Bike', 'Bike');
  await upsertGear(bike);
  await setAssignments('Cycling', [bike.id]);
  const result = await importing(fit);
  // The device's own distance, which differs from the one measured between its positions.
  const distanceM = ride.laps.reduce((metres, lap) => metres + lap.distanceM, 0);
  // With 0 digits, `closeTo` accepts a difference of less than half a metre.
  expect(result).toMatchObject({ status: 'imported', id: ID, distanceM: expect.closeTo(distanceM, 0) });
  expect(await getAllActivities()).toMatchObject([
    { id: ID, date: '2026-05-01T07:30:15.000Z', activity_type: 'Cycling', gpx_path: `${FOLDER}/${ID}.gpx` },
  ]);
  expect(await fileNames()).toEqual([`${ID}.fit`, `${ID}.gpx`]);
  // The picked file goes only once the library has taken its content; refused and known files stay
  // where they are.
  expect(await phone.files.exists('/Caches/picked')).toBe(false);
  expect(await getGearLedger()).toHaveLength(1);
});

test('a GPX file is stored as it is', async () => {
  expect(await importing(gpx)).toMatchObject({ status: 'imported', id: ID });
  expect(await phone.files.readText(`${FOLDER}/${ID}.gpx`)).toBe(gpx);
});

// Pins which of the two words decides. "Morning Run" never does, even beside an unknown type,
// whereas "Road" fills in for an unknown type and "Hiking" outweighs a known one.
test.each([
  ['Morning Run', 'trail_running', 'Trail running'],
  ['Morning Run', '9', 'Running'],
  ['Morning Run', 'something', 'Unspecified sport'],
  ['Road', 'something', 'Cycling'],
  ['Hiking', 'running', 'Hiking'],
])('a track "%s" of the type "%s" counts as "%s"', async (name, type, sport) => {
  await importing(toPlainGpx(ride, { name }).replace('</name>', `</name><type>${type}</type>`));
  expect(await getAllActivities()).toMatchObject([{ activity_type: sport }]);
});

test('a stored activity isn’t added again, and a deleted one stays deleted', async () => {
  await importing(fit);
  // The GPX has the same start as the stored FIT, so nothing is written: the FIT file stays beside
  // its track.
  expect(await importing(gpx)).toMatchObject({ status: 'exists', id: ID });
  expect(await fileNames()).toEqual([`${ID}.fit`, `${ID}.gpx`]);
  await deleteActivity(ID);
  expect(await importing(fit)).toMatchObject({ status: 'deleted' });
  expect(await phone.files.exists('/Caches/picked')).toBe(true);
});

test('a deleted activity comes back with its gear if the user wants it, and can be deleted again', async () => {
  const bike = newGear('Bike', 'Bike');
  await upsertGear(bike);
  await setAssignments('Cycling', [bike.id]);
  const pick = (isWanted: boolean) => {
    // The dialog gets the file anew for each pick. The callback stands for the user's answer on
    // whether a deleted activity should come back.
    phone.fileDialogs.give('ride.fit', fit);
    return importFitActivity(async () => isWanted);
  };
  // The same ride from another device.
  const ride = { id: 'bryton_1', date: '2026-05-01T07:31:02.000Z', duration_s: 600, distance_m: 3000 };
  // This ride starts 47 seconds after the generated one and has another id, so its deletion can
  // only be matched by time. It shadows the outer `ride`, but `fit` still holds the generated one.
  await markActivitySynced({ ...ride, synced_at: 1, gpx_path: '', d_plus: 0, activity_type: 'Cycling' });
  await recordActivityGear(ride.id, bike.id, 3000, 600, ride.date);
  await deleteActivity(ride.id);
  expect(await pick(false)).toMatchObject({ status: 'deleted' });
  expect(await pick(true)).toMatchObject({ status: 'imported', id: ID });
  // The bike was credited to the other device's deleted row; it has to pass to the new id, with
  // one ledger entry in all.
  expect(await getActivityGears(ID)).toEqual([bike.id]);
  expect(await getGearLedger()).toHaveLength(1);
  // Wanting it back once is no lasting permission: after a second deletion the same file is
  // refused again.
  await deleteActivity(ID);
  expect(await pick(false)).toMatchObject({ status: 'deleted' });
});

test('a file that is imported twice at once is stored once', async () => {
  // Two paths, so that the import that wins can't remove the file of the other. Either may win,
  // hence the sorted statuses.
  const results = await Promise.all([importing(fit, '/Caches/one'), importing(fit, '/Caches/two')]);
  expect(results.map(({ status }) => status).sort()).toEqual(['exists', 'imported']);
  expect(await getAllActivities()).toHaveLength(1);
});

test('a failed import leaves the picked file for the next try', async () => {
  // Only text writing fails, which the helper doesn't use: it is the import itself that breaks
  // off.
  phone.files.fail = (operation) => operation === 'writeText';
  await expect(importing(fit)).rejects.toThrow();
  phone.files.fail = false;
  expect(await getAllActivities()).toEqual([]);
  // Calls the import directly, since the helper would write the file again and hide that it had
  // been lost.
  expect(await importFitFromPath('/Caches/picked')).toMatchObject({ status: 'imported' });
});

test('the track is written last: it alone makes an activity, even if the app is closed before the end', async () => {
  const written: string[] = [];
  // The hook serves as a witness here: it notes the extension of each path in the folder and lets
  // everything pass.
  phone.files.fail = (_, path) => {
    if (path.startsWith(FOLDER)) written.push(path.slice(-4));
    return false;
  };
  await importing(fit);
  expect(written.at(-1)).toBe('.gpx');
});

test('if the app is closed before gear is credited, it is credited once later', async () => {
  const bike = newGear('Bike', 'Bike');
  await upsertGear(bike);
  await setAssignments('Cycling', [bike.id]);
  // Every INSERT fails, so the files are stored but no row is. Adoption then has to make the
  // activity from its track, and the second adoption must not credit the bike again.
  phone.openDatabase.fail = (_, sql) => sql.includes('INSERT');
  await expect(importing(fit)).rejects.toThrow();
  phone.openDatabase.fail = false;
  await adoptOrphanGpx();
  await adoptOrphanGpx();
  expect(await getAllActivities()).toMatchObject([{ id: ID }]);
  expect(await getGearLedger()).toHaveLength(1);
});

test('a deleted activity that comes back counts once for its gear', async () => {
  const bike = newGear('Bike', 'Bike');
  await upsertGear(bike);
  await setAssignments('Cycling', [bike.id]);
  await importing(fit);
  const credited = await getGearLedger();
  await deleteActivity(ID);
  await deleteActivityFiles(`${FOLDER}/${ID}.gpx`);
  // Without this the second import would be refused as deleted. The clock moves on so that the two
  // imports don't happen at the same instant.
  await clearDeletedActivities();
  await phone.clock.advance(1000);
  expect(await importing(fit)).toMatchObject({ status: 'imported' });
  expect(await getGearLedger()).toEqual(credited);
});

describe('an activity that came from the training log before', () => {
  // The date is a wall clock without a zone, two hours ahead of UTC; `start_ms` is the instant,
  // one second after the file's start.
  const START = { date: '2026-05-01T09:30:16', start_ms: startMs + 1000 };
  const copy = {
    ...START,
    id: 'icu:i1',
    synced_at: 1,
    gpx_path: '',
    duration_s: 590,
    distance_m: 3000,
    d_plus: 0,
    activity_type: 'Cycling',
  };

  test('isn’t there twice, and keeps the gear that the user gave it', async () => {
    const [usual, chosen] = [newGear('Usual', 'Bike'), newGear('Chosen', 'Bike')];
    for (const bike of [usual, chosen]) await upsertGear(bike);
    // The usual bike is what a new ride would get by its sport. Seeing the chosen one afterwards
    // proves that the copy's gear was carried over rather than attributed afresh.
    await setAssignments('Cycling', [usual.id]);
    await markActivitySynced(copy);
    await recordActivityGear(copy.id, chosen.id, 3000, 590);
    phone.fileDialogs.give('ride.fit', fit);
    await importFitActivity();
    expect((await getAllActivities()).map(({ id }) => id)).toEqual([ID]);
    expect(await getActivityGears(ID)).toEqual([chosen.id]);
    expect(await getGearLedger()).toHaveLength(1);
  });

  test('is another ride if only the day and the distance are the same', async () => {
    const distance_m = Math.round(ride.laps.reduce((metres, lap) => metres + lap.distanceM, 0));
    // Nine hours earlier, yet still 1 May on the wall clock (00:30:16), and with exactly the
    // ride's distance. Day and distance together must not be enough for a match.
    const [date, start_ms] = ['2026-05-01T00:30:16', startMs - 9 * 3_600_000];
    await markActivitySynced({ ...copy, date, start_ms, distance_m });
    phone.fileDialogs.give('ride.fit', fit);
    await importFitActivity();
    expect((await getAllActivities()).map(({ id }) => id)).toEqual([ID, copy.id]);
  });

  test('doesn’t come back if the user deleted it', async () => {
    // Twelve seconds after the file's start and under another id, the deletion still has to hold
    // for the file.
    await markActivitySynced({ ...copy, date: '2026-05-01T09:30:27', start_ms: startMs + 12_000 });
    await deleteActivity(copy.id);
    expect(await importing(fit)).toMatchObject({ status: 'deleted' });
  });
});

test.each([
  ['an hour back', 3_600_000],
  ['20 years ahead', -20 * 365 * 86_400_000],
])('a clock that was set %s during the ride does no harm', async (_, ms) => {
  // Only the first 60 samples are shifted. For a clock set back an hour they lie an hour too late;
  // for one set ahead they lie some 20 years too early.
  const samples = ride.samples.map((sample, i) =>
    i < 60 ? { ...sample, timeMs: sample.timeMs + ms } : sample,
  );
  expect(await importing(toFit({ ...ride, samples }))).toMatchObject({ id: ID, status: 'imported' });
  const [stored] = await getAllActivities();
  // The end must come from the samples after the jump, give or take ten seconds.
  expect(Math.abs(stored!.end_ms! - ride.endMs)).toBeLessThan(10_000);
});

test.each([
  ['FIT', fit.slice(0, fit.length / 2)],
  ['GPX', gpx.slice(0, gpx.length / 2)],
])('a truncated %s file keeps its complete points', async (_, content) => {
  const result = await importing(content);
  expect(result).toMatchObject({ status: 'imported', id: ID, isWhole: false });
  // Half of ten minutes would be about 300 seconds; the bound leaves room for what the file holds
  // besides its points.
  expect((result as { durationS: number }).durationS).toBeGreaterThan(200);
  // The stored track is closed again even where the cut took away the end tags.
  expect(await phone.files.readText(`${FOLDER}/${ID}.gpx`)).toMatch(/<\/gpx>\s*$/);
});

describe('a file without an activity is refused with a reason', () => {
  const planned = toPlainGpx(ride, { times: false });
  // The first value after the definition of the first message is the kind of file.
  const course = fit.with(36, 6);
  // Messages are matched as parts of the error text. In the planned route `trkseg` is replaced
  // first, because the second replacement would otherwise turn it into `rteseg`; that one then
  // makes `rtept` of `trkpt`. Waypoints count neither as route nor as track points, so that file
  // gets the other message.
  test.each([
    ['an empty file', '', 'This is neither a FIT file nor a GPX file.'],
    [
      'a picture',
      Uint8Array.of(0xff, 0xd8, 0xff, 0xe0, 0, 16, 0x4a, 0x46),
      'This is neither a FIT file nor a GPX file.',
    ],
    ['a track without times', planned, 'You can import it under Routes.'],
    [
      'a track with one time everywhere',
      gpx.replace(/<time>.*?<\/time>/g, '<time>1970-01-01T00:00:00Z</time>'),
      'You can import it under Routes.',
    ],
    ['a course', course, 'You can import it under Routes as a GPX file.'],
    [
      'a planned route',
      planned.replaceAll('trkseg', 'x').replaceAll('trk', 'rte'),
      'You can import it under Routes.',
    ],
    [
      'a GPX with only waypoints',
      planned.replaceAll('trkpt', 'wpt'),
      'This GPX file has no track with times.',
    ],
  ])('%s', async (_, content, message) => {
    await expect(importing(content)).rejects.toThrow(message);
    // A refused file isn't deleted: the user may still import it elsewhere.
    expect(await phone.files.exists('/Caches/picked')).toBe(true);
    expect(await getAllActivities()).toEqual([]);
  });

  test('a cancelled choice is reported as such', async () => {
    // No file was given to the dialog, which counts as cancelling.
    await expect(importFitActivity()).rejects.toThrow('GPX_PICK_CANCELLED');
  });
});
