import { phone } from '../../phone/phone.ts';
import { writeGpxFile } from '../files/activityFiles.ts';
import { getActivity, setActivityTrack } from '../store/activityStore.ts';
import { deleteOwnFiles } from '../store/unusedFiles.ts';

/**
 * Gives an activity without a track the one that was fetched for it. The path, or null when the activity has been
 * deleted or has got a track meanwhile.
 */
export async function attachTrack(id: string, gpx: string): Promise<string | null> {
  const activity = await getActivity(id);
  if (!activity || (activity.gpx_path && (await phone().files.exists(activity.gpx_path)))) return null;
  const path = await writeGpxFile(id, gpx, true);
  if (!path || (await setActivityTrack(id, path))) return path;
  await deleteOwnFiles({ id, gpx_path: path });
  return null;
}
