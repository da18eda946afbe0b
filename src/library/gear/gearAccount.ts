import type { SqlStatement } from '../../phone/database.ts';
import { preference, text } from '../../phone/preferences.ts';
import { getIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import { runTogether } from '../store/libraryDatabase.ts';
import { SAID_BY_LOG } from './activityGear.ts';
import { type Gear, getAllGear } from './gearStore.ts';
import { shownBase } from './gearUsage.ts';

/** The athlete with whose account the gear was last compared. */
export const mirroredAthlete = preference('gear.mirror.athlete', text, '');

/** For gear that the log is yet to hear of, and to count from nothing: what it has done so far is where it goes on here. */
export function goingOn(gear: Gear): SqlStatement {
  const { distanceM, timeS, baselineAt } = shownBase(gear);
  return {
    sql: 'UPDATE gear SET starting_distance_m = ?, starting_time_s = ?, baseline_at = ? WHERE id = ? AND ? > 0',
    values: [distanceM, timeS, baselineAt, gear.id, distanceM],
  };
}

/** Another account has never heard of the gear here, or knows it as its own: what it lacks was not deleted there. */
export async function beginWithAccount(): Promise<void> {
  const athleteId = (await getIntervalsIcuCredentials())?.athleteId;
  const before = await mirroredAthlete.get();
  if (!athleteId || athleteId === before) return;
  if (before) {
    await runTogether([
      ...(await getAllGear()).map(goingOn),
      // Another log can't take back what this one has said.
      {
        sql: `UPDATE activity_gear_multi SET said_at = ${SAID_BY_LOG + 1}
          WHERE removed = 0 AND max(said_at, in_log IS 1) = ${SAID_BY_LOG}`,
      },
      { sql: 'UPDATE activity_gear_multi SET in_log = NULL' },
      { sql: "UPDATE gear SET remote_id = NULL, remote_snapshot = '' WHERE deleted = 0" },
      { sql: "UPDATE gear_reminder SET remote_id = NULL, waiting = '' WHERE deleted = 0" },
    ]);
  }
  await mirroredAthlete.set(athleteId);
}
