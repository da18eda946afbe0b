import { createQueue } from '../../base/runs.ts';
import { deleteActivityFiles } from '../files/activityFiles.ts';
import { type ActivityRow, getAllActivities, rejectDuplicateImport } from '../store/activityStore.ts';
import { isSameOuting, recordingDays, recordingOf } from './recordings.ts';

/** The training log may have told of an outing before its own device does. */

export const isImported = (row: ActivityRow): boolean => row.id.startsWith('icu:');

/** Before the row: a track left behind would come back as a stray file. */
export async function removeFiles({ gpx_path }: ActivityRow): Promise<void> {
  if (gpx_path) await deleteActivityFiles(gpx_path).catch(() => {});
}

export async function rejectTwin(row: ActivityRow): Promise<void> {
  await removeFiles(row);
  await rejectDuplicateImport(row);
}

/** While an import compares what it got with the library, no twin is looked for. */
export const comparesInTurn = createQueue();

/**
 * After a device has brought activities: its own recordings take the place of the copies. Never fails; the next import
 * from the log does the same.
 */
export const dropImportedTwins = (): Promise<void> =>
  comparesInTurn(async () => {
    const rows = await getAllActivities();
    const ownDays = recordingDays(rows.filter((row) => !isImported(row)).map(recordingOf));
    for (const row of rows.filter(isImported)) {
      const copy = recordingOf(row);
      if (ownDays.onDayOf(copy).some((own) => isSameOuting(copy, own))) await rejectTwin(row);
    }
  }).catch(() => {});
