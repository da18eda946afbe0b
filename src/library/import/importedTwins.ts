import { createQueue } from '../../base/runs.ts';
import { perPhone } from '../../phone/phone.ts';
import { deleteActivityFiles } from '../files/activityFiles.ts';
import { moveActivityGear } from '../gear/gearStore.ts';
import { type ActivityRow, getAllActivities, rejectDuplicateImport } from '../store/activityStore.ts';
import { talvorUid } from '../store/activityUid.ts';
import { isSameOuting, recordingDays, recordingOf } from './recordings.ts';

/** The training log may have told of an outing before its own device does. */

export const isImported = (row: ActivityRow): boolean => row.id.startsWith('icu:');

/** Tells which recording the library has from elsewhere of what the log tells: its id, or none. */
export function ownRecordings(rows: readonly ActivityRow[]): (copy: ActivityRow) => string | undefined {
  const own = rows.filter((row) => !isImported(row));
  const days = recordingDays(own.map((row) => ({ ...recordingOf(row), id: row.id })));
  // Another phone may have shared the log's own words, whose instant is another one in each time zone.
  const shared = new Map(own.map(({ id, device, date }) => [talvorUid(device, date), id]));
  return (copy) => {
    const recording = recordingOf(copy);
    const twin = days.onDayOf(recording).find((other) => isSameOuting(recording, other));
    return twin?.id ?? (copy.date ? shared.get(talvorUid(copy.device, copy.date)) : undefined);
  };
}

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
export const comparesInTurn = perPhone(createQueue);

/**
 * After a device has brought activities: its own recordings take the place of the copies. Never fails; the next import
 * from the log does the same.
 */
export const dropImportedTwins = (): Promise<void> =>
  comparesInTurn()(async () => {
    const rows = await getAllActivities();
    const ownRecordingOf = ownRecordings(rows);
    for (const row of rows.filter(isImported)) {
      const ownId = ownRecordingOf(row);
      if (ownId) await rejectTwin(row, ownId);
    }
  }).catch(() => {});
