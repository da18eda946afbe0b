import { shared } from '../../base/runs.ts';
import { fileNameOf } from '../../phone/files.ts';
import { phone } from '../../phone/phone.ts';
import { activityFileStem, fitPathForGpx, listGpxFiles, readGpxFile } from '../files/activityFiles.ts';
import { extractGpxMetadata } from '../formats/activityGpx.ts';
import { fitAscent } from '../formats/fitActivity.ts';
import { dropImportedTwins } from '../import/importedTwins.ts';
import {
  ACTIVITY_PAGE,
  getAllSyncedIds,
  isActivitySynced,
  markActivitySynced,
  rejectJunkActivity,
} from '../store/activityStore.ts';
import { keepMetrics } from './metricsCache.ts';

/**
 * Stores an activity for each track file that has none, and tells how many there were. `onPage` hears of each
 * page's worth on the way.
 */
export const adoptOrphanGpx = shared(async (onPage: () => void = () => {}): Promise<number> => {
  const [paths, ids] = await Promise.all([listGpxFiles(), getAllSyncedIds()]);
  const known = new Set([...ids, ...ids.map(activityFileStem)]);
  let count = 0;
  for (const path of paths) {
    const id = fileNameOf(path).slice(0, -'.gpx'.length);
    if (!id || known.has(id)) continue;
    if (!(await adopt(id, path).catch(() => false))) continue;
    count++;
    if (count % ACTIVITY_PAGE === 0) onPage();
  }
  if (count) await dropImportedTwins();
  return count;
});

async function adopt(id: string, path: string): Promise<boolean> {
  const found = extractGpxMetadata(await readGpxFile(path));
  if (await rejectJunkActivity(id, found.durationS, found.distanceM)) return false;
  // An import may have stored the activity meanwhile, with more than the file tells.
  if (await isActivitySynced(id)) return false;
  const row = { id, synced_at: phone().clock.now() };
  await markActivitySynced({
    ...row,
    gpx_path: path,
    date: found.date,
    duration_s: found.durationS,
    distance_m: found.distanceM,
    d_plus: (await ownAscent(path)) ?? found.dPlus,
    activity_type: found.activityType,
  });
  await keepMetrics(row, found);
  return true;
}

/** As the device reckoned it, where it gave a FIT file too. */
async function ownAscent(gpxPath: string): Promise<number | null> {
  const path = await fitPathForGpx(gpxPath);
  return path ? fitAscent(await phone().files.readBytes(path)) : null;
}
