/*
 * Runs the activity store and the deletion functions against a simulated phone, with real SQL
 * statements instead of mocked queries. A new phone is installed before each test, and the first
 * store call opens its database and upgrades it. Tests of upgrades therefore write old tables, or
 * reset the version, before that opening. The other tests store rows with `markActivitySynced`,
 * act on them, and read them back through the public functions, so that list order, tombstones and
 * cached metrics are checked together.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import {
  deleteActivity,
  getDeletedIds,
  getDeletedOutings,
  isActivityDeleted,
  rejectJunkActivity,
} from '../import/deletedActivities.ts';
import {
  getActivitiesMissingMetrics,
  getActivity,
  getActivityPage,
  getAllActivities,
  getAllSyncedIds,
  markActivitySynced,
  type NewActivityRow,
  saveActivityMetrics,
} from './activityStore.ts';
import { textHash } from './activityUid.ts';
import { getDb } from './libraryDatabase.ts';
import { getActivityByUid, getTalvorTombstones } from './talvorUids.ts';

let phone: TestPhone;
beforeEach(() => {
  phone = installTestPhone();
});

/**
 * The defaults are well above the limits for junk, and they give an outing from 07:30:15 to
 * 08:30:15 UTC. Tests override only the fields that matter to them.
 */
const activity = (id: string, fields: Partial<NewActivityRow> = {}): NewActivityRow => ({
  id,
  synced_at: 1000,
  gpx_path: `/Documents/activities/${id}.gpx`,
  date: '2026-05-01T07:30:15.000Z',
  duration_s: 3600,
  distance_m: 10_000,
  d_plus: 0,
  activity_type: 'Running',
  ...fields,
});

