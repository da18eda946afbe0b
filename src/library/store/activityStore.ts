import type { SqlStatement, SqlValue } from '../../phone/database.ts';
import { fileNameOf } from '../../phone/files.ts';
import { phone } from '../../phone/phone.ts';
import { type ActivityPageQuery, pageStatement } from './activityPage.ts';
import { startMsOf } from './activityUid.ts';
import { IN_LIST } from './inList.ts';
import { run, runTogether } from './libraryDatabase.ts';
import { GPX_METRIC_COLUMNS, METRIC_VALUES } from './schema.ts';

export { ACTIVITY_PAGE, type ActivityPageQuery } from './activityPage.ts';
export { GPX_METRIC_COLUMNS } from './schema.ts';

/** A stored activity. */
export interface ActivityRow {
  id: string;
  /** Milliseconds; also the version of the activity's cached metrics. */
  synced_at: number;
  /** "" when the activity has no track. */
  gpx_path: string;
  /** ISO start time, as its source gave it. */
  date: string;
  duration_s: number;
  distance_m: number;
  d_plus: number;
  activity_type: string;
  /** "" unless an outside service named it. */
  device: string;
  updated_at: number;
  energy_kcal: number;
  /** The instant of the start, if the source gives it more exactly than the date. */
  start_ms?: number;
  /** The instant of the last record, if known. The duration may leave out pauses. */
  end_ms?: number | null;
  /**
   * The id of the recording that is listed for its outing; "" if that is this one. Its own id until `settle` has
   * compared it with others.
   */
  beside?: string;
  /** When a person chose it for the list; negative if they chose another one in its place. */
  chosen_at?: number;
  /** The name of its track on the user's own server; "" if it isn't known there. */
  uid?: string;
}

/** A row to be stored. Missing columns get their defaults, even if a row with that id exists. */
export type NewActivityRow = Omit<ActivityRow, 'device' | 'updated_at' | 'energy_kcal'> &
  Partial<Pick<ActivityRow, 'device' | 'updated_at' | 'energy_kcal'>>;

export interface ActivityPageRow extends ActivityRow {
  /** The cached summary of the GPX file. It is valid while `metrics_synced_at` equals `synced_at`. */
  metrics_json: string | null;
  metrics_synced_at: number | null;
}

const DOCUMENTS = '/Documents/';

/** Reads rows, and corrects their paths if the documents folder has moved. */
async function readRows<Row extends ActivityRow = ActivityRow>(
  sql: string,
  values?: readonly SqlValue[],
): Promise<Row[]> {
  const rows = await run<Row>(sql, values);
  for (const row of rows) {
    const at = row.gpx_path.indexOf(DOCUMENTS);
    if (at >= 0) row.gpx_path = `${phone().files.documents}/${row.gpx_path.slice(at + DOCUMENTS.length)}`;
  }
  return rows;
}

/** Every outing once. The latest come first, those without a date last. */
export const getAllActivities = (): Promise<ActivityRow[]> =>
  readRows(`SELECT * FROM activities a WHERE ${IN_LIST} ORDER BY start_ms DESC, date DESC`);

/** Every recording from devices, files and training logs, even if several are of the same outing. */
export const getAllRecordings = (): Promise<ActivityRow[]> =>
  readRows('SELECT * FROM activities ORDER BY start_ms DESC');

/** The recordings of an outing that aren't listed themselves. `id`: the listed one. */
export const getRecordingsBeside = (id: string): Promise<ActivityRow[]> =>
  readRows('SELECT * FROM activities WHERE beside = ? AND id <> beside', [id]);

/** The names of all track files that belong to recordings. */
export async function getTrackNames(): Promise<Set<string>> {
  const rows = await run<{ gpx_path: string }>("SELECT gpx_path FROM activities WHERE gpx_path <> ''");
  return new Set(rows.map(({ gpx_path }) => fileNameOf(gpx_path)));
}

export async function getActivity(id: string): Promise<ActivityRow | null> {
  const [row] = await readRows('SELECT * FROM activities WHERE id = ?', [id]);
  return row ?? null;
}

/** The recordings that started between the two instants. */
export const getRecordingsBegun = (fromMs: number, toMs: number): Promise<ActivityRow[]> =>
  readRows('SELECT * FROM activities WHERE start_ms BETWEEN ? AND ?', [fromMs, toMs]);

export async function getActivityPage(query: ActivityPageQuery): Promise<ActivityPageRow[]> {
  const { sql, values } = pageStatement(query);
  return readRows(sql, values);
}

export async function getActivityTypes(): Promise<string[]> {
  const rows = await run<{ activity_type: string }>(
    `SELECT DISTINCT activity_type FROM activities a WHERE activity_type <> '' AND ${IN_LIST} ORDER BY activity_type`,
  );
  return rows.map(({ activity_type }) => activity_type);
}

/** One metric by activity id, for activities whose files have been summed up. */
async function metricOfAll(column: 'avgHr' | 'calories'): Promise<Map<string, number>> {
  const rows = await run<{ id: string; value: number }>(
    `SELECT id, ${column} AS value FROM activity_metrics WHERE ${column} > 0`,
  );
  return new Map(rows.map(({ id, value }) => [id, value]));
}

