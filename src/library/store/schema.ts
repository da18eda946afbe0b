import type { Database, SqlStatement } from '../../phone/database.ts';
import { phone } from '../../phone/phone.ts';
import { canonicalSportName } from '../sports/sportNames.ts';
import { startMsOf } from './activityUid.ts';
import { JUNK_MAX_M, JUNK_MAX_S } from './junk.ts';
import { runMigrations } from './libraryVersions.ts';
import { ALL_METRICS } from './metrics.ts';

/** The values of the metrics cache that activities can be sorted by. */
export const GPX_METRIC_COLUMNS: readonly string[] = ALL_METRICS.filter(({ isInFile }) => isInFile).map(
  ({ key }) => key,
);

/**
 * Each column begins with its name. If an older database lacks a column, it is added when the database opens, so each
 * column needs a default or has to allow null.
 */
const tables = {
  activities: [
    'id TEXT PRIMARY KEY',
    'synced_at INTEGER NOT NULL',
    'gpx_path TEXT NOT NULL',
    "date TEXT NOT NULL DEFAULT ''",
    'duration_s INTEGER NOT NULL DEFAULT 0',
    'distance_m INTEGER NOT NULL DEFAULT 0',
    'd_plus INTEGER NOT NULL DEFAULT 0',
    "activity_type TEXT NOT NULL DEFAULT ''",
    "device TEXT NOT NULL DEFAULT ''",
    'updated_at INTEGER NOT NULL DEFAULT 0',
    'energy_kcal INTEGER NOT NULL DEFAULT 0',
    // The instant of the start, because dates are written in several ways. Null until the database is next opened.
    'start_ms INTEGER',
    // Null if only the duration is known, which may leave out pauses.
    'end_ms INTEGER',
    // The recording that is listed for this outing; "" if that is this one. Its own id until `settle` has compared it
    // with others.
    "beside TEXT NOT NULL DEFAULT ''",
    // When a person chose it for the list; negative if they chose another one in its place.
    'chosen_at INTEGER NOT NULL DEFAULT 0',
    // The name of its track on the user's own server; "" if it isn't known there.
    "uid TEXT NOT NULL DEFAULT ''",
  ],
  deleted_activities: ['id TEXT PRIMARY KEY', 'deleted_at INTEGER NOT NULL'],
  // Identified by the time that they covered, whatever source they came from.
  deleted_outings: ['outing TEXT PRIMARY KEY'],
  talvor_deleted: ['uid TEXT PRIMARY KEY'],
  activity_metrics: [
    'id TEXT PRIMARY KEY',
    'synced_at INTEGER NOT NULL',
    'json TEXT NOT NULL',
    ...GPX_METRIC_COLUMNS.map((name) => `${name} REAL`),
  ],
  gear: [
    'id TEXT PRIMARY KEY',
    'remote_id TEXT',
    'parent_id TEXT',
    "name TEXT NOT NULL DEFAULT ''",
    "type TEXT NOT NULL DEFAULT 'bike'",
    'distance_m INTEGER NOT NULL DEFAULT 0',
    'time_s INTEGER NOT NULL DEFAULT 0',
    'retired INTEGER NOT NULL DEFAULT 0',
    'is_primary INTEGER NOT NULL DEFAULT 0',
    'updated_at INTEGER NOT NULL DEFAULT 0',
    'last_synced_at INTEGER NOT NULL DEFAULT 0',
    "remote_snapshot TEXT NOT NULL DEFAULT ''",
    'deleted INTEGER NOT NULL DEFAULT 0',
    'starting_distance_m REAL NOT NULL DEFAULT 0',
    'starting_time_s REAL NOT NULL DEFAULT 0',
    'baseline_at INTEGER NOT NULL DEFAULT 0',
    // When the totals were current; null if another phone sent them without a time.
    'total_at INTEGER',
  ],
  gear_reminder: [
    'id TEXT PRIMARY KEY',
    'remote_id TEXT',
    'gear_id TEXT NOT NULL',
    "name TEXT NOT NULL DEFAULT ''",
    'distance_m REAL NOT NULL DEFAULT 0',
    'time_s REAL NOT NULL DEFAULT 0',
    'days INTEGER NOT NULL DEFAULT 0',
    'activities INTEGER NOT NULL DEFAULT 0',
    'percent_used REAL NOT NULL DEFAULT 0',
    'snoozed_until INTEGER',
    'starting_distance_m REAL NOT NULL DEFAULT 0',
    'starting_time_s REAL NOT NULL DEFAULT 0',
    'starting_activities INTEGER NOT NULL DEFAULT 0',
    'last_reset INTEGER',
    'updated_at INTEGER NOT NULL DEFAULT 0',
    'deleted INTEGER NOT NULL DEFAULT 0',
    // A change that intervals.icu hasn't received yet.
    "waiting TEXT NOT NULL DEFAULT ''",
  ],
  // When the user last chose a sport's default gear.
  gear_assignment_edit: ['activity_type TEXT PRIMARY KEY', 'edited_at INTEGER NOT NULL'],
  gear_assignment: ['activity_type TEXT PRIMARY KEY', 'gear_id TEXT NOT NULL'],
  activity_gear: [
    'activity_id TEXT PRIMARY KEY',
    'gear_id TEXT NOT NULL',
    'distance_m REAL NOT NULL DEFAULT 0',
    'time_s REAL NOT NULL DEFAULT 0',
    "activity_date TEXT NOT NULL DEFAULT ''",
    'assigned_at INTEGER NOT NULL DEFAULT 0',
  ],
};

