import { getAllRecordings } from '../store/activityStore.ts';
import { talvorUid } from '../store/activityUid.ts';
import { readMinute, readOutingText } from './deletedOutings.ts';
import { recordingsByDay } from './recordingsByDay.ts';
import { recordingOf } from './sameOuting.ts';

/** Tells whether the library has, or has again, the outing that the text of a deletion names. */
export async function readPresentOutings(): Promise<(deletion: string) => boolean> {
  const rows = await getAllRecordings();
  const uids = new Set(rows.map(({ device, date }) => talvorUid(device, date)));
  const outings = recordingsByDay(rows.map(recordingOf));
  return (deletion) => {
    const outing = readOutingText(deletion) ?? readMinute(deletion);
    return uids.has(deletion) || (outing !== null && outings.find(outing) !== undefined);
  };
}