describe('opening', () => {
  // `older` opens the database file by its name, past `getDb`, so its statements run before the
  // store's own upgrade. It has to be called before any store function.
  const older = async (...statements: string[]) => {
    const db = await phone.openDatabase('dorovuraz.db');
    for (const sql of statements) await db.run(sql);
    return db;
  };

  test('adds what an older database lacks, and tidies its rows', async () => {
    // Reaching one limit is enough to stay: "kept" has exactly 120 s and no distance, "far" has no
    // duration and exactly 100 m. "junk" is just below both. The INSERT names no columns, so its
    // values follow the order of the CREATE TABLE.
    await older(
      `CREATE TABLE activities (id TEXT PRIMARY KEY, synced_at INTEGER NOT NULL, gpx_path TEXT NOT NULL,
        date TEXT NOT NULL DEFAULT '', duration_s INTEGER NOT NULL DEFAULT 0,
        distance_m INTEGER NOT NULL DEFAULT 0, d_plus INTEGER NOT NULL DEFAULT 0)`,
      `INSERT INTO activities VALUES ('kept', 1, '', '', 120, 0, 0), ('far', 1, '', '', 0, 100, 0),
        ('junk', 1, '', '', 119, 99, 0)`,
    );
    // This first query triggers the upgrade. The two dateless rows tie in the list's order, so
    // their ids are sorted before the comparison.
    const rows = await getAllActivities();
    expect(rows.map(({ id }) => id).sort()).toEqual(['far', 'kept']);
    expect(rows[0]).toMatchObject({ activity_type: '', device: '', updated_at: 0, energy_kcal: 0 });
    expect(await isActivityDeleted('junk')).toBe(true);
  });

  test('lets a watch deliver what an older version had blocked, unless the user deleted it', async () => {
    // An id made of a time stays blocked only if a tombstone of the user fits it. The first id has
    // none, and 07:31 doesn't fit the second one's 07:30:15. 00:45 on May 5 fits 22:45:15 on May
    // 4, because it is the same minute two hours ahead, as a local time. The id that isn't a time
    // stays as well.
    await older(
      'CREATE TABLE deleted_activities (id TEXT PRIMARY KEY, deleted_at INTEGER NOT NULL)',
      'CREATE TABLE talvor_deleted (uid TEXT PRIMARY KEY)',
      `INSERT INTO deleted_activities VALUES ('20260501T073015', 1), ('20260502T073015', 1), ('20260504T224515', 1),
        ('icu:i1', 1)`,
      "INSERT INTO talvor_deleted VALUES ('|2026-05-02T07:31'), ('Log|2026-05-05T00:45')",
    );
    expect((await getDeletedIds()).sort()).toEqual(['20260504T224515', 'icu:i1']);
  });

  test('removes the pauses that an older version had included in durations', async () => {
    await markActivitySynced(activity('bike'));
    await markActivitySynced(activity('watch'));
    await saveActivityMetrics('bike', 1000, '{"durationS":3600,"movingS":3000}', {});
    await saveActivityMetrics('watch', 1000, '{"durationS":3600,"movingS":3600}', {});
    // Sets the version back, so that the next opening repeats the later upgrade steps on rows that
    // are already stored.
    await (await getDb()).run('PRAGMA user_version = 1');
    installAgain();
    // The bike's 600 s of pauses leave its duration, but its end stays a full 3600 s after the
    // start. The watch has equal times, so nothing is corrected and its end remains unknown.
    const start = Date.UTC(2026, 4, 1, 7, 30, 15);
    expect(await getActivity('bike')).toMatchObject({ duration_s: 3000, end_ms: start + 3_600_000 });
    expect(await getActivity('watch')).toMatchObject({ duration_s: 3600, end_ms: null });
  });

  test('adds the time to the gear totals of an older database', async () => {
    const db = await older(
      'CREATE TABLE gear (id TEXT PRIMARY KEY, last_synced_at INTEGER NOT NULL DEFAULT 0)',
      "INSERT INTO gear VALUES ('bike', 7)",
    );
    await getDb();
    expect(await db.run('SELECT total_at FROM gear')).toEqual([{ total_at: 7 }]);
  });

  // The version isn't set back here, so the renaming has to happen on an opening of an up-to-date
  // database too.
  test('gives each sport its own name', async () => {
    await markActivitySynced(activity('a', { activity_type: 'Swimming' }));
    installAgain();
    expect((await getActivity('a'))?.activity_type).toBe('Pool swimming');
  });

  test('copies the gear of older tables once', async () => {
    const db = await older(
      'CREATE TABLE gear_assignment (activity_type TEXT PRIMARY KEY, gear_id TEXT NOT NULL)',
      "INSERT INTO gear_assignment VALUES ('Running', 'shoe')",
    );
    await getDb();
    // Added to the old table after the first opening. If the second opening copied again, "bike"
    // would appear in the new table.
    await db.run("INSERT INTO gear_assignment VALUES ('Cycling', 'bike')");
    installAgain();
    await getDb();
    expect(await db.run('SELECT gear_id FROM gear_assignment_multi')).toEqual([{ gear_id: 'shoe' }]);
  });

  // A failed opening must not be remembered, or the store would stay unusable until the next
  // start.
  test('is tried again after a failure', async () => {
    phone.openDatabase.fail = true;
    await expect(getDb()).rejects.toThrow();
    phone.openDatabase.fail = false;
    expect(await getAllActivities()).toEqual([]);
  });

  /** The next start of the app, on the same database. */
  const installAgain = () => {
    // The new phone takes over the opener of the old one, and with it the stored data. The opener
    // must be read before `phone` is replaced.
    const { openDatabase } = phone;
    phone = installTestPhone();
    phone.openDatabase = openDatabase;
  };
});

// In Paris, 10:30 in May is 08:30 UTC, so "log" began before "watch" although its text sorts
// later. The empty date gives a start of 0 and comes last.
test('the latest activity comes first, whether its date is in UTC or in local time', async () => {
  vi.stubEnv('TZ', 'Europe/Paris');
  await markActivitySynced(activity('watch', { date: '2026-05-01T09:00:00.000Z' }));
  await markActivitySynced(activity('log', { date: '2026-05-01T10:30:00' }));
  await markActivitySynced(activity('undated', { date: '' }));
  expect((await getAllActivities()).map(({ id }) => id)).toEqual(['watch', 'log', 'undated']);
});

