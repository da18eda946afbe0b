import { phone } from '../../phone/phone.ts';
import type { FileImportResult } from './importActivity.ts';

/** Lets the user pick a FIT or GPX file, and imports it. `isWantedAgain` is called if they had deleted the activity. */
export async function importFitActivity(
  isWantedAgain: () => Promise<boolean> = async () => false,
): Promise<FileImportResult> {
  const path = await phone().fileDialogs.pickFile();
  // Loaded only now, because Home doesn't need it to start.
  const { importFitFromPath } = await import('./importActivity.ts');
  const result = await importFitFromPath(path);
  return result.status === 'deleted' && (await isWantedAgain()) ? importFitFromPath(path, true) : result;
}
