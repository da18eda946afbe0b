import { localDate } from '../../base/calendarDays.ts';
import type { SqlStatement } from '../../phone/database.ts';
import { phone } from '../../phone/phone.ts';
import type { ActivityRow } from '../store/activityStore.ts';
import { startMsOf } from '../store/activityUid.ts';
import { run, runTogether } from '../store/libraryDatabase.ts';
import { type Gear, getAllGear } from './gearStore.ts';
import { type GearLedgerRow, madeAt } from './gearUsage.ts';

/**
 * Which gear was used on which activity, and so is credited with its way and time: what a person chose, else what the
 * training log names, else the sport's default. Parts are credited with the gear that they are mounted on.
 */

export const getGearLedger = (): Promise<GearLedgerRow[]> =>
  run<GearLedgerRow>(
    `SELECT gear_id AS gearId, distance_m AS distanceM, time_s AS timeS, assigned_at AS assignedAt
      FROM activity_gear_multi WHERE removed = 0`,
  );

/** An activity that gear is credited with; the activity itself may have been deleted since. */
export interface GearCredit {
  /** The activity's. */
  id: string;
  date: string;
  /** What the date alone doesn't tell: the instants, as far as the activity is there. */
  start_ms?: number | null;
  end_ms?: number | null;
  distance_m: number;
  time_s: number;
}

export interface StoredCredit extends GearCredit {
  gear_id: string;
  assigned_at: number;
  removed: number;
  /** 1 where a person chose it, or took it off; none where an earlier version of the app doesn't tell. */
  is_chosen: number | null;
  /** 1 where the training log counts the activity for this gear; none until somebody has looked. */
  in_log: number | null;
}

/** Those whose date lies between the two days. */
export const getGearCredits = (firstDay = '', lastDay = '~'): Promise<StoredCredit[]> =>
  run<StoredCredit>(
    `SELECT c.gear_id, c.activity_id AS id, c.activity_date AS date, a.start_ms, a.end_ms, c.distance_m, c.time_s,
        c.assigned_at, c.removed, c.is_chosen, c.in_log
      FROM activity_gear_multi c LEFT JOIN activities a ON a.id = c.activity_id
      WHERE c.activity_date BETWEEN ? AND ?`,
    [firstDay, lastDay],
  );

/** Without the parts of gear. */
export async function getActivityGears(activityId: string): Promise<string[]> {
  const rows = await run<{ gear_id: string }>(
    `SELECT gear_id FROM activity_gear_multi WHERE activity_id = ? AND removed = 0
        AND gear_id NOT IN (SELECT id FROM gear WHERE parent_id <> '') ORDER BY rowid`,
    [activityId],
  );
  return rows.map(({ gear_id }) => gear_id);
}

/** Nothing in the app calls this yet. */
export const isActivityTagged = async (activityId: string): Promise<boolean> =>
  (await getActivityGears(activityId)).length > 0;

/** What is mounted on gear and was added by `day`. */
export const partsOf = (all: readonly Gear[], gearId: string, day: string): Gear[] =>
  all.filter(
    ({ id, parentId, retired, deleted }) =>
      parentId === gearId && !retired && !deleted && localDate(madeAt(id)) <= day,
  );

/** With the parts that an activity of that day wears: a new one, whenever it was, all that are there now. */
export async function withParts(gearIds: readonly string[], day = '~'): Promise<string[]> {
  const all = await getAllGear();
  return gearIds.flatMap((id) => [id, ...partsOf(all, id, day).map((part) => part.id)]);
}

/** A person credits an activity to one gear or to several, to all or to none of them. */
export async function recordActivityGear(
  activityId: string,
  gear: string | readonly string[],
  distanceM: number,
  timeS: number,
  activityDate = '',
): Promise<void> {
  const startMs = startMsOf(activityDate);
  const ids = await withParts([gear].flat(), startMs ? localDate(startMs) : undefined);
  const credit = { id: activityId, date: activityDate, distance_m: distanceM, time_s: timeS };
  await runTogether(ids.map((gear_id) => crediting({ ...credit, gear_id, is_chosen: 1 })));
}

export type WornRow = Pick<ActivityRow, 'id' | 'date' | 'start_ms' | 'end_ms' | 'distance_m' | 'duration_s'>;

/** The activity as a credit has it: with an instant, which outlives the activity and is the same in every time zone. */
export const asCredit = ({ id, date, start_ms, end_ms, distance_m, duration_s }: WornRow): GearCredit => ({
  id,
  date: start_ms ? new Date(start_ms).toISOString() : date,
  start_ms,
  end_ms,
  distance_m,
  time_s: duration_s,
});

export const crediting = ({
  id,
  gear_id,
  distance_m,
  time_s,
  date,
  assigned_at = phone().clock.now(),
  removed = 0,
  is_chosen = 0,
  in_log = null,
}: GearCredit & Pick<StoredCredit, 'gear_id'> & Partial<StoredCredit>): SqlStatement => ({
  sql: `INSERT OR REPLACE INTO activity_gear_multi
    (activity_id, gear_id, distance_m, time_s, activity_date, assigned_at, removed, is_chosen, in_log)
    VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)`,
  values: [id, gear_id, distance_m, time_s, date, assigned_at, removed, is_chosen, in_log],
});

/**
 * A person takes gear off an activity, with its parts. The row stays with a mark: the user's other phones would bring it
 * back.
 */
export async function removeActivityGear(activityId: string, gearId: string): Promise<void> {
  const rows = `activity_gear_multi AS credit WHERE credit.activity_id = ? AND credit.removed = 0
    AND (credit.gear_id = ? OR credit.gear_id IN (SELECT id FROM gear WHERE parent_id = ?))`;
  await runTogether([
    // What had been counted by `total_at` has it.
    {
      sql: `UPDATE gear SET distance_m = gear.distance_m - worn.distance_m, time_s = gear.time_s - worn.time_s,
          total_at = total_at + 1
        FROM (SELECT * FROM ${rows}) AS worn WHERE worn.gear_id = gear.id AND worn.assigned_at <= gear.total_at`,
      values: [activityId, gearId, gearId],
    },
    {
      sql: `UPDATE activity_gear_multi SET removed = 1, is_chosen = 1, assigned_at = max(?, assigned_at + 1)
        WHERE rowid IN (SELECT credit.rowid FROM ${rows})`,
      values: [phone().clock.now(), activityId, gearId, gearId],
    },
  ]);
}

/** For an activity that its training log has taken back: its totals no longer count it. */
export const takingGearOff = (activityId: string): SqlStatement => ({
  sql: `UPDATE activity_gear_multi SET removed = 1, is_chosen = 0, in_log = 0, assigned_at = assigned_at + 1
    WHERE activity_id = ? AND removed = 0`,
  values: [activityId],
});

export async function clearActivityGear(activityId: string): Promise<void> {
  for (const gearId of await getActivityGears(activityId)) await removeActivityGear(activityId, gearId);
}
