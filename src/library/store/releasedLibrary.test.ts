import { expect, test } from 'vitest';
import { installTestPhone } from '../../phone/test/testPhone.ts';
import { getActivityGears, recordActivityGear } from '../gear/activityGear.ts';
import {
  getAllGear,
  getDefaultGearsFor,
  getReminders,
  newGear,
  setAssignments,
  upsertGear,
  upsertReminder,
} from '../gear/gearStore.ts';
import { deleteActivity, getDeletedIds, getDeletedOutings } from '../import/deletedActivities.ts';
import {
  getActivitiesMissingMetrics,
  getActivityPage,
  markActivitySynced,
  saveActivityMetrics,
} from './activityStore.ts';
import { databaseVersion } from './libraryVersions.ts';
import { openAndMigrate } from './schema.ts';
import { addTalvorTombstone, getTalvorTombstones } from './talvorUids.ts';

/** The library as version 1.0.16 left it on people's phones, with a row in every table. It never changes. */
const released = `
CREATE TABLE activities (id TEXT PRIMARY KEY, synced_at INTEGER NOT NULL, gpx_path TEXT NOT NULL, date TEXT NOT NULL DEFAULT '', duration_s INTEGER NOT NULL DEFAULT 0, distance_m INTEGER NOT NULL DEFAULT 0, d_plus INTEGER NOT NULL DEFAULT 0, activity_type TEXT NOT NULL DEFAULT '', device TEXT NOT NULL DEFAULT '', updated_at INTEGER NOT NULL DEFAULT 0, energy_kcal INTEGER NOT NULL DEFAULT 0, start_ms INTEGER, end_ms INTEGER);
CREATE TABLE activity_gear (activity_id TEXT PRIMARY KEY, gear_id TEXT NOT NULL, distance_m REAL NOT NULL DEFAULT 0, time_s REAL NOT NULL DEFAULT 0, activity_date TEXT NOT NULL DEFAULT '', assigned_at INTEGER NOT NULL DEFAULT 0);
CREATE TABLE activity_gear_multi (activity_id TEXT NOT NULL, gear_id TEXT NOT NULL, distance_m REAL NOT NULL DEFAULT 0, time_s REAL NOT NULL DEFAULT 0, activity_date TEXT NOT NULL DEFAULT '', assigned_at INTEGER NOT NULL DEFAULT 0, removed INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (activity_id, gear_id));
CREATE TABLE activity_metrics (id TEXT PRIMARY KEY, synced_at INTEGER NOT NULL, json TEXT NOT NULL, descent REAL, calories REAL, avgHr REAL, maxHr REAL, avgCadence REAL, maxCadence REAL, avgSpeed REAL, maxSpeed REAL, recovery REAL, peakTe REAL, maxAltitude REAL, poolLengths REAL, pace REAL);
CREATE TABLE deleted_activities (id TEXT PRIMARY KEY, deleted_at INTEGER NOT NULL);
CREATE TABLE deleted_outings (outing TEXT PRIMARY KEY);
CREATE TABLE gear (id TEXT PRIMARY KEY, remote_id TEXT, parent_id TEXT, name TEXT NOT NULL DEFAULT '', type TEXT NOT NULL DEFAULT 'bike', distance_m INTEGER NOT NULL DEFAULT 0, time_s INTEGER NOT NULL DEFAULT 0, retired INTEGER NOT NULL DEFAULT 0, is_primary INTEGER NOT NULL DEFAULT 0, updated_at INTEGER NOT NULL DEFAULT 0, last_synced_at INTEGER NOT NULL DEFAULT 0, remote_snapshot TEXT NOT NULL DEFAULT '', deleted INTEGER NOT NULL DEFAULT 0, starting_distance_m REAL NOT NULL DEFAULT 0, starting_time_s REAL NOT NULL DEFAULT 0, baseline_at INTEGER NOT NULL DEFAULT 0, total_at INTEGER);
CREATE TABLE gear_assignment (activity_type TEXT PRIMARY KEY, gear_id TEXT NOT NULL);
CREATE TABLE gear_assignment_edit (activity_type TEXT PRIMARY KEY, edited_at INTEGER NOT NULL);
CREATE TABLE gear_assignment_multi (activity_type TEXT NOT NULL, gear_id TEXT NOT NULL, PRIMARY KEY (activity_type, gear_id));
CREATE TABLE gear_reminder (id TEXT PRIMARY KEY, remote_id TEXT, gear_id TEXT NOT NULL, name TEXT NOT NULL DEFAULT '', distance_m REAL NOT NULL DEFAULT 0, time_s REAL NOT NULL DEFAULT 0, days INTEGER NOT NULL DEFAULT 0, activities INTEGER NOT NULL DEFAULT 0, percent_used REAL NOT NULL DEFAULT 0, snoozed_until INTEGER, starting_distance_m REAL NOT NULL DEFAULT 0, starting_time_s REAL NOT NULL DEFAULT 0, starting_activities INTEGER NOT NULL DEFAULT 0, last_reset INTEGER, updated_at INTEGER NOT NULL DEFAULT 0, deleted INTEGER NOT NULL DEFAULT 0, waiting TEXT NOT NULL DEFAULT '');
CREATE TABLE talvor_deleted (uid TEXT PRIMARY KEY);
CREATE INDEX activity_metrics_values ON activity_metrics (id, synced_at, descent, calories, avgHr, maxHr, avgCadence, maxCadence, avgSpeed, maxSpeed, recovery, peakTe, maxAltitude, poolLengths, pace);
CREATE INDEX activities_by_start ON activities (start_ms, synced_at);
INSERT INTO activities VALUES ('20260501T073015', 7, '/Documents/activities/20260501T073015.gpx', '2026-05-01T07:30:15.000Z', 3600, 25000, 310, 'Cycling', 'Suunto Ambit3 Peak', 0, 620, 1777620615000, 1777624215000);
INSERT INTO activity_gear VALUES ('20260501T073015', 'old', 25000, 3600, '2026-05-01', 7);
INSERT INTO activity_gear_multi VALUES ('20260501T073015', 'bike', 25000, 3600, '2026-05-01T07:30:15.000Z', 7, 0);
INSERT INTO activity_metrics (id, synced_at, json, avgHr) VALUES ('20260501T073015', 7, '{}', 141);
INSERT INTO deleted_activities VALUES ('20260430T073015', 7);
INSERT INTO deleted_outings VALUES ('2026-04-30T07:30:15.000Z/2026-04-30T08:30:15.000Z/25000');
INSERT INTO gear (id, name, type, distance_m, total_at) VALUES ('bike', 'Road bike', 'bike', 5000000, 7);
INSERT INTO gear_assignment VALUES ('Cycling', 'old');
INSERT INTO gear_assignment_edit VALUES ('Cycling', 7);
INSERT INTO gear_assignment_multi VALUES ('Cycling', 'bike');
INSERT INTO gear_reminder (id, gear_id, name, distance_m) VALUES ('chain', 'bike', 'Change the chain', 4000000);
INSERT INTO talvor_deleted VALUES ('Suunto|2026-04-30T07:30');
PRAGMA user_version = 1`;