// An `updated_at` of 0 is a given value and is kept; only a missing one falls back to `synced_at`,
// here 1000. The energy is rounded, 512.5 to 513.
test('a stored row is replaced completely', async () => {
  await markActivitySynced(activity('a', { device: 'Bike', energy_kcal: 512.5, updated_at: 0 }));
  expect(await getActivity('a')).toMatchObject({ device: 'Bike', energy_kcal: 513, updated_at: 0 });
  await markActivitySynced(activity('a'));
  expect(await getActivity('a')).toMatchObject({ device: '', energy_kcal: 0, updated_at: 1000 });
});

describe('a deleted activity', () => {
  // Start, end and metres of the default activity: 07:30:15 plus 3600 s is 08:30:15.
  const OUTING = '2026-05-01T07:30:15.000Z/2026-05-01T08:30:15.000Z/10000';

  test('is remembered by its id, and by the time that it covered', async () => {
    await markActivitySynced(activity('a'));
    await deleteActivity('a');
    // An unknown id is blocked as well, but without a row there is no time to remember, so only
    // one outing is expected below.
    await deleteActivity('never stored');
    expect(await getAllActivities()).toEqual([]);
    expect(new Set(await getAllSyncedIds())).toEqual(new Set(['a', 'never stored']));
    expect(await getDeletedOutings()).toEqual([OUTING]);
    expect(await getTalvorTombstones()).toEqual(['|2026-05-01T07:30', OUTING]);
  });

  test('that was there twice leaves the other recording, on all phones', async () => {
    await markActivitySynced(activity('a'));
    // `beside` makes "b" a second recording of the outing that "a" stands for in the list.
    await markActivitySynced(activity('b', { beside: 'a' }));
    await deleteActivity('b');
    expect((await getAllActivities()).map(({ id }) => id)).toEqual(['a']);
    expect(await getAllSyncedIds()).toEqual(['a', 'b']);
    // The leading "=" sets this entry apart from a deleted outing. No tombstone is made, since
    // that would name the outing itself, which "a" still holds.
    expect([await getDeletedOutings(), await getTalvorTombstones()]).toEqual([[`=${OUTING}`], []]);
  });
});

test('the newest instant comes first, however the date is written', async () => {
  // 23:00 local time is written in UTC, half past midnight is written as local time. They are 90
  // minutes apart, but west of Greenwich the text of the earlier one can sort later.
  const lateEvening = new Date(2026, 4, 1, 23, 0).toISOString();
  await markActivitySynced(activity('late', { date: lateEvening }));
  await markActivitySynced(activity('past midnight', { date: '2026-05-02T00:30:00' }));
  const newestFirst = ['past midnight', 'late'];
  expect((await getAllActivities()).map(({ id }) => id)).toEqual(newestFirst);
  const page = await getActivityPage({ sortKey: 'date', desc: true });
  expect(page.map(({ id }) => id)).toEqual(newestFirst);
});

test('a deletion that fails half way leaves the activity', async () => {
  await markActivitySynced(activity('a'));
  // Only statements that mention this table fail. The activity and the tombstones must then be as
  // before, so the deletion has to be all or nothing.
  phone.openDatabase.fail = (_, sql) => sql.includes('deleted_activities');
  await expect(deleteActivity('a')).rejects.toThrow();
  phone.openDatabase.fail = false;
  expect(await getActivity('a')).not.toBeNull();
  expect(await getTalvorTombstones()).toEqual([]);
});

// The refused id is remembered among the deleted ones, which is why it appears although nothing
// was stored.
test('junk is refused without touching a stored row', async () => {
  expect(await rejectJunkActivity('a', 119, 99)).toBe(true);
  expect(await rejectJunkActivity('b', 120, 0)).toBe(false);
  expect(await getAllSyncedIds()).toEqual(['a']);
});

