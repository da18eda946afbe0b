import { messageOf } from '../../app/errors.ts';
import { utcDay } from '../../base/calendarDays.ts';
import type { SqlStatement } from '../../phone/database.ts';
import { LONGEST_OUTING_MS } from '../outings/sameOuting.ts';
import { canonicalSportName } from '../sports/sportNames.ts';
import { type ActivityRow, getActivity } from '../store/activityStore.ts';
import { startMsOf } from '../store/activityUid.ts';
import { runTogether } from '../store/libraryDatabase.ts';
import { crediting, type GearCredit, getGearCredits, movingActivityGear, withParts } from './activityGear.ts';
import { setActivityGear } from './gearClient.ts';
import { type Gear, getDefaultGearsFor, getGearById } from './gearStore.ts';
import { wornOutings } from './wornOutings.ts';

/** What is retired is no sport's default any more. */
async function defaultGearOf(sport: string): Promise<Gear[]> {
  const ids = await getDefaultGearsFor(canonicalSportName(sport));
  const gear = await Promise.all(ids.map(getGearById));
  return gear.filter((found) => found !== null && !found.deleted && !found.retired) as Gear[];
}

/** The ids of all that a new activity of that sport wears, unless somebody says otherwise. */
export const gearWornBy = async (sport: string): Promise<string[]> =>
  withParts((await defaultGearOf(sport)).map(({ id }) => id));

type Move = Pick<ActivityRow, 'id' | 'date' | 'duration_s' | 'distance_m' | 'activity_type'>;

/** What gear is credited with at about the time of these activities. */
async function creditsAround(moves: readonly Move[]): Promise<GearCredit[]> {
  const starts = moves.map(({ date }) => startMsOf(date)).filter(Boolean);
  const [first, last] = [Math.min(...starts) - LONGEST_OUTING_MS, Math.max(...starts) + LONGEST_OUTING_MS];
  const credits = starts.length ? await getGearCredits(utcDay(first), utcDay(last)) : [];
  return credits.filter(({ removed }) => !removed);
}

/**
 * Credits new activities to the default gear of their sports. One that comes back after its deletion, or from another
 * device, has its gear, and its kilometres are counted. Never fails, so that no import does.
 */
export async function attributeMoves(moves: readonly Move[]): Promise<void> {
  try {
    const sports = [...new Set(moves.map((move) => move.activity_type))].filter(Boolean);
    const gear = new Map(
      await Promise.all(sports.map(async (sport) => [sport, await gearWornBy(sport)] as const)),
    );
    const worn = wornOutings(await creditsAround(moves));
    const statements: SqlStatement[] = [];
    for (const { id, date, duration_s, distance_m, activity_type } of moves) {
      const credit = { id, date, distance_m: distance_m || 0, time_s: duration_s || 0 };
      const known = worn.idOf(credit);
      if (known === id || !id) continue;
      if (known !== undefined) {
        if (!(await getActivity(known))) statements.push(...movingActivityGear(known, id));
        continue;
      }
      for (const gear_id of gear.get(activity_type) ?? []) statements.push(crediting({ ...credit, gear_id }));
    }
    await runTogether(statements);
  } catch (error) {
    console.warn('[gear] local attribution skipped:', messageOf(error));
  }
}

/** Nothing in the app calls this yet. */
export const attributeMoveToGear = (
  id: string,
  activity_type: string,
  distance_m: number,
  duration_s: number,
  date = '',
): Promise<void> => attributeMoves([{ id, date, duration_s, distance_m, activity_type }]);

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
