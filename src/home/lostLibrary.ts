import { isLibraryInUse } from '../library/store/activityStore.ts';
import { phone } from '../phone/phone.ts';
import { adoptOrphanGpx } from './backgroundJobs.ts';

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
  const found = await adoptOrphanGpx();
  if (found) onFound();
  return !found;
}
