import { DAY_MS } from '../../base/calendarDays.ts';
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

/** Read aside, soon after the start: more follows from it than the list shows. */
export const READ_SOON = -2;

const DIGITS = '0123456789abcdefghijklmnopqrstuvwxyz';
/** When gear was entered, in milliseconds: its id tells it in eight such digits, as "part_mp1x2y3z_a1b2c3". */
const enteredAt = (id: string): string =>
  [0, 1, 2, 3, 4, 5, 6, 7]
    .map(
      (at) => `(instr('${DIGITS}', substr(${id}, instr(${id}, '_') + ${at + 1}, 1)) - 1) * ${36 ** (7 - at)}`,
    )
    .join(' + ');
const HAS_TIME = "GLOB '[a-z]*_????????_*'";

/** In the list, before a recording that told another sport. */
const HIDES_OTHER_SPORT = `SELECT shown.id FROM activities AS shown JOIN activities AS other ON other.beside = shown.id
  WHERE shown.beside = '' AND other.activity_type <> shown.activity_type`;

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
      // Rides from before a part was mounted had worn it, where no person said so. Dates may lack their zone: within a day, the
      // ride stays.
      {
        sql: `UPDATE activity_gear_multi AS credit SET removed = 1, assigned_at = assigned_at + 1
          WHERE removed = 0 AND said_at <= 1 AND gear_id ${HAS_TIME} AND EXISTS (
            SELECT 1 FROM gear AS part JOIN gear AS owner ON owner.id = part.parent_id
            WHERE part.id = credit.gear_id
              AND ${enteredAt('part.id')} > unixepoch(credit.activity_date) * 1000 + ${DAY_MS}
              AND (owner.id NOT ${HAS_TIME} OR ${enteredAt('part.id')} - (${enteredAt('owner.id')}) >= ${DAY_MS}))`,
      },
      // Hours in the gym had taken the place of the run within them, and its shoes.
      {
        sql: `UPDATE activity_gear_multi SET removed = 1, assigned_at = assigned_at + 1
          WHERE removed = 0 AND said_at = 0
            AND activity_id IN (${HIDES_OTHER_SPORT} AND shown.distance_m = 0 AND other.distance_m > 0)
            AND gear_id NOT IN (SELECT gear_id FROM gear_assignment_multi AS usual
              JOIN activities AS own ON own.activity_type = usual.activity_type WHERE own.id = activity_id)`,
      },
      { sql: `UPDATE activities SET beside = id WHERE id IN (${HIDES_OTHER_SPORT})` },
      // A track that stood in its file twice had made the ride twice as long. Such files lack what a device sums up.
      {
        sql: `UPDATE activity_metrics SET synced_at = ${READ_SOON}
          WHERE json_valid(json) AND coalesce(json ->> 'maxSpeedMh', 0) = 0
            AND id IN (SELECT id FROM activities WHERE gpx_path <> '' AND id NOT GLOB 'icu:*')`,
      },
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
