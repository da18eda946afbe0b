import { messageOf } from '../../app/errors.ts';
import { canonicalSportName } from '../sports/sportNames.ts';
import type { ActivityRow } from '../store/activityStore.ts';
import { runTogether } from '../store/libraryDatabase.ts';
import { creditingActivity, isActivityTagged } from './activityGear.ts';
import { setActivityGear } from './gearClient.ts';
import { type Gear, getDefaultGearsFor, getGearById } from './gearStore.ts';

async function defaultGearOf(sport: string): Promise<Gear[]> {
  const ids = await getDefaultGearsFor(canonicalSportName(sport));
  const gear = await Promise.all(ids.map(getGearById));
  return gear.filter((found) => found !== null && !found.deleted) as Gear[];
}

type Move = Pick<ActivityRow, 'id' | 'date' | 'duration_s' | 'distance_m' | 'activity_type'>;

/**
 * Credits new activities to the default gear of their sports. One that comes back after its deletion has its gear, and
 * its kilometres are counted. Never fails, so that no import does.
 */
export async function attributeMoves(moves: readonly Move[]): Promise<void> {
  try {
    const sports = [...new Set(moves.map((move) => move.activity_type))].filter(Boolean);
    const gear = new Map(
      await Promise.all(sports.map(async (sport) => [sport, await defaultGearOf(sport)] as const)),
    );
    const credits = moves.map(async ({ id, date, duration_s, distance_m, activity_type }) => {
      const worn = gear.get(activity_type) ?? [];
      if (!id || !worn.length || (await isActivityTagged(id))) return [];
      return worn.map((one) => creditingActivity(id, one.id, distance_m || 0, duration_s || 0, date));
    });
    await runTogether((await Promise.all(credits)).flat());
  } catch (error) {
    console.warn('[gear] local attribution skipped:', messageOf(error));
  }
}

export const attributeMoveToGear = (
  id: string,
  activity_type: string,
  distance_m: number,
  duration_s: number,
  date = '',
): Promise<void> => attributeMoves([{ id, date, duration_s, distance_m, activity_type }]);

/** Sets the sport's default gear on intervals.icu. The gear's name, or null when none was set. */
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
