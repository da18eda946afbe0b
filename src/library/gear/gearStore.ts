import { addTo } from '../../base/lists.ts';
import type { SqlStatement } from '../../phone/database.ts';
import { phone } from '../../phone/phone.ts';
import { run, runTogether } from '../store/libraryDatabase.ts';
import {
  GEAR_FIELDS,
  type Gear,
  type GearReminder,
  REMINDER_FIELDS,
  storingGear,
  storingReminder,
  toGear,
  toReminder,
} from './gearRecords.ts';

export type { Gear, GearReminder } from './gearRecords.ts';

/** A new id, which contains the time when it was made. */
export function newLocalId(prefix = 'local'): string {
  const chance = Math.random().toString(36).slice(2, 8);
  return `${prefix}_${phone().clock.now().toString(36)}_${chance}`;
}

/** New gear, or a part if it belongs to other gear. */
export function newGear(name: string, type: string, parentId: string | null = null): Gear {
  const prefix = parentId ? 'part' : type === 'Shoes' ? 'shoe' : type.toLowerCase();
  return {
    id: newLocalId(prefix),
    remoteId: null,
    parentId,
    name,
    type,
    distanceM: 0,
    timeS: 0,
    totalAt: 0,
    retired: false,
    isPrimary: false,
    updatedAt: phone().clock.now(),
    lastSyncedAt: 0,
    remoteSnapshot: '',
    deleted: false,
    startingDistanceM: 0,
    startingTimeS: 0,
    baselineAt: 0,
  };
}

/** Sorted by name, with primary gear first. */
export async function getAllGear(includeDeleted = false): Promise<Gear[]> {
  const rows = await run(
    `SELECT ${GEAR_FIELDS} FROM gear ${includeDeleted ? '' : 'WHERE deleted = 0'} ORDER BY is_primary DESC, name`,
  );
  return rows.map(toGear);
}

export async function getGearById(id: string): Promise<Gear | null> {
  const [row] = await run(`SELECT ${GEAR_FIELDS} FROM gear WHERE id = ?`, [id]);
  return row ? toGear(row) : null;
}

/** Keeps the starting totals that the user set. */
export const upsertGear = (gear: Gear): Promise<void> => runTogether([storingGear(gear)]);

/** Later than the previous edit, even if that came from a phone whose clock runs ahead. */
const EDITED = 'updated_at = max(?, updated_at + 1, last_synced_at + 1)';

/** Stores a change by the user. The next sync sends it. */
export async function editGear(
  id: string,
  { name = null, retired = null }: { name?: string | null; retired?: boolean | null },
): Promise<void> {
  await run(
    `UPDATE gear SET name = coalesce(?, name), retired = coalesce(?, retired), ${EDITED} WHERE id = ?`,
    [name, retired === null ? null : Number(retired), phone().clock.now(), id],
  );
}

/** Makes one piece of gear primary instead of those in `before`. */
export async function makePrimary(id: string, before: readonly string[]): Promise<void> {
  const now = phone().clock.now();
  const marking = (gearId: string, isPrimary: boolean): SqlStatement => ({
    sql: `UPDATE gear SET is_primary = ?, ${EDITED} WHERE id = ?`,
    values: [Number(isPrimary), now, gearId],
  });
  await runTogether([...before.map((other) => marking(other, false)), marking(id, true)]);
}

/** Marks the gear, its parts and its reminders as deleted. The next sync sends this. */
export async function softDeleteGear(id: string): Promise<void> {
  const now = phone().clock.now();
  await runTogether([
    {
      sql: `UPDATE gear SET deleted = 1, ${EDITED} WHERE id = ? OR parent_id = ?`,
      values: [now, id, id],
    },
    {
      sql: 'UPDATE gear_reminder SET deleted = 1, updated_at = max(?, updated_at + 1) WHERE gear_id = ?',
      values: [now, id],
    },
  ]);
}

/**
 * Removes gear that intervals.icu no longer has. Its row stays, marked as deleted: otherwise the user's other devices
 * would bring the gear back.
 */
export async function purgeGear(id: string): Promise<void> {
  await run(`UPDATE gear SET deleted = 1, remote_id = NULL, ${EDITED} WHERE id = ?`, [
    phone().clock.now(),
    id,
  ]);
}

/** Sets the gear's totals up to now. Later activities are added to them. */
export async function setGearBaseline(id: string, distanceKm: number, hours = 0): Promise<void> {
  const now = phone().clock.now();
  await run(
    `UPDATE gear SET starting_distance_m = ?, starting_time_s = ?, baseline_at = max(?, baseline_at + 1), ${EDITED}
      WHERE id = ?`,
    [distanceKm * 1000, hours * 3600, now, now, id],
  );
}

export async function getReminders(gearId: string, includeDeleted = false): Promise<GearReminder[]> {
  const kept = includeDeleted ? '' : 'AND deleted = 0';
  const rows = await run(
    `SELECT ${REMINDER_FIELDS} FROM gear_reminder WHERE gear_id = ? ${kept} ORDER BY rowid`,
    [gearId],
  );
  return rows.map(toReminder);
}

export const upsertReminder = (reminder: GearReminder): Promise<void> =>
  runTogether([storingReminder(reminder)]);

/** Marks the row as deleted, as for gear. */
export const purgingReminder = (id: string): SqlStatement => ({
  sql: 'UPDATE gear_reminder SET deleted = 1, updated_at = max(?, updated_at + 1) WHERE id = ?',
  values: [phone().clock.now(), id],
});

export const purgeReminder = (id: string): Promise<void> => runTogether([purgingReminder(id)]);

/** A change to a reminder that intervals.icu hasn't received yet. */
export type WaitingChange = 'snooze' | 'reset' | 'delete';

export async function noteWaiting(reminderId: string, change: WaitingChange | ''): Promise<void> {
  await run('UPDATE gear_reminder SET waiting = ? WHERE id = ?', [change, reminderId]);
}

/** The waiting changes by reminder id. */
export async function waitingReminders(): Promise<Map<string, WaitingChange>> {
  const rows = await run<{ id: string; waiting: WaitingChange }>(
    "SELECT id, waiting FROM gear_reminder WHERE waiting <> ''",
  );
  return new Map(rows.map(({ id, waiting }) => [id, waiting]));
}

/** Default gear ids by sport. */
export async function getAssignments(): Promise<Map<string, string[]>> {
  const rows = await run<{ activity_type: string; gear_id: string }>(
    'SELECT activity_type, gear_id FROM gear_assignment_multi ORDER BY rowid',
  );
  const assignments = new Map<string, string[]>();
  for (const { activity_type, gear_id } of rows) addTo(assignments, activity_type, gear_id);
  return assignments;
}

export const getDefaultGearsFor = async (sport: string): Promise<string[]> =>
  (await getAssignments()).get(sport) ?? [];

export const setAssignments = (
  sport: string,
  gearIds: readonly string[],
  editedAt = phone().clock.now(),
): Promise<void> =>
  runTogether([
    {
      // Later than the previous edit, even if that came from a phone whose clock runs ahead.
      sql: `INSERT INTO gear_assignment_edit (activity_type, edited_at) VALUES (?, ?)
        ON CONFLICT (activity_type) DO UPDATE SET edited_at = max(excluded.edited_at, edited_at + 1)`,
      values: [sport, editedAt],
    },
    { sql: 'DELETE FROM gear_assignment_multi WHERE activity_type = ?', values: [sport] },
    ...gearIds.map((id) => ({
      sql: 'INSERT OR IGNORE INTO gear_assignment_multi (activity_type, gear_id) VALUES (?, ?)',
      values: [sport, id],
    })),
  ]);
