import { sameBytes } from '../../base/bytes.ts';
import { either } from '../../base/language.ts';
import { type MemoryRegion, resolveRegion } from '../../devices/watch/memoryMap.ts';
import type { JobPhase } from '../../devices/watch/reportedJob.ts';
import { inRegion, writeWhole } from '../../devices/watch/wholeWrites.ts';
import { readUnderstoodModes } from '../../watchconfig/sportModes/applyEdit.ts';
import { encodeRegion } from '../../watchconfig/sportModes/encodeTree.ts';
import { modesImage } from '../../watchconfig/sportModes/regionOnWatch.ts';
import { type CustomModesTree, decode } from '../../watchconfig/sportModes/tree.ts';
import type { AppsEntry } from './appsRegion.ts';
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
  const entries = await readExistingAppsStable(region);
  const modesImage = await readUnderstoodModes();
  return { region, entries, modes: decode(modesImage), modesImage };
}

/** The sport modes are written only when they change. Done once the watch gives everything back. */
export async function writeAppsOnWatch(
  before: AppsOnWatch,
  image: Uint8Array,
  modes: CustomModesTree,
  report: (progress: AppsProgress) => void,
): Promise<void> {
  const { region, entries, modesImage: held } = before;
  const { entryOffset = 0, rawBlock = [] } = entries.at(-1) ?? {};
  const next = encodeRegion(modes, held.length);
  // The old sport modes look for the apps where they were.
  const images = [
    inRegion('Apps', region, image, entryOffset + rawBlock.length),
    ...(sameBytes(next, held) ? [] : [modesImage(next, held)]),
  ];
  const phases = ['writingApps', 'writingModes'] as const;
  await writeWhole(images, (at) => report({ phase: at < images.length ? phases[at]! : 'verifying' }));
}
