import { preference, text } from '../../phone/preferences.ts';
import { getIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import { runTogether } from '../store/libraryDatabase.ts';

/** The athlete with whose account the gear was last compared. */
export const mirroredAthlete = preference('gear.mirror.athlete', text, '');

/** Another account has never heard of the gear here: what it lacks was not deleted there. */
export async function beginWithAccount(): Promise<void> {
  const athleteId = (await getIntervalsIcuCredentials())?.athleteId;
  const before = await mirroredAthlete.get();
  if (!athleteId || athleteId === before) return;
  if (before) {
    await runTogether([
      { sql: 'UPDATE activity_gear_multi SET in_log = NULL' },
      { sql: "UPDATE gear SET remote_id = NULL, remote_snapshot = '' WHERE deleted = 0" },
      { sql: "UPDATE gear_reminder SET remote_id = NULL, waiting = '' WHERE deleted = 0" },
    ]);
  }
  await mirroredAthlete.set(athleteId);
}