export const getAverageHeartRates = (): Promise<Map<string, number>> => metricOfAll('avgHr');

/** All activities. Their energy is given even if only the file has it. */
export async function getActivitiesWithEnergy(): Promise<ActivityRow[]> {
  const [activities, energies] = await Promise.all([getAllActivities(), metricOfAll('calories')]);
  return activities.map((row) => ({ ...row, energy_kcal: energies.get(row.id) ?? row.energy_kcal }));
}

/** The ids of stored and of deleted activities. Nothing in the app calls this yet. */
export async function getAllSyncedIds(): Promise<string[]> {
  const sql = 'SELECT id FROM activities UNION ALL SELECT id FROM deleted_activities';
  return (await run<{ id: string }>(sql)).map(({ id }) => id);
}

/** Whether there is an activity, or was one that the user deleted. */
export async function isLibraryInUse(): Promise<boolean> {
  const one = 'SELECT 1 FROM activities UNION ALL SELECT 1 FROM deleted_activities LIMIT 1';
  return (await run(one)).length > 0;
}

/** A deleted activity counts as synced. Nothing in the app calls this yet. */
export async function isActivitySynced(id: string): Promise<boolean> {
  const rows = await run(
    'SELECT 1 FROM activities WHERE id = ? UNION ALL SELECT 1 FROM deleted_activities WHERE id = ?',
    [id, id],
  );
  return rows.length > 0;
}

/** Returns the id, or a free one like it: two recordings that began in the same second are both kept. */
export const freeActivityId = async (id: string): Promise<string> =>
  (await getActivity(id)) ? freeActivityId(`${id}_`) : id;

export const getActivitiesMissingMetrics = (): Promise<ActivityRow[]> =>
  readRows(
    `SELECT a.* FROM activities a LEFT JOIN activity_metrics m INDEXED BY ${METRIC_VALUES}
        ON m.id = a.id
      WHERE a.gpx_path <> '' AND m.synced_at IS NOT a.synced_at AND ${IN_LIST}`,
  );

/** Stores all rows or none. Each replaces a row with the same id completely. */
export const markActivitySynced = (...rows: NewActivityRow[]): Promise<void> =>
  runTogether(rows.map(storing));

export function storing(row: NewActivityRow): SqlStatement {
  const energy = Math.round(Number(row.energy_kcal ?? 0));
  const columns: Record<keyof ActivityRow, SqlValue> = {
    id: row.id,
    synced_at: row.synced_at,
    gpx_path: row.gpx_path,
    date: row.date,
    duration_s: row.duration_s,
    distance_m: row.distance_m,
    d_plus: row.d_plus,
    activity_type: row.activity_type,
    device: row.device ?? '',
    updated_at: row.updated_at ?? row.synced_at,
    energy_kcal: Number.isFinite(energy) ? energy : 0,
    start_ms: row.start_ms || startMsOf(row.date),
    end_ms: row.end_ms || null,
    beside: row.beside ?? row.id,
    chosen_at: row.chosen_at ?? 0,
    uid: row.uid ?? '',
  };
  const names = Object.keys(columns);
  return {
    sql: `INSERT OR REPLACE INTO activities (${names.join(', ')}) VALUES (${names.map(() => '?').join(', ')})`,
    values: Object.values(columns),
  };
}

/** Changes only the given columns, and leaves the cached metrics as they are. */
export async function updateImportedActivity(
  id: string,
  patch: Partial<Omit<ActivityRow, 'id' | 'synced_at'>>,
): Promise<void> {
  const changes = Object.entries(patch).filter(([, value]) => value !== undefined);
  if (!changes.length) return;
  await run(`UPDATE activities SET ${changes.map(([column]) => `${column} = ?`).join(', ')} WHERE id = ?`, [
    ...changes.map(([, value]) => value),
    id,
  ]);
}

/** Nothing in the app calls this yet. */
export const updateActivityType = (id: string, activityType: string): Promise<void> =>
  updateImportedActivity(id, { activity_type: activityType });

/** Gives a stored activity its track, so that its metrics are read again. Returns false if the activity is gone. */
export async function setActivityTrack(id: string, gpxPath: string): Promise<boolean> {
  const changed = await run('UPDATE activities SET gpx_path = ?, synced_at = ? WHERE id = ? RETURNING id', [
    gpxPath,
    phone().clock.now(),
    id,
  ]);
  return changed.length > 0;
}

/** Makes the activity's metrics be read again, because its files have gained data. */
export const forgetActivityMetrics = (id: string): Promise<unknown> =>
  run('DELETE FROM activity_metrics WHERE id = ?', [id]);

/** `syncedAt`: the activity's `synced_at` when its file was read. */
export async function saveActivityMetrics(
  id: string,
  syncedAt: number,
  json: string,
  values: Partial<Record<string, number>>,
): Promise<void> {
  await run(
    `INSERT OR REPLACE INTO activity_metrics (id, synced_at, json, ${GPX_METRIC_COLUMNS.join(', ')})
      VALUES (?, ?, ?, ${GPX_METRIC_COLUMNS.map(() => '?').join(', ')})`,
    [id, syncedAt, json, ...GPX_METRIC_COLUMNS.map((name) => Number(values[name]) || 0)],
  );
}