test('an activity is found by device and minute', async () => {
  // This device name contains the separator of the uid, so a search for "x" must not match its
  // first part.
  await markActivitySynced(activity('a', { device: 'x|y' }));
  await markActivitySynced(activity('b', { device: 'x' }));
  expect(await getActivityByUid('x|2026-05-01T07:30')).toMatchObject({ id: 'b' });
  expect(await getActivityByUid('x')).toBeNull();
});

// Everything up to "/Documents/" is replaced by the present folder when a row is read. A path
// without that part is returned unchanged.
test('paths follow the documents folder', async () => {
  await markActivitySynced(activity('a', { gpx_path: '/old/root/Documents/activities/a.gpx' }));
  await markActivitySynced(activity('b', { gpx_path: '/data/activities/b.gpx' }));
  expect((await getActivity('a'))?.gpx_path).toBe('/Documents/activities/a.gpx');
  expect((await getActivity('b'))?.gpx_path).toBe('/data/activities/b.gpx');
});

describe('a page', () => {
  const ids = async (sortKey: string, desc = true, more = {}) =>
    (await getActivityPage({ sortKey, desc, ...more })).map(({ id }) => id).join('');

  // "d" and "e" differ only in their ids, which break ties in ascending order in both directions.
  // The metrics of "b" are outdated, 999 against 1000, yet they still count for sorting.
  beforeEach(async () => {
    await markActivitySynced(activity('a', { date: '2026-01-01', distance_m: 5000, energy_kcal: 50 }));
    await markActivitySynced(
      activity('b', { date: '2026-01-03', distance_m: 9000, activity_type: 'running' }),
    );
    await markActivitySynced(activity('c', { date: '2026-01-02', distance_m: 0, gpx_path: '' }));
    await markActivitySynced(activity('d', { date: '2026-01-02', distance_m: 7000, synced_at: 2000 }));
    await markActivitySynced(activity('e', { date: '2026-01-02', distance_m: 7000, synced_at: 2000 }));
    await saveActivityMetrics('a', 1000, '{}', { avgHr: 150, pace: 900, avgSpeed: 1 });
    await saveActivityMetrics('b', 999, '{"old":1}', { avgHr: 160 });
  });

  test.each([
    ['date', true, 'bdeca'],
    ['date', false, 'acdeb'],
    ['name', true, 'bdeca'],
    ['distance', true, 'bdeac'],
    ['uploaded', false, 'acbde'],
    ['avgHr', true, 'badec'],
    ['calories', true, 'abdec'],
    ['pace', false, 'cbdea'],
    ['avgSpeed', true, 'bdeac'],
  ])('by %s, descending %s', async (key, desc, order) => {
    // Values missing from the metrics come from the row: by pace, "b" with 9000 m in an hour
    // precedes "d" with 7000 m, while the stored 900 puts "a" last. A key without an SQL value
    // gives the order by date.
    expect(await ids(key, desc)).toBe(order);
  });

  test('can be limited to one sport and some rows, and has the cached metrics', async () => {
    // The sport is compared exactly, so "running" of "b" is left out.
    expect(await ids('date', true, { type: 'Running' })).toBe('deca');
    expect(await ids('date', true, { limit: 2, offset: 1 })).toBe('de');
    const [row] = await getActivityPage({ sortKey: 'date', desc: true });
    expect(row).toMatchObject({ metrics_json: '{"old":1}', metrics_synced_at: 999 });
    // "b" is outdated, "d" and "e" have no metrics. "c" has no track to read, and "a" is up to
    // date.
    expect((await getActivitiesMissingMetrics()).map(({ id }) => id).sort()).toEqual(['b', 'd', 'e']);
  });
});

test('a recording without a time is identified by its text', () => {
  // 97 · 31² + 98 · 31 + 99 = 96354, written in base 36.
  expect(textHash('abc')).toBe((96354).toString(36));
  // Its hash is the one 32-bit number that has no positive counterpart.
  expect(textHash('polygenelubricants')).toBe((2147483648).toString(36));
});
