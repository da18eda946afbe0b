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
 * The apps of a watch, and the sport modes that refer to them by position. So both are read, changed and written
 * together, on an open link.
 */
export interface AppsOnWatch {
  region: MemoryRegion;
  entries: AppsEntry[];
  modes: CustomModesTree;
  modesImage: Uint8Array;
}

export type AppsProgress =
  JobPhase<'reading'> | { phase: 'writingApps' | 'writingModes' | 'verifying' | 'done' };

/** Throws unless everything is understood. */
export async function readAppsOnWatch(): Promise<AppsOnWatch> {
  const region = await resolveRegion('Apps');
  if (!region) {
    throw new Error(
      either(
        'This watch doesn’t support apps or workouts.',
        'Cette montre ne prend en charge ni les apps ni les séances.',
      ),
    );
  }
  const entries = await readExistingAppsStable(region);
  const modesImage = await readUnderstoodModes();
  return { region, entries, modes: decode(modesImage), modesImage };
}

/** Writes the sport modes only if they have changed. Resolves once the watch returns everything unchanged. */
export async function writeAppsOnWatch(
  before: AppsOnWatch,
  image: Uint8Array,
  modes: CustomModesTree,
  report: (progress: AppsProgress) => void,
): Promise<void> {
  const { region, entries, modesImage: held } = before;
  const { entryOffset = 0, rawBlock = [] } = entries.at(-1) ?? {};
  const next = encodeRegion(modes, held.length);
  // Both are written together or not at all, because the old sport modes expect the apps at their old positions.
  const images = [
    inRegion('Apps', region, image, entryOffset + rawBlock.length),
    ...(sameBytes(next, held) ? [] : [modesImage(next, held)]),
  ];
  const phases = ['writingApps', 'writingModes'] as const;
  await writeWhole(images, (at) => report({ phase: at < images.length ? phases[at]! : 'verifying' }));
}
