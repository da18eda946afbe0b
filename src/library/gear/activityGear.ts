import type { SqlStatement } from '../../phone/database.ts';
import { phone } from '../../phone/phone.ts';
import { run, runTogether } from '../store/libraryDatabase.ts';
import type { GearLedgerRow } from './gearUsage.ts';

/** Which gear was used on which activity, and so is credited with its way and time. */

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
}

/** Those whose date lies between the two days. */
export const getGearCredits = (firstDay = '', lastDay = '~'): Promise<StoredCredit[]> =>
  run<StoredCredit>(
    `SELECT c.gear_id, c.activity_id AS id, c.activity_date AS date, a.start_ms, a.end_ms, c.distance_m, c.time_s,
        c.assigned_at, c.removed
      FROM activity_gear_multi c LEFT JOIN activities a ON a.id = c.activity_id
      WHERE c.activity_date BETWEEN ? AND ?`,
    [firstDay, lastDay],
  );

export async function getActivityGears(activityId: string): Promise<string[]> {
  const rows = await run<{ gear_id: string }>(
    'SELECT gear_id FROM activity_gear_multi WHERE activity_id = ? AND removed = 0 ORDER BY rowid',
    [activityId],
  );
  return rows.map(({ gear_id }) => gear_id);
}

/** Also where the user has taken it all off again. */
export const hadGear = async (activityId: string): Promise<boolean> =>
  (await run('SELECT 1 FROM activity_gear_multi WHERE activity_id = ?', [activityId])).length > 0;

export const isActivityTagged = async (activityId: string): Promise<boolean> =>
  (await getActivityGears(activityId)).length > 0;

/** Credits an activity to one gear or to several, to all or to none of them. */
export const recordActivityGear = (
  activityId: string,
  gear: string | readonly string[],
  distanceM: number,
  timeS: number,
  activityDate = '',
): Promise<void> =>
  runTogether(
    [gear].flat().map((gearId) => creditingActivity(activityId, gearId, distanceM, timeS, activityDate)),
  );

export const creditingActivity = (
  activityId: string,
  gearId: string,
  distanceM: number,
  timeS: number,
  activityDate: string,
): SqlStatement => ({
  sql: `INSERT OR REPLACE INTO activity_gear_multi
    (activity_id, gear_id, distance_m, time_s, activity_date, assigned_at) VALUES (?, ?, ?, ?, ?, ?)`,
  values: [activityId, gearId, distanceM, timeS, activityDate, phone().clock.now()],
});

/** The row stays with a mark: the user's other phones would bring it back. */
export async function removeActivityGear(activityId: string, gearId: string): Promise<void> {
  await run(
    `UPDATE activity_gear_multi SET removed = 1, assigned_at = max(?, assigned_at + 1)
      WHERE activity_id = ? AND gear_id = ?`,
    [phone().clock.now(), activityId, gearId],
  );
}

export async function clearActivityGear(activityId: string): Promise<void> {
  for (const gearId of await getActivityGears(activityId)) await removeActivityGear(activityId, gearId);
}

export const movingActivityGear = (from: string, to: string): SqlStatement[] => [
  {
    sql: `DELETE FROM activity_gear_multi WHERE activity_id = ?
      AND EXISTS (SELECT 1 FROM activity_gear_multi WHERE activity_id = ?)`,
    values: [to, from],
  },
  { sql: 'UPDATE activity_gear_multi SET activity_id = ? WHERE activity_id = ?', values: [to, from] },
];

/** Gear that was credited with one activity counts for another one instead of what that had. */
export const moveActivityGear = (from: string, to: string): Promise<void> =>
  runTogether(movingActivityGear(from, to));
