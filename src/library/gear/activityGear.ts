import type { SqlStatement } from '../../phone/database.ts';
import { phone } from '../../phone/phone.ts';
import { getActivity } from '../store/activityStore.ts';
import { startMsOf } from '../store/activityUid.ts';
import { run, runTogether } from '../store/libraryDatabase.ts';
import { withParts } from './gearParts.ts';
import type { GearLedgerRow } from './gearUsage.ts';

/**
 * Which gear was used for which activity. Gear is credited with the activity's distance and time, and so are its parts.
 */

/** Who said that gear was used, the weaker one first. A person's word is stored as its time, and so outranks both. */
export const SAID_BY_DEFAULT = 0;
export const SAID_BY_LOG = 1;

/** Every statement about an activity's gear is kept, and the one that ranks highest counts. */
export const IS_CREDITED = `credit.removed = 0 AND max(credit.said_at, credit.in_log IS 1) = (
  SELECT max(max(said_at, in_log IS 1)) FROM activity_gear_multi
  WHERE activity_id = credit.activity_id AND (removed = 0 OR said_at > ${SAID_BY_LOG}))`;

export const getGearLedger = (): Promise<GearLedgerRow[]> =>
  run<GearLedgerRow>(
    `SELECT gear_id AS gearId, distance_m AS distanceM, time_s AS timeS, assigned_at AS assignedAt,
        activity_date AS date
      FROM activity_gear_multi AS credit WHERE ${IS_CREDITED}`,
  );

/** An activity that gear is credited with. The activity itself may have been deleted since. */
export interface GearCredit {
  /** The activity's id. */
  id: string;
  date: string;
  /** The exact instants; missing if the activity was deleted. */
  start_ms?: number | null;
  end_ms?: number | null;
  distance_m: number;
  duration_s: number;
}

export interface StoredCredit extends GearCredit {
  gear_id: string;
  assigned_at: number;
  removed: number;
  /** When a person said so, or one of the constants above. Null in rows of an earlier version until `FILL_SAID_AT` has run. */
  said_at: number | null;
  /** 1 if the training log counts the activity for this gear; null until the log has been checked. */
  in_log: number | null;
}

/** Credits whose date lies between the two days. */
export const getGearCredits = (firstDay = '', lastDay = '~'): Promise<StoredCredit[]> =>
  run<StoredCredit>(
    `SELECT credit.gear_id, credit.activity_id AS id, credit.activity_date AS date, a.start_ms, a.end_ms,
        credit.distance_m, credit.time_s AS duration_s, credit.assigned_at, credit.removed, credit.said_at, credit.in_log
      FROM activity_gear_multi AS credit LEFT JOIN activities a ON a.id = credit.activity_id
      WHERE credit.activity_date BETWEEN ? AND ?`,
    [firstDay, lastDay],
  );

/** The gear used for an activity, without its parts. */
export async function getActivityGears(activityId: string): Promise<string[]> {
  const rows = await run<{ gear_id: string }>(
    `SELECT gear_id FROM activity_gear_multi AS credit WHERE activity_id = ? AND ${IS_CREDITED}
        AND gear_id NOT IN (SELECT id FROM gear WHERE parent_id <> '') ORDER BY rowid`,
    [activityId],
  );
  return rows.map(({ gear_id }) => gear_id);
}

/** Nothing in the app calls this yet. */
export const isActivityTagged = async (activityId: string): Promise<boolean> =>
  (await getActivityGears(activityId)).length > 0;

/** Credits the gear that a person chose with an activity. Either all of it is stored or none. */
export async function recordActivityGear(
  activityId: string,
  gear: string | readonly string[],
  distanceM: number,
  timeS: number,
  activityDate = '',
): Promise<void> {
  const start_ms = (await getActivity(activityId))?.start_ms || startMsOf(activityDate);
  const ids = await withParts([gear].flat(), start_ms);
  const credit = { id: activityId, date: activityDate, start_ms, distance_m: distanceM, duration_s: timeS };
  const { said_at, confirming } = await confirmGear(activityId);
  await runTogether([confirming, ...ids.map((gear_id) => crediting({ ...credit, gear_id, said_at }))]);
}

