import { messageOf } from '../../app/errors.ts';
import { utcDay } from '../../base/calendarDays.ts';
import { addTo } from '../../base/lists.ts';
import type { SqlStatement } from '../../phone/database.ts';
import { isImported } from '../../services/intervalsIds.ts';
import { LONGEST_OUTING_MS } from '../outings/sameOuting.ts';
import type { ActivityRow } from '../store/activityStore.ts';
import { creditingActivity, getGearCredits, type StoredCredit } from './activityGear.ts';
import { defaultGearOf } from './gearAttribution.ts';
import { wornOutings } from './wornOutings.ts';

/** A recording that comes into the list, or tells more than before. */
export interface ComesToList {
  row: ActivityRow;
  /** Ids of the recordings that it takes the place of, the nearest first. */
  insteadOf: readonly string[];
  /** The library didn't have it. */
  isNew: boolean;
}

/**
 * Gear wears the recording in the list: that one takes over what was worn by those that gave way to it, or by an outing that
 * was deleted and is told again, with its own kilometres. New outings wear their sport's default gear. Never fails, so that
 * no import does.
 */
export async function passOnGear(all: readonly ComesToList[]): Promise<SqlStatement[]> {
  try {
    return await passOn(all);
  } catch (error) {
    console.warn('[gear] local attribution skipped:', messageOf(error));
    return [];
  }
}

async function passOn(all: readonly ComesToList[]): Promise<SqlStatement[]> {
  const starts = all.map(({ row }) => row.start_ms || 0).filter(Boolean);
  if (!all.length) return [];
  const [first, last] = [Math.min(...starts) - LONGEST_OUTING_MS, Math.max(...starts) + LONGEST_OUTING_MS];
  const credits = new Map<string, StoredCredit[]>();
  for (const credit of await getGearCredits(...(starts.length ? [utcDay(first), utcDay(last)] : [])))
    addTo(credits, credit.id, credit);
  const ofDeleted = wornOutings([...credits.values()].flat().filter(({ start_ms }) => start_ms === null));
  const defaults = new Map<string, string[]>();
  const statements: SqlStatement[] = [];
  const passedOn = new Set<string>();
  for (const { row, insteadOf, isNew } of all) {
    const { id, date, activity_type, distance_m, duration_s } = row;
    const deleted = isNew ? ofDeleted.idOf({ id, date, distance_m, time_s: duration_s }) : undefined;
    const sources = [id, ...insteadOf, ...(deleted ? [deleted] : [])];
    const worn = credits.get(sources.find((source) => credits.has(source)) ?? '');
    for (const source of sources) if (source !== id && credits.has(source)) passedOn.add(source);
    for (const credit of worn ?? []) {
      const isSame = credit.id === id && credit.distance_m === distance_m && credit.time_s === duration_s;
      if (!isSame) statements.push(crediting(row, credit));
    }
    // The log's own totals have what it told; another phone tells of its gear itself.
    if (worn || isImported(row) || (isNew && row.uid)) continue;
    if (!defaults.has(activity_type))
      defaults.set(
        activity_type,
        (await defaultGearOf(activity_type)).map((gear) => gear.id),
      );
    for (const gearId of defaults.get(activity_type)!)
      statements.push(creditingActivity(id, gearId, distance_m, duration_s, date));
  }
  const inList = new Set(all.map(({ row }) => row.id));
  const left = [...passedOn].filter((id) => !inList.has(id));
  return [
    ...statements,
    ...left.map((id) => ({ sql: 'DELETE FROM activity_gear_multi WHERE activity_id = ?', values: [id] })),
  ];
}

/** By the later time, other phones hear of it. */
const crediting = (
  { id, distance_m, duration_s, date }: ActivityRow,
  { gear_id, assigned_at, removed }: StoredCredit,
): SqlStatement => ({
  sql: `INSERT OR REPLACE INTO activity_gear_multi
    (activity_id, gear_id, distance_m, time_s, activity_date, assigned_at, removed) VALUES (?, ?, ?, ?, ?, ?, ?)`,
  values: [id, gear_id, distance_m, duration_s, date, assigned_at + 1, removed],
});
