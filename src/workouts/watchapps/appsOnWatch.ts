import { either } from '../../base/language.ts';
import { type MemoryRegion, resolveRegion } from '../../devices/watch/memoryMap.ts';
import { replaceRegion } from '../../devices/watch/replaceRegion.ts';
import type { JobPhase } from '../../devices/watch/reportedJob.ts';
import { NOT_KEPT, REFUSED } from '../../devices/watch/writeOutcome.ts';
import { readUnderstoodModes } from '../../watchconfig/sportModes/applyEdit.ts';
import { encodeRegion } from '../../watchconfig/sportModes/encodeTree.ts';
import { undoInterruptedWrite, writeOver } from '../../watchconfig/sportModes/interruptedWrite.ts';
import { customModesRegion, isHeld } from '../../watchconfig/sportModes/regionOnWatch.ts';
import { type CustomModesTree, decode } from '../../watchconfig/sportModes/tree.ts';
import { type AppsEntry, rebuildAppsRegion } from './appsRegion.ts';
import { readExistingAppsStable } from './readApps.ts';

/**
 * The apps of a watch, and the sport modes that run them by their position: both are read, changed and written
 * together, on a link that is open.
 */
export interface AppsOnWatch {
  region: MemoryRegion;
  entries: AppsEntry[];
  modes: CustomModesTree;
  modesImage: Uint8Array;
}

export type AppsProgress =
  JobPhase<'reading'> | { phase: 'writingApps' | 'writingModes' | 'verifying' | 'done' };

/** Throws unless all of it is understood. */
export async function readAppsOnWatch(): Promise<AppsOnWatch> {
  const region = await resolveRegion('Apps');
  if (!region) {
    throw new Error(
      either('This watch takes no apps and no workouts.', 'Cette montre n’accepte ni apps ni séances.'),
    );
  }
  await undoInterruptedWrite();
  const entries = await readExistingAppsStable(region);
  const modesImage = await readUnderstoodModes();
  return { region, entries, modes: decode(modesImage), modesImage };
}

/** The sport modes are written only when they are given. Done once the watch gives everything back. */
export async function writeAppsOnWatch(
  before: AppsOnWatch,
  image: Uint8Array,
  modes: CustomModesTree | null,
  report: (progress: AppsProgress) => void,
): Promise<void> {
  // It may not fit, which has to be known before anything is written.
  const modesImage = modes && encodeRegion(modes, before.modesImage.length);
  const apps = rebuildAppsRegion(before.entries.map(({ rawBlock }) => rawBlock));
  // The old sport modes look for the apps where they were.
  await writeOver({ modes: before.modesImage, apps }, async () => {
    report({ phase: 'writingApps' });
    await replaceRegion('Apps', before.region, image);
    if (!modesImage) return;
    report({ phase: 'writingModes' });
    if (!(await customModesRegion.write(modesImage))) throw new Error(REFUSED);
    report({ phase: 'verifying' });
    if (!(await isHeld(customModesRegion, modesImage))) throw new Error(NOT_KEPT);
  });
}
