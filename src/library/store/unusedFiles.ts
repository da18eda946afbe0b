import { fileNameOf } from '../../phone/files.ts';
import { deleteActivityFiles } from '../files/activityFiles.ts';
import type { ActivityRow } from './activityStore.ts';
import { run } from './libraryDatabase.ts';

/** Deletes an activity's track and what its device gave, unless another activity has them too. */
export async function deleteOwnFiles({ id, gpx_path }: Pick<ActivityRow, 'id' | 'gpx_path'>): Promise<void> {
  if (!gpx_path) return;
  const name = `/${fileNameOf(gpx_path)}`;
  const others = await run('SELECT 1 FROM activities WHERE id <> ? AND substr(gpx_path, -length(?)) = ?', [
    id,
    name,
    name,
  ]);
  if (!others.length) await deleteActivityFiles(gpx_path);
}
