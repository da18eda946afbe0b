import { getAllRecordings } from '../store/activityStore.ts';
import { talvorUid } from '../store/activityUid.ts';
import { isDeletionOf, readDeletion } from './deletedOutings.ts';
import { recordingOf } from './recording.ts';
import { recordingsByDay } from './recordingsByDay.ts';

/** Returns a function that says whether the library has the outing that a deletion is about, or has it again. */
export async function readPresentOutings(): Promise<(deletion: string) => boolean> {
  const rows = await getAllRecordings();
  const names = new Set(rows.flatMap(({ uid, device, date }) => [uid, talvorUid(device, date)]));
  const recordings = recordingsByDay(rows.map(recordingOf));
  return (deletion) => {
    const outing = readDeletion(deletion);
    const near = outing ? [...recordings.near(outing)] : [];
    return names.has(deletion) || near.some((one) => isDeletionOf(deletion, one));
  };
}