/**
 * Several pieces of gear per sport and per activity. Each table starts with the rows of the older one in `from`, which
 * allowed only one piece.
 */
const gearPairs = {
  gear_assignment_multi: {
    from: 'gear_assignment',
    key: 'activity_type, gear_id',
    columns: ['activity_type TEXT NOT NULL', 'gear_id TEXT NOT NULL'],
  },
  activity_gear_multi: {
    from: 'activity_gear',
    key: 'activity_id, gear_id',
    columns: [
      'activity_id TEXT NOT NULL',
      'gear_id TEXT NOT NULL',
      'distance_m REAL NOT NULL DEFAULT 0',
      'time_s REAL NOT NULL DEFAULT 0',
      "activity_date TEXT NOT NULL DEFAULT ''",
      'assigned_at INTEGER NOT NULL DEFAULT 0',
      // Removed gear keeps its row, so that other phones learn of the removal.
      'removed INTEGER NOT NULL DEFAULT 0',
      // When a person decided this; 1 if the training log did, 0 if it is the sport's default.
      'said_at INTEGER',
      // Whether the training log counts the activity for this gear; null until the log has been checked.
      'in_log INTEGER',
    ],
  },
} as const;

/**
 * Earlier versions didn't store who chose the gear. If some gear was removed, it was a person; otherwise it was the
 * sport's default.
 */
export const FILL_SAID_AT = `UPDATE activity_gear_multi AS credit SET said_at = (
  SELECT coalesce(max(coalesce(said_at, assigned_at)), 0) FROM activity_gear_multi
  WHERE activity_id = credit.activity_id AND removed = 1 AND said_at IS NOT 1)
  WHERE said_at IS NULL`;

/** An index of the cached metrics without their JSON. The first sort then reads only a sixth as much from the disk. */
export const METRIC_VALUES = 'activity_metrics_values';

/** What to run after a missing column was added, by table and column. */
const whenAdded: Readonly<Record<string, readonly string[]>> = {
  'gear total_at': ['UPDATE gear SET total_at = last_synced_at'],
  'activity_gear_multi said_at': [FILL_SAID_AT],
  // For a new metric, the files are read again, and the index is made again to include it.
  ...Object.fromEntries(
    GPX_METRIC_COLUMNS.map((name) => [
      `activity_metrics ${name}`,
      ['UPDATE activity_metrics SET synced_at = -1', `DROP INDEX IF EXISTS ${METRIC_VALUES}`],
    ]),
  ),
};

