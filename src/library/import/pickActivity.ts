import { phone } from '../../phone/phone.ts';
import type { FileImportResult } from './importActivity.ts';

/** Lets the user pick a FIT or GPX file and takes it into the library. `isWantedAgain` is asked if they had deleted it. */
export async function importFitActivity(
  isWantedAgain: () => Promise<boolean> = async () => false,
): Promise<FileImportResult> {
  const path = await phone().fileDialogs.pickFile();
  // Home begins without what reads files.
  const { importFitFromPath } = await import('./importActivity.ts');
  const result = await importFitFromPath(path);
  return result.status === 'deleted' && (await isWantedAgain()) ? importFitFromPath(path, true) : result;
}
