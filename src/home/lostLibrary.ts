import { isLibraryInUse } from '../library/store/activityStore.ts';
import { perPhone, phone } from '../phone/phone.ts';
import { adoptOrphanGpx, forgetDeliveries } from './backgroundJobs.ts';

/** Done only once: after that, the notes are about what has arrived again. */
const isForgotten = perPhone(() => ({ isDone: false }));

/**
 * Whether the library that was here is gone. An emptied library doesn't count, because deleting leaves traces. If
 * only the database was lost, the tracks restore their activities, and `onFound` is called. Rejects when it can't
 * look.
 */
export async function isLibraryLost(onFound: () => void): Promise<boolean> {
  const { libraryMark } = phone();
  if (await isLibraryInUse()) {
    libraryMark.set();
    return false;
  }
  if (!libraryMark.isSet()) return false;
  const notes = isForgotten();
  if (!notes.isDone) await forgetDeliveries();
  notes.isDone = true;
  const found = await adoptOrphanGpx();
  if (found) onFound();
  return !found;
}
