import { localDate } from '../../base/calendarDays.ts';
import type { SqlStatement } from '../../phone/database.ts';
import { phone } from '../../phone/phone.ts';
import { type ActivityRow, getActivity } from '../store/activityStore.ts';
import { startMsOf } from '../store/activityUid.ts';
import { run, runTogether } from '../store/libraryDatabase.ts';
import { type Gear, getAllGear } from './gearStore.ts';
import { type GearLedgerRow, madeAt } from './gearUsage.ts';

/** Which gear was used on which activity, and so is credited with its way and time. Parts are credited with their gear. */

const someOther = (condition: string) =>
  `EXISTS (SELECT 1 FROM activity_gear_multi AS other WHERE other.activity_id = credit.activity_id AND (${condition}))`;

/** All that is told of an activity is kept. What counts is the person's own choice, else the log's, else the default. */
const IS_WORN = `credit.removed = 0 AND CASE credit.told_by
  WHEN 'log' THEN credit.in_log AND NOT ${someOther("other.told_by = 'person'")}
  WHEN 'default' THEN NOT ${someOther("other.told_by = 'person'")}
    AND (credit.in_log = 1 OR NOT ${someOther("other.told_by = 'log' AND other.in_log")})
  ELSE 1 END`;

export const getGearLedger = (): Promise<GearLedgerRow[]> =>
  run<GearLedgerRow>(
    `SELECT gear_id AS gearId, distance_m AS distanceM, time_s AS timeS, assigned_at AS assignedAt
      FROM activity_gear_multi AS credit WHERE ${IS_WORN}`,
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
  /** None where an earlier version of the app doesn't tell. */
  told_by: 'person' | 'log' | 'default' | null;
  /** 1 where the training log counts the activity for this gear; none until somebody has looked. */
  in_log: number | null;
  /** Whether it counts. */
  is_worn: number | null;
}

/** Those whose date lies between the two days. */
export const getGearCredits = (firstDay = '', lastDay = '~'): Promise<StoredCredit[]> =>
  run<StoredCredit>(
    `SELECT credit.gear_id, credit.activity_id AS id, credit.activity_date AS date, a.start_ms, a.end_ms,
        credit.distance_m, credit.time_s, credit.assigned_at, credit.removed, credit.told_by, credit.in_log,
        ${IS_WORN} AS is_worn
      FROM activity_gear_multi AS credit LEFT JOIN activities a ON a.id = credit.activity_id
      WHERE credit.activity_date BETWEEN ? AND ?`,
    [firstDay, lastDay],
  );

/** Without the parts of gear. */
export async function getActivityGears(activityId: string): Promise<string[]> {
  const rows = await run<{ gear_id: string }>(
    `SELECT gear_id FROM activity_gear_multi AS credit WHERE activity_id = ? AND ${IS_WORN}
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
  const start_ms = (await getActivity(activityId))?.start_ms || startMsOf(activityDate);
  const ids = await withParts([gear].flat(), start_ms ? localDate(start_ms) : undefined);
  const told = { id: activityId, date: activityDate, start_ms, distance_m: distanceM, duration_s: timeS };
  const credit = asCredit(told);
  await runTogether([
    leaving(activityId),
    ...ids.map((gear_id) => crediting({ ...credit, gear_id, told_by: 'person' })),
  ]);
}

/** Who changes something of an activity's gear leaves the rest as it is. */
const leaving = (activityId: string): SqlStatement => ({
  sql: `UPDATE activity_gear_multi SET told_by = 'person', assigned_at = assigned_at + 1
    WHERE rowid IN (SELECT credit.rowid FROM activity_gear_multi AS credit
      WHERE activity_id = ? AND told_by IN ('log', 'default') AND ${IS_WORN})`,
  values: [activityId],
});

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
  told_by = 'default',
  in_log = null,
}: GearCredit & Pick<StoredCredit, 'gear_id'> & Partial<StoredCredit>): SqlStatement => ({
  sql: `INSERT OR REPLACE INTO activity_gear_multi
    (activity_id, gear_id, distance_m, time_s, activity_date, assigned_at, removed, told_by, in_log)
    VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)`,
  values: [id, gear_id, distance_m, time_s, date, assigned_at, removed, told_by, in_log],
});

/**
 * A person takes gear off an activity, with its parts. The row stays with a mark: the user's other phones would bring it
 * back.
 */
export async function removeActivityGear(activityId: string, gearId: string): Promise<void> {
  const rows = `activity_gear_multi AS credit WHERE credit.activity_id = ? AND ${IS_WORN}
    AND (credit.gear_id = ? OR credit.gear_id IN (SELECT id FROM gear WHERE parent_id = ?))`;
  await runTogether([
    // What had been counted by `total_at` has it.
    {
      sql: `UPDATE gear SET distance_m = gear.distance_m - worn.distance_m, time_s = gear.time_s - worn.time_s,
          total_at = total_at + 1
        FROM (SELECT * FROM ${rows}) AS worn WHERE worn.gear_id = gear.id AND worn.assigned_at <= gear.total_at`,
      values: [activityId, gearId, gearId],
    },
    leaving(activityId),
    {
      sql: `UPDATE activity_gear_multi SET removed = 1, told_by = 'person', assigned_at = max(?, assigned_at + 1)
        WHERE rowid IN (SELECT credit.rowid FROM ${rows})`,
      values: [phone().clock.now(), activityId, gearId, gearId],
    },
  ]);
}

/** For an activity that its training log has taken back: its totals no longer count it. */
export const takingGearOff = (activityId: string): SqlStatement => ({
  sql: `UPDATE activity_gear_multi SET removed = 1, told_by = 'default', in_log = 0,
      assigned_at = assigned_at + 1
    WHERE activity_id = ? AND removed = 0`,
  values: [activityId],
});

export async function clearActivityGear(activityId: string): Promise<void> {
  for (const gearId of await getActivityGears(activityId)) await removeActivityGear(activityId, gearId);
}
