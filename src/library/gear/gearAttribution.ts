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
import { creditedOutings } from './creditedOutings.ts';
import { setActivityGear } from './gearClient.ts';
import { withParts } from './gearParts.ts';
import { type Gear, getDefaultGearsFor, getGearById } from './gearStore.ts';

/** The sport's default gear that is still in use. */
async function defaultGearOf(sport: string): Promise<Gear[]> {
  const ids = await getDefaultGearsFor(canonicalSportName(sport));
  const gear = await Promise.all(ids.map(getGearById));
  return gear.filter((found) => found !== null && !found.deleted && !found.retired) as Gear[];
}

/** A recording that enters the list, or whose data has grown. */
export interface ListedRecording {
  row: GearCredit & Pick<ActivityRow, 'activity_type' | 'uid'>;
  /** Its previous id and sport, then those of the recordings that it replaces, the closest first. */
  predecessors: readonly { id: string; sport: string }[];
  /** The library didn't have it before. */
  isNew: boolean;
}

/** A training log may deliver ten years of activities at once. Today's default gear gets only the recent ones. */
const NEW_MS = 90 * DAY_MS;

/**
 * Gear is credited with the recording in the list. That recording takes over the gear of those it replaces, or of the
 * same outing if it was deleted and has come back, with its own kilometres. New outings get their sport's default gear.
 * Never fails, so that it can't make an import fail.
 */
export async function transferGear(all: readonly ListedRecording[]): Promise<SqlStatement[]> {
  try {
    return await transferAll(all);
  } catch (error) {
    console.warn('[gear] local attribution skipped:', messageOf(error));
    return [];
  }
}

async function transferAll(all: readonly ListedRecording[]): Promise<SqlStatement[]> {
  const starts = all.map(({ row }) => row.start_ms || 0).filter(Boolean);
  if (!all.length) return [];
  const [first, last] = [Math.min(...starts) - LONGEST_OUTING_MS, Math.max(...starts) + LONGEST_OUTING_MS];
  const credits = new Map<string, StoredCredit[]>();
  // If the log removed gear together with its activity, that doesn't count once the activity is back.
  for (const credit of await getGearCredits(...(starts.length ? [utcDay(first), utcDay(last)] : [])))
    if (!credit.removed || credit.said_at !== SAID_BY_LOG) addTo(credits, credit.id, credit);
  const ofDeleted = creditedOutings([...credits.values()].flat().filter(({ start_ms }) => start_ms === null));
  const statements: SqlStatement[] = [];
  const transferred = new Set<string>();
  for (const { row, predecessors, isNew } of all) {
    const { id, activity_type, distance_m, duration_s } = row;
    const deleted = isNew ? ofDeleted.idOf(row) : undefined;
    const sources = [...predecessors, ...(deleted ? [{ id: deleted, sport: activity_type }] : [])]
      .map((one) => ({ ...one, credited: credits.get(one.id) ?? [] }))
      .filter(({ credited }) => credited.length);
    const isChosen = ({ said_at }: StoredCredit) => said_at! > SAID_BY_LOG;
    const { sport, credited } = sources.find((one) => one.credited.some(isChosen)) ??
      sources[0] ?? { sport: activity_type, credited: [] };
    for (const source of sources) if (source.id !== id) transferred.add(source.id);
    // It has only the default gear of the sport that it was mistaken for.
    const isMistaken =
      areOfTwoKinds(sport, activity_type) && credited.every(({ said_at, in_log }) => !said_at && !in_log);
    for (const credit of credited) {
      const isSame = credit.id === id && credit.distance_m === distance_m && credit.duration_s === duration_s;
      const removed = isMistaken ? 1 : credit.removed;
      // With the later time, other phones adopt the change.
      if (!isSame || removed !== credit.removed)
        statements.push(
          crediting({ ...credit, start_ms: null, ...row, assigned_at: credit.assigned_at + 1, removed }),
        );
    }
    const isOld = isImported(row) && !(isNew && (row.start_ms ?? 0) > phone().clock.now() - NEW_MS);
    // Another phone sends the gear of its activities itself.
    if ((credited.length && !isMistaken) || isOld || (isNew && row.uid)) continue;
    const byDefault = (await defaultGearOf(activity_type)).map((gear) => gear.id);
    for (const gear_id of await withParts(byDefault, row.start_ms || startMsOf(row.date)))
      statements.push(crediting({ ...row, gear_id }));
  }
  const inList = new Set(all.map(({ row }) => row.id));
  const left = [...transferred].filter((id) => !inList.has(id));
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
  await runTogether(await transferGear([{ row, predecessors: [{ id, sport: activity_type }], isNew: true }]));
}

/**
 * Sets the sport's default gear on intervals.icu. Returns the gear's name, or null if none was set.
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
