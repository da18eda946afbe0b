import { isLibraryInUse } from '../library/store/activityStore.ts';
import { perPhone, phone } from '../phone/phone.ts';
import { adoptOrphanGpx, forgetWhatCame } from './backgroundJobs.ts';

/** Once is enough: from then on, the notes are of what comes again. */
const isForgotten = perPhone(() => ({ isDone: false }));

/**
 * Whether the library that was here is gone: what the user deletes themselves leaves its traces. Where only the database
 * was lost, the tracks bring their activities back, and `onFound` hears of it. Rejects when it can't look.
 */
export async function isLibraryLost(onFound: () => void): Promise<boolean> {
  const { libraryMark } = phone();
  if (await isLibraryInUse()) {
    libraryMark.set();
    return false;
  }
  if (!libraryMark.isSet()) return false;
  const notes = isForgotten();
  if (!notes.isDone) await forgetWhatCame();
  notes.isDone = true;
  const found = await adoptOrphanGpx();
  if (found) onFound();
  return !found;
}