const indexes = [
  `${METRIC_VALUES} ON activity_metrics (id, synced_at, ${GPX_METRIC_COLUMNS.join(', ')})`,
  'activities_by_start ON activities (start_ms, synced_at)',
];

/** Opens the app's database, with every table and column that this version knows. */
export async function openAndMigrate(): Promise<Database> {
  const db = await phone().openDatabase('dorovuraz.db');
  await db.all(
    Object.entries(tables).map(([name, columns]) => ({
      sql: `CREATE TABLE IF NOT EXISTS ${name} (${columns.join(', ')})`,
    })),
  );
  for (const [name, columns] of Object.entries(tables)) await addMissingColumns(db, name, columns);
  await db.all(indexes.map((index) => ({ sql: `CREATE INDEX IF NOT EXISTS ${index}` })));
  await tidyImportedActivities(db).catch(() => {});
  await fillStarts(db);
  await makeGearPairs(db);
  await runMigrations(db);
  return db;
}

const nameIn = (column: string) => column.slice(0, column.indexOf(' '));

/**
 * Throws if a column can't be added. Without it nothing could be stored, so it is better to say why the library doesn't
 * open.
 */
async function addMissingColumns(db: Database, table: string, columns: readonly string[]) {
  const present = await db.run<{ name: string }>('SELECT name FROM pragma_table_info(?)', [table]);
  const names = new Set(present.map(({ name }) => name));
  const statements = columns
    .filter((column) => !names.has(nameIn(column)))
    .flatMap((column) => [
      `ALTER TABLE ${table} ADD COLUMN ${column}`,
      ...(whenAdded[`${table} ${nameIn(column)}`] ?? []),
    ]);
  if (statements.length) await db.all(statements.map((sql) => ({ sql })));
}

/** Removes junk activities for good, and gives every sport the app's name for it. */
async function tidyImportedActivities(db: Database) {
  const junk = `FROM activities WHERE duration_s < ${JUNK_MAX_S} AND distance_m < ${JUNK_MAX_M}`;
  await db.all([
    {
      sql: `INSERT OR IGNORE INTO deleted_activities (id, deleted_at) SELECT id, ? ${junk}`,
      values: [phone().clock.now()],
    },
    { sql: `DELETE ${junk}` },
  ]);
  const types = await db.run<{ activity_type: string }>(
    "SELECT DISTINCT activity_type FROM activities WHERE activity_type <> ''",
  );
  for (const { activity_type } of types) {
    const name = canonicalSportName(activity_type);
    if (!name || name === activity_type) continue;
    await db.run('UPDATE activities SET activity_type = ? WHERE activity_type = ?', [name, activity_type]);
  }
}

/** Adds the instant of the start to activities that an earlier version stored. */
async function fillStarts(db: Database) {
  const rows = await db.run<{ id: string; date: string }>(
    'SELECT id, date FROM activities WHERE start_ms IS NULL',
  );
  const sql = 'UPDATE activities SET start_ms = ? WHERE id = ?';
  if (rows.length) await db.all(rows.map(({ id, date }) => ({ sql, values: [startMsOf(date), id] })));
}

/** Creates each table together with its first rows, so that a failure can't leave it empty for good. */
async function makeGearPairs(db: Database) {
  const present = await db.run<{ name: string }>("SELECT name FROM sqlite_master WHERE type = 'table'");
  const names = new Set(present.map(({ name }) => name));
  const statements: SqlStatement[] = [];
  for (const [name, table] of Object.entries(gearPairs)) {
    if (names.has(name)) continue;
    const held = tables[table.from].map(nameIn).join(', ');
    statements.push(
      { sql: `CREATE TABLE ${name} (${table.columns.join(', ')}, PRIMARY KEY (${table.key}))` },
      { sql: `INSERT OR IGNORE INTO ${name} (${held}) SELECT ${held} FROM ${table.from}` },
    );
  }
  if (statements.length) await db.all(statements);
  for (const [name, { columns }] of Object.entries(gearPairs)) await addMissingColumns(db, name, columns);
}
