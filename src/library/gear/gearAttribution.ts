import { messageOf } from '../../app/errors.ts';
import { canonicalSportName } from '../sports/sportNames.ts';
import { setActivityGear } from './gearClient.ts';
import {
  type Gear,
  getDefaultGearsFor,
  getGearById,
  isActivityTagged,
  recordActivityGear,
} from './gearStore.ts';

async function defaultGearOf(sport: string): Promise<Gear[]> {
  const ids = await getDefaultGearsFor(canonicalSportName(sport));
  const gear = await Promise.all(ids.map(getGearById));
  return gear.filter((found) => found !== null && !found.deleted) as Gear[];
}

/**
 * Credits a new activity to its sport's default gear. One that comes back after its deletion has its gear, and
 * its kilometres are counted. Never fails, so that no import does.
 */
export async function attributeMoveToGear(
  activityId: string,
  sport: string,
  distanceM: number,
  durationS: number,
  date = '',
): Promise<void> {
  if (!activityId || !sport) return;
  try {
    if (await isActivityTagged(activityId)) return;
    const gear = (await defaultGearOf(sport)).map(({ id }) => id);
    if (gear.length) await recordActivityGear(activityId, gear, distanceM || 0, durationS || 0, date);
  } catch (error) {
    console.warn('[gear] local attribution skipped:', messageOf(error));
  }
}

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
