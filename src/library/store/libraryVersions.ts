import type { Database, SqlStatement } from '../../phone/database.ts';

/**
 * When the database had been lost, tracks of a training log's activities became activities of their own. They are
 * deleted here and imported again. The log's totals for gear already include their kilometres.
 */
export const droppingLogDoubles: readonly SqlStatement[] = [
  { sql: "DELETE FROM activities WHERE id GLOB 'icu_*'" },
  {
    sql: `UPDATE activity_gear_multi SET removed = 1, assigned_at = assigned_at + 1
      WHERE activity_id GLOB 'icu_*' AND removed = 0`,
  },
];

/**
 * Listed recordings without a distance that hide one with a distance, or the other way round: gym sessions, and the
 * runs during them.
 */
const HIDES_RUN_IN_TRAINING = `SELECT shown.id FROM activities AS shown JOIN activities AS other ON other.beside = shown.id
  WHERE shown.beside = '' AND other.activity_type <> shown.activity_type
    AND (shown.distance_m = 0) <> (other.distance_m = 0)`;

/** Gym sessions had replaced the runs during them, and had taken over their shoes. */
export const showingHiddenRuns: readonly SqlStatement[] = [
  {
    sql: `UPDATE activity_gear_multi SET removed = 1, assigned_at = assigned_at + 1
      WHERE removed = 0 AND said_at = 0
        AND activity_id IN (${HIDES_RUN_IN_TRAINING} AND shown.distance_m = 0)
        AND gear_id NOT IN (SELECT gear_id FROM gear_assignment_multi AS usual
          JOIN activities AS own ON own.activity_type = usual.activity_type WHERE own.id = activity_id)`,
  },
  { sql: `UPDATE activities SET beside = id WHERE id IN (${HIDES_RUN_IN_TRAINING})` },
];

/**
 * Corrects what earlier versions of the app stored. Each step runs once, on a library from a version before its own.
 * Add a new step at the end, with the next number. New columns need no step, because `schema.ts` adds them.
 */
const steps: readonly { version: number; statements: readonly SqlStatement[] }[] = [
  {
    version: 1,
    statements: [
      // The cached metrics lack something. They stay in use until the files have been read again.
      { sql: 'UPDATE activity_metrics SET synced_at = -1' },
      // Watch logs that looked like another outing of that day were blocked. They may come again, unless the user
      // deleted them on some phone. Other phones may have given the time of a deletion in their own time zone.
      {
        sql: `DELETE FROM deleted_activities WHERE id GLOB '[12][0-9]*T[0-9]*' AND length(id) = 15 AND NOT EXISTS (
          SELECT 1 FROM talvor_deleted WHERE substr(uid, -2) = substr(id, 12, 2)
            AND abs(julianday(substr(uid, -16, 10)) - julianday(substr(id, 1, 4) || '-' || substr(id, 5, 2) || '-' || substr(id, 7, 2))) <= 1)`,
      },
    ],
  },
  {
    version: 2,
    statements: [
      // Durations now leave out the pauses, whichever device they come from. The true end is kept, because it
      // identifies the outing.
      {
        sql: `UPDATE activities SET end_ms = max(coalesce(end_ms, 0), start_ms + duration_s * 1000), duration_s = cached.moving
          FROM (SELECT id, json ->> 'movingS' AS moving, json ->> 'durationS' AS whole FROM activity_metrics
            WHERE json_valid(json)) AS cached
          WHERE cached.id = activities.id AND cached.whole = duration_s AND cached.moving > 0 AND cached.moving < duration_s
            AND start_ms > 0`,
      },
      // Gaps between two stretches of a track no longer count either.
      { sql: 'UPDATE activity_metrics SET synced_at = -1' },
    ],
  },
  {
    version: 3,
    statements: [
      ...droppingLogDoubles,
      // All recordings are compared again: two of one outing had both been listed, or one had been refused.
      { sql: 'UPDATE activities SET beside = id' },
      // The earliest versions gave other phones only the start of a deleted outing. The outing stays deleted here too.
      {
        sql: `INSERT OR IGNORE INTO deleted_outings SELECT uid FROM talvor_deleted
          WHERE uid GLOB '|????-??-??T??:??'
            AND NOT EXISTS (SELECT 1 FROM deleted_outings WHERE substr(outing, 1, 16) = substr(uid, 2))
            AND NOT EXISTS (SELECT 1 FROM activities WHERE substr(date, 1, 16) = substr(uid, 2))`,
      },
    ],
  },
  {
    version: 4,
    statements: [
      ...showingHiddenRuns,
      // A track that is in its file twice had counted double. Such files lack a device's own summary.
      { sql: 'UPDATE activity_metrics SET synced_at = -1 WHERE maxSpeed = 0' },
    ],
  },
];

export async function databaseVersion(db: Database): Promise<number> {
  const [row] = await db.run<{ user_version: number }>('PRAGMA user_version');
  return row?.user_version ?? 0;
}

export async function runMigrations(db: Database): Promise<void> {
  const left = await databaseVersion(db);
  for (const { version, statements } of steps) {
    if (version > left) await db.all([...statements, { sql: `PRAGMA user_version = ${version}` }]);
  }
}
