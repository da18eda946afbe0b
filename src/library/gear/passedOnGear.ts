import { messageOf } from '../../app/errors.ts';
import { DAY_MS, utcDay } from '../../base/calendarDays.ts';
import { addTo } from '../../base/lists.ts';
import type { SqlStatement } from '../../phone/database.ts';
import { phone } from '../../phone/phone.ts';
import { isImported } from '../../services/intervalsIds.ts';
import { LONGEST_OUTING_MS } from '../outings/sameOuting.ts';
import type { ActivityRow } from '../store/activityStore.ts';
import { asCredit, crediting, getGearCredits, type StoredCredit } from './activityGear.ts';
import { gearWornBy } from './gearAttribution.ts';
import { wornOutings } from './wornOutings.ts';

/** A recording that comes into the list, or tells more than before. */
export interface ComesToList {
  row: ActivityRow;
  /** Ids of the recordings that it takes the place of, the nearest first. */
  insteadOf: readonly string[];
  /** The library didn't have it. */
  isNew: boolean;
}

/** A training log tells ten years at once. What is older was worn by the gear of its time. */
const NEW_MS = 90 * DAY_MS;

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
  // What no person took off may have gone with the activity.
  for (const credit of await getGearCredits(...(starts.length ? [utcDay(first), utcDay(last)] : [])))
    if (!credit.removed || credit.is_chosen !== 0) addTo(credits, credit.id, credit);
  const ofDeleted = wornOutings([...credits.values()].flat().filter(({ start_ms }) => start_ms === null));
  const defaults = new Map<string, string[]>();
  const statements: SqlStatement[] = [];
  const passedOn = new Set<string>();
  for (const { row, insteadOf, isNew } of all) {
    const { id, activity_type, distance_m, duration_s } = row;
    const figures = asCredit(row);
    const deleted = isNew ? ofDeleted.idOf(figures) : undefined;
    const sources = [id, ...insteadOf, ...(deleted ? [deleted] : [])];
    const worn = credits.get(sources.find((source) => credits.has(source)) ?? '');
    for (const source of sources) if (source !== id && credits.has(source)) passedOn.add(source);
    for (const credit of worn ?? []) {
      const isSame = credit.id === id && credit.distance_m === distance_m && credit.time_s === duration_s;
      // By the later time, other phones hear of it.
      if (!isSame) statements.push(crediting({ ...credit, ...figures, assigned_at: credit.assigned_at + 1 }));
    }
    const isOld = isImported(row) && !(isNew && (row.start_ms ?? 0) > phone().clock.now() - NEW_MS);
    // Another phone tells of its gear itself.
    if (worn || isOld || (isNew && row.uid)) continue;
    if (!defaults.has(activity_type)) defaults.set(activity_type, await gearWornBy(activity_type));
    for (const gear_id of defaults.get(activity_type)!) statements.push(crediting({ ...figures, gear_id }));
  }
  const inList = new Set(all.map(({ row }) => row.id));
  const left = [...passedOn].filter((id) => !inList.has(id));
  return [
    ...statements,
    ...left.map((id) => ({ sql: 'DELETE FROM activity_gear_multi WHERE activity_id = ?', values: [id] })),
  ];
}