/** A person who changes one piece of an activity's gear confirms the rest: their word covers all of it. */
async function confirmGear(activityId: string): Promise<{ said_at: number; confirming: SqlStatement }> {
  const [last] = await run<{ said_at: number | null }>(
    'SELECT max(said_at) AS said_at FROM activity_gear_multi WHERE activity_id = ?',
    [activityId],
  );
  const said_at = Math.max(phone().clock.now(), (last?.said_at ?? 0) + 1);
  const sql = `UPDATE activity_gear_multi SET said_at = ?
    WHERE rowid IN (SELECT credit.rowid FROM activity_gear_multi AS credit WHERE activity_id = ? AND ${IS_CREDITED})`;
  return { said_at, confirming: { sql, values: [said_at, activityId] } };
}

/** Stores a credit, unless a person has decided otherwise since. */
export const crediting = ({
  id,
  gear_id,
  distance_m,
  duration_s,
  date,
  start_ms,
  assigned_at = phone().clock.now(),
  removed = 0,
  said_at = SAID_BY_DEFAULT,
  in_log = null,
}: GearCredit & Pick<StoredCredit, 'gear_id'> & Partial<StoredCredit>): SqlStatement => ({
  sql: `INSERT OR REPLACE INTO activity_gear_multi
    (activity_id, gear_id, distance_m, time_s, activity_date, assigned_at, removed, said_at, in_log)
    SELECT ?, ?, ?, ?, ?, ?, ?, ?, ?
    WHERE NOT EXISTS (SELECT 1 FROM activity_gear_multi WHERE activity_id = ? AND gear_id = ? AND said_at > ?)`,
  values: [
    id,
    gear_id,
    distance_m,
    duration_s,
    // An instant stays valid after the activity is deleted, and is the same in every time zone.
    start_ms ? new Date(start_ms).toISOString() : date,
    assigned_at,
    removed,
    said_at,
    in_log,
    id,
    gear_id,
    Math.max(SAID_BY_LOG, said_at ?? 0),
  ],
});

/**
 * Removes gear and its parts from an activity, at a person's request. The row stays, marked as removed: otherwise the
 * user's other phones would bring it back.
 */
export async function removeActivityGear(activityId: string, gearId: string): Promise<void> {
  const rows = `activity_gear_multi AS credit WHERE credit.activity_id = ? AND ${IS_CREDITED}
    AND (credit.gear_id = ? OR credit.gear_id IN (SELECT id FROM gear WHERE parent_id = ?))`;
  const { said_at, confirming } = await confirmGear(activityId);
  await runTogether([
    // The gear's total includes activities that were assigned by `total_at`.
    {
      sql: `UPDATE gear SET distance_m = gear.distance_m - credited.distance_m, time_s = gear.time_s - credited.time_s,
          total_at = total_at + 1
        FROM (SELECT * FROM ${rows}) AS credited WHERE credited.gear_id = gear.id AND credited.assigned_at <= gear.total_at`,
      values: [activityId, gearId, gearId],
    },
    confirming,
    {
      sql: `UPDATE activity_gear_multi SET removed = 1, assigned_at = max(?, assigned_at + 1)
        WHERE rowid IN (SELECT credit.rowid FROM ${rows})`,
      values: [said_at, activityId, gearId, gearId],
    },
  ]);
}

/** For an activity that was deleted in the training log. The log's totals don't count it until the log lists it again. */
export const removingGear = (activityId: string): SqlStatement => ({
  sql: `UPDATE activity_gear_multi SET removed = 1, said_at = ${SAID_BY_LOG}, in_log = 0, assigned_at = assigned_at + 1
    WHERE activity_id = ? AND removed = 0`,
  values: [activityId],
});

export async function clearActivityGear(activityId: string): Promise<void> {
  for (const gearId of await getActivityGears(activityId)) await removeActivityGear(activityId, gearId);
}
