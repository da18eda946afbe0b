import { messageOf } from '../../app/errors.ts';
import { DAY_MS, utcDay } from '../../base/calendarDays.ts';
import { addTo } from '../../base/lists.ts';
import type { SqlStatement } from '../../phone/database.ts';
import { phone } from '../../phone/phone.ts';
import { isImported } from '../../services/intervalsIds.ts';
import { LONGEST_OUTING_MS } from '../outings/recording.ts';
import { areOfTwoKinds, canonicalSportName } from '../sports/sportNames.ts';
import type { ActivityRow } from '../store/activityStore.ts';
import { startMsOf } from '../store/activityUid.ts';
import { runTogether } from '../store/libraryDatabase.ts';
import {
  crediting,
  type GearCredit,
  getGearCredits,
  SAID_BY_LOG,
  type StoredCredit,
} from './activityGear.ts';
import { setActivityGear } from './gearClient.ts';
import { withParts } from './gearParts.ts';
import { type Gear, getDefaultGearsFor, getGearById } from './gearStore.ts';
import { wornOutings } from './wornOutings.ts';

/** What is retired is no sport's default any more. */
async function defaultGearOf(sport: string): Promise<Gear[]> {
  const ids = await getDefaultGearsFor(canonicalSportName(sport));
  const gear = await Promise.all(ids.map(getGearById));
  return gear.filter((found) => found !== null && !found.deleted && !found.retired) as Gear[];
}

/** A recording that comes into the list, or tells more than before. */
export interface ComesToList {
  row: GearCredit & Pick<ActivityRow, 'activity_type' | 'uid'>;
  /** By its id and sport until now, and by those of the recordings that it takes the place of, the nearest first. */
  knownAs: readonly { id: string; sport: string }[];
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
  // What no person took off went with an activity that has come back.
  for (const credit of await getGearCredits(...(starts.length ? [utcDay(first), utcDay(last)] : [])))
    if (!credit.removed || credit.said_at !== SAID_BY_LOG) addTo(credits, credit.id, credit);
  const ofDeleted = wornOutings([...credits.values()].flat().filter(({ start_ms }) => start_ms === null));
  const statements: SqlStatement[] = [];
  const passedOn = new Set<string>();
  for (const { row, knownAs, isNew } of all) {
    const { id, activity_type, distance_m, duration_s } = row;
    const deleted = isNew ? ofDeleted.idOf(row) : undefined;
    const sources = [...knownAs, ...(deleted ? [{ id: deleted, sport: activity_type }] : [])]
      .map((one) => ({ ...one, worn: credits.get(one.id) ?? [] }))
      .filter(({ worn }) => worn.length);
    const isChosen = ({ said_at }: StoredCredit) => said_at! > SAID_BY_LOG;
    const { sport, worn } = sources.find((one) => one.worn.some(isChosen)) ??
      sources[0] ?? { sport: activity_type, worn: [] };
    for (const source of sources) if (source.id !== id) passedOn.add(source.id);
    // The default gear of what it was taken for.
    const isMistaken =
      areOfTwoKinds(sport, activity_type) && worn.every(({ said_at, in_log }) => !said_at && !in_log);
    for (const credit of worn) {
      const isSame = credit.id === id && credit.distance_m === distance_m && credit.duration_s === duration_s;
      const removed = isMistaken ? 1 : credit.removed;
      // By the later time, other phones hear of it.
      if (!isSame || removed !== credit.removed)
        statements.push(
          crediting({ ...credit, start_ms: null, ...row, assigned_at: credit.assigned_at + 1, removed }),
        );
    }
    const isOld = isImported(row) && !(isNew && (row.start_ms ?? 0) > phone().clock.now() - NEW_MS);
    // Another phone tells of its gear itself.
    if ((worn.length && !isMistaken) || isOld || (isNew && row.uid)) continue;
    const byDefault = (await defaultGearOf(activity_type)).map((gear) => gear.id);
    for (const gear_id of await withParts(byDefault, row.start_ms || startMsOf(row.date)))
      statements.push(crediting({ ...row, gear_id }));
  }
  const inList = new Set(all.map(({ row }) => row.id));
  const left = [...passedOn].filter((id) => !inList.has(id));
  return [
    ...statements,
    ...left.map((id) => ({ sql: 'DELETE FROM activity_gear_multi WHERE activity_id = ?', values: [id] })),
  ];
}

/** Credits a new activity to its sport's default gear. Nothing in the app calls this yet. */
export async function attributeMoveToGear(
  id: string,
  activity_type: string,
  distance_m: number,
  duration_s: number,
  date = '',
): Promise<void> {
  if (!id || !activity_type) return;
  const start_ms = startMsOf(date) || undefined;
  const row = { id, activity_type, distance_m: distance_m || 0, duration_s: duration_s || 0, date, start_ms };
  await runTogether(await passOnGear([{ row, knownAs: [{ id, sport: activity_type }], isNew: true }]));
}

/**
 * Sets the sport's default gear on intervals.icu. The gear's name, or null when none was set.
 * Nothing in the app calls this yet.
 */
export async function pushGearToIntervals(activityId: string, sport: string): Promise<string | null> {
  if (!activityId || !sport) return null;
  try {
    const gear = (await defaultGearOf(sport)).find(({ remoteId }) => remoteId);
    if (!gear?.remoteId) return null;
    await setActivityGear(activityId, gear.remoteId);
    return gear.name;
  } catch (error) {
    console.warn('[gear] push to intervals skipped:', messageOf(error));
    return null;
  }
}
