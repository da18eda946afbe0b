import { isLibraryInUse } from '../library/store/activityStore.ts';
import { phone } from '../phone/phone.ts';

/**
 * Whether the browser has cleared the library that was here: what the user deletes themselves leaves its traces.
 * Rejects when it can't look.
 */
export async function isLibraryLost(): Promise<boolean> {
  const { libraryMark } = phone();
  const isThere = await isLibraryInUse();
  if (isThere) libraryMark.set();
  return !isThere && libraryMark.isSet();
}
