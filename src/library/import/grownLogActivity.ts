import { phone } from '../../phone/phone.ts';
import { activityFileStem } from '../files/activityFiles.ts';
import { UNSPECIFIED } from '../sports/sportNames.ts';
import type { ActivityRow } from '../store/activityStore.ts';
import { getDb, runTogether } from '../store/libraryDatabase.ts';
import { replaceRecording, replacingFigures } from '../store/replacement.ts';
import { fetchTrack } from './trackBackfill.ts';

const LEAST_MORE_S = 60;

/** Whether the training log has more of an activity now: what was sent to it may have been cut, and was sent again. */
export const hasGrown = (stored: ActivityRow, remote: ActivityRow): boolean =>
  remote.duration_s - stored.duration_s >= LEAST_MORE_S && remote.distance_m >= stored.distance_m;

/** Takes its figures together with its track. Where that doesn't come, the next import tries again. */
export async function takeGrown(stored: ActivityRow, remote: ActivityRow): Promise<void> {
  const figures = {
    ...remote,
    synced_at: Math.max(phone().clock.now(), stored.synced_at + 1),
    activity_type: remote.activity_type === UNSPECIFIED ? stored.activity_type : remote.activity_type,
    energy_kcal: remote.energy_kcal || stored.energy_kcal,
  };
  const gpx = stored.gpx_path ? await fetchTrack(stored) : 'none';
  if (gpx === 'none') await runTogether(replacingFigures(figures));
  else if (gpx)
    await replaceRecording(await getDb(), `${activityFileStem(stored.id)}.gpx`, figures, {
      '.gpx': new TextEncoder().encode(gpx),
    });
}