test('a library from an earlier version keeps all its data, and new data can be added', async () => {
  const db = await installTestPhone().openDatabase('dorovuraz.db');
  for (const sql of released.split(';\n')) await db.run(sql);

  const date = '2026-05-02T07:30:15.000Z';
  await markActivitySynced({
    id: '20260502T073015',
    synced_at: 8,
    gpx_path: '',
    date,
    duration_s: 1800,
    distance_m: 9000,
    d_plus: 0,
    activity_type: 'Cycling',
  });
  await saveActivityMetrics('20260502T073015', 8, '{}', { avgHr: 150 });
  const list = await getActivityPage({ sortKey: 'avgHr', desc: false, limit: 9, offset: 0 });
  expect(list.map(({ distance_m }) => distance_m)).toEqual([25000, 9000]);

  await upsertGear({ ...newGear('Gravel bike', 'bike'), id: 'gravel' });
  expect((await getAllGear()).map(({ name }) => name).sort()).toEqual(['Gravel bike', 'Road bike']);
  const [chain] = await getReminders('bike');
  await upsertReminder({ ...chain!, id: 'tyre', gearId: 'gravel' });
  expect(await getReminders('gravel')).toEqual([{ ...chain, id: 'tyre', gearId: 'gravel' }]);
  await recordActivityGear('20260501T073015', 'gravel', 25000, 3600);
  expect((await getActivityGears('20260501T073015')).sort()).toEqual(['bike', 'gravel']);
  expect(await getDefaultGearsFor('Cycling')).toEqual(['bike']);
  await setAssignments('Cycling', ['gravel']);
  expect(await getDefaultGearsFor('Cycling')).toEqual(['gravel']);

  await deleteActivity('20260502T073015');
  await addTalvorTombstone('Suunto|2026-05-03T07:30');
  expect((await getDeletedIds()).sort()).toEqual(['20260430T073015', '20260502T073015']);
  expect(await getDeletedOutings()).toHaveLength(2);
  expect((await getTalvorTombstones()).length).toBeGreaterThan(1);
  expect(await databaseVersion(db)).toBeGreaterThanOrEqual(1);
});

test('the files are read again when the list gets a new metric', async () => {
  const row = { id: 'ride', synced_at: 7, date: '2026-05-02T07:30:15.000Z', duration_s: 1800 };
  const rest = { gpx_path: '/ride.gpx', distance_m: 9000, d_plus: 0, activity_type: 'Cycling' };
  const phone = installTestPhone();
  await markActivitySynced({ ...row, ...rest });
  await saveActivityMetrics('ride', 7, '{}', { maxHr: 150 });
  expect(await getActivitiesMissingMetrics()).toEqual([]);

  const db = await phone.openDatabase('dorovuraz.db');
  await db.run('DROP INDEX activity_metrics_values');
  await db.run('ALTER TABLE activity_metrics DROP COLUMN maxHr');
  await db.run('CREATE INDEX activity_metrics_values ON activity_metrics (id, synced_at)');
  await openAndMigrate();
  expect(await getActivitiesMissingMetrics()).toMatchObject([row]);
  const index = await db.run("SELECT name FROM pragma_index_info('activity_metrics_values')");
  expect(index).toContainEqual({ name: 'maxHr' });
});
