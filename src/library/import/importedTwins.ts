import { createQueue } from '../../base/runs.ts';
import { deleteActivityFiles } from '../files/activityFiles.ts';
import { moveActivityGear } from '../gear/gearStore.ts';
import { type ActivityRow, getAllActivities, rejectDuplicateImport } from '../store/activityStore.ts';
import { isSameOuting, type Recording, recordingDays, recordingOf } from './recordings.ts';

/** The training log may have told of an outing before its own device does. */

export const isImported = (row: ActivityRow): boolean => row.id.startsWith('icu:');

export interface OwnRecording extends Recording {
  id: string;
}

/** What the library has from elsewhere. */
export const ownRecordings = (rows: readonly ActivityRow[]): OwnRecording[] =>
  rows.filter((row) => !isImported(row)).map((row) => ({ ...recordingOf(row), id: row.id }));

/** Before the row: a track left behind would come back as a stray file. */
export async function removeFiles({ gpx_path }: ActivityRow): Promise<void> {
  if (gpx_path) await deleteActivityFiles(gpx_path).catch(() => {});
}

/** What the user said of the copy's gear holds for the recording that takes its place. */
export async function rejectTwin(row: ActivityRow, recordingId?: string): Promise<void> {
  if (recordingId) await moveActivityGear(row.id, recordingId);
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
    const ownDays = recordingDays(ownRecordings(rows));
    for (const row of rows.filter(isImported)) {
      const copy = recordingOf(row);
      const own = ownDays.onDayOf(copy).find((other) => isSameOuting(copy, other));
      if (own) await rejectTwin(row, own.id);
    }
  }).catch(() => {});
