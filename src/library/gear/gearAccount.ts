import type { SqlStatement } from '../../phone/database.ts';
import { preference, text } from '../../phone/preferences.ts';
import { getIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import { runTogether } from '../store/libraryDatabase.ts';
import { SAID_BY_LOG } from './activityGear.ts';
import { type Gear, getAllGear } from './gearStore.ts';
import { shownBase } from './gearUsage.ts';

/** The athlete whose account the gear was last compared with. */
export const mirroredAthlete = preference('gear.mirror.athlete', text, '');

/** For gear that a log will count from zero: the total so far becomes its starting value here. */
export function keepingTotal(gear: Gear): SqlStatement {
  const { distanceM, timeS, baselineAt } = shownBase(gear);
  return {
    sql: 'UPDATE gear SET starting_distance_m = ?, starting_time_s = ?, baseline_at = ? WHERE id = ? AND ? > 0',
    values: [distanceM, timeS, baselineAt, gear.id, distanceM],
  };
}

/**
 * Unlinks the gear after a change of account. The new account doesn't know this gear, or has it under its own ids, so
 * gear that is missing there wasn't deleted there.
 */
export async function unlinkAfterAccountChange(): Promise<void> {
  const athleteId = (await getIntervalsIcuCredentials())?.athleteId;
  const before = await mirroredAthlete.get();
  if (!athleteId || athleteId === before) return;
  if (before) {
    await runTogether([
      ...(await getAllGear()).map(keepingTotal),
      // Another account's log must not undo what this one has said.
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
