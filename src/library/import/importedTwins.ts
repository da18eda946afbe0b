import { createQueue } from '../../base/runs.ts';
import { perPhone } from '../../phone/phone.ts';
import { moveActivityGear } from '../gear/activityGear.ts';
import { recordingsByDay } from '../outings/recordingsByDay.ts';
import { recordingOf } from '../outings/sameOuting.ts';
import { type ActivityRow, getAllRecordings } from '../store/activityStore.ts';
import { talvorUid } from '../store/activityUid.ts';
import { rejectDuplicateImport } from '../store/deletedActivities.ts';
import { deleteOwnFiles } from '../store/unusedFiles.ts';

/** The training log may have told of an outing before its own device does. */

/** Tells which of these recordings is of the outing that the log tells of: its id, or none. */
export function recordingFinder(rows: readonly ActivityRow[]): (copy: ActivityRow) => string | undefined {
  const recordings = recordingsByDay(rows.map((row) => ({ ...recordingOf(row), id: row.id })));
  // Another phone may have shared the log's own words, without their time zone.
  const copies = rows.filter((row) => recordingOf(row).isLogged);
  const shared = new Map(copies.map(({ id, device, date }) => [talvorUid(device, date), id]));
  return (copy) => recordings.find(recordingOf(copy))?.id ?? shared.get(talvorUid(copy.device, copy.date));
}

/** Before the row: a track left behind would come back as a stray file. */
export const removeFiles = (row: ActivityRow): Promise<void> => deleteOwnFiles(row).catch(() => {});

/** What the user said of the copy's gear holds for the recording that takes its place. */
export async function rejectTwin(row: ActivityRow, recordingId?: string): Promise<void> {
  if (recordingId) await moveActivityGear(row.id, recordingId);
  await removeFiles(row);
  await rejectDuplicateImport(row.id);
}

/** While an import compares what it got with the library, no twin is looked for. */
export const comparesInTurn = perPhone(createQueue);

/**
 * After a device has brought activities: its own recordings take the place of the log's copies, whichever phone told them.
 * Never fails; the next import from the log does the same.
 */
export const dropImportedTwins = (): Promise<void> =>
  comparesInTurn()(async () => {
    const rows = await getAllRecordings();
    const isCopy = (row: ActivityRow) => recordingOf(row).isLogged;
    const ownRecordingOf = recordingFinder(rows.filter((row) => !isCopy(row)));
    for (const row of rows.filter(isCopy)) {
      const ownId = ownRecordingOf(row);
      if (ownId) await rejectTwin(row, ownId);
    }
  }).catch(() => {});
