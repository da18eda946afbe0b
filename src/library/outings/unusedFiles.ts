import { fileNameOf } from '../../phone/files.ts';
import { deleteActivityFiles } from '../files/activityFiles.ts';
import type { ActivityRow } from '../store/activityStore.ts';
import { run } from '../store/libraryDatabase.ts';
import { forgetThumbnail } from './thumbnails.ts';

/** The id of another activity that uses this track, if there is one. */
export async function ownerOf(gpxPath: string, otherThan = ''): Promise<string | undefined> {
  const name = `/${fileNameOf(gpxPath)}`;
  const [owner] = await run<{ id: string }>(
    'SELECT id FROM activities WHERE id <> ? AND substr(gpx_path, -length(?)) = ?',
    [otherThan, name, name],
  );
  return owner?.id;
}

/** Deletes an activity's track and its device's own files, unless another activity uses them too. */
export async function deleteOwnFiles({ id, gpx_path }: Pick<ActivityRow, 'id' | 'gpx_path'>): Promise<void> {
  if (!gpx_path || (await ownerOf(gpx_path, id))) return;
  await deleteActivityFiles(gpx_path);
  await forgetThumbnail(gpx_path);
}
