import { phone } from '../../phone/phone.ts';
import { writeGpxFile } from '../files/activityFiles.ts';
import { deleteOwnFiles } from '../outings/unusedFiles.ts';
import { getActivity, setActivityTrack } from '../store/activityStore.ts';

/**
 * Gives an activity without a track the one that was fetched for it. Returns the path of its track, or null if the
 * activity was deleted.
 */
export async function attachTrack(id: string, gpx: string): Promise<string | null> {
  const activity = await getActivity(id);
  if (!activity) return null;
  if (activity.gpx_path && (await phone().files.exists(activity.gpx_path))) return activity.gpx_path;
  const path = await writeGpxFile(id, gpx, true);
  if (!path || (await setActivityTrack(id, path))) return path;
  await deleteOwnFiles({ id, gpx_path: path });
  return null;
}
