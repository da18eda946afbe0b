import type { Database, SqlStatement } from '../../phone/database.ts';

/**
 * After the loss of the database, tracks of a training log's activities had become activities of their own. They are taken
 * anew, and what the log tells of the gear's kilometres has theirs.
 */
export const droppingLogDoubles: readonly SqlStatement[] = [
  { sql: "DELETE FROM activities WHERE id GLOB 'icu_*'" },
  {
    sql: `UPDATE activity_gear_multi SET removed = 1, assigned_at = assigned_at + 1
      WHERE activity_id GLOB 'icu_*' AND removed = 0`,
  },
];

/**
 * What stands in the list and counts no metres, before a recording that does, or the other way round: hours in the gym and the
 * run within them.
 */
const HIDES_RUN_IN_TRAINING = `SELECT shown.id FROM activities AS shown JOIN activities AS other ON other.beside = shown.id
  WHERE shown.beside = '' AND other.activity_type <> shown.activity_type
    AND (shown.distance_m = 0) <> (other.distance_m = 0)`;

/**
 * What earlier versions of the app stored and no longer holds. Each step runs once, on a library that a version before its
 * own has left; a new one goes to the end with the next number. New columns need none: `schema.ts` adds them.
 */
const steps: readonly { version: number; statements: readonly SqlStatement[] }[] = [
  {
    version: 1,
    statements: [
      // What was read of the files lacks something: it holds until they are read again.
      { sql: 'UPDATE activity_metrics SET synced_at = -1' },
      // A watch's logs that looked like another outing of that day were barred: what no user has deleted, on whichever
      // phone, may come again. Other phones may have told the deletion in their own time zone.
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
      // Durations leave the pauses out now, for whatever device told of them. The true end still tells the outing.
      {
        sql: `UPDATE activities SET end_ms = max(coalesce(end_ms, 0), start_ms + duration_s * 1000), duration_s = told.moving
          FROM (SELECT id, json ->> 'movingS' AS moving, json ->> 'durationS' AS whole FROM activity_metrics
            WHERE json_valid(json)) AS told
          WHERE told.id = activities.id AND told.whole = duration_s AND told.moving > 0 AND told.moving < duration_s
            AND start_ms > 0`,
      },
      // Nor does what lies between two stretches of a track count any more.
      { sql: 'UPDATE activity_metrics SET synced_at = -1' },
    ],
  },
  {
    version: 3,
    statements: [
      ...droppingLogDoubles,
      // Two recordings of one outing stood side by side, or one had been refused.
      { sql: 'UPDATE activities SET beside = id' },
      // What the earliest versions deleted stays away by its start, which they told other phones.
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
      // Hours in the gym had taken the place of the run within them, and its shoes.
      {
        sql: `UPDATE activity_gear_multi SET removed = 1, assigned_at = assigned_at + 1
          WHERE removed = 0 AND said_at = 0
            AND activity_id IN (${HIDES_RUN_IN_TRAINING} AND shown.distance_m = 0)
            AND gear_id NOT IN (SELECT gear_id FROM gear_assignment_multi AS usual
              JOIN activities AS own ON own.activity_type = usual.activity_type WHERE own.id = activity_id)`,
      },
      { sql: `UPDATE activities SET beside = id WHERE id IN (${HIDES_RUN_IN_TRAINING})` },
      // A track that stands in its file twice had lasted twice as long. Such files lack what a device sums up.
      { sql: 'UPDATE activity_metrics SET synced_at = -1 WHERE maxSpeed = 0' },
    ],
  },
];

export async function databaseVersion(db: Database): Promise<number> {
  const [row] = await db.run<{ user_version: number }>('PRAGMA user_version');
  return row?.user_version ?? 0;
}

export async function passVersions(db: Database): Promise<void> {
  const left = await databaseVersion(db);
  for (const { version, statements } of steps) {
    if (version > left) await db.all([...statements, { sql: `PRAGMA user_version = ${version}` }]);
  }
}
