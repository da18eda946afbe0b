import { either } from '../../app/texts/texts.ts';
import { base64ToBytes } from '../../base/bytes.ts';
import { readRegion } from '../../devices/watch/connector.ts';
import { type MemoryRegion, resolveRegion } from '../../devices/watch/memoryMap.ts';
import { replaceRegion } from '../../devices/watch/replaceRegion.ts';
import type { JobPhase } from '../../devices/watch/reportedJob.ts';
import { sleep } from '../../phone/clock.ts';
import { phone } from '../../phone/phone.ts';
import { readUnderstoodModes } from '../../watchconfig/sportModes/applyEdit.ts';
import { encodeRegion } from '../../watchconfig/sportModes/encodeTree.ts';
import { customModesRegion, isHeld } from '../../watchconfig/sportModes/regionOnWatch.ts';
import { type CustomModesTree, decode } from '../../watchconfig/sportModes/tree.ts';
import { type AppsEntry, appsUsedLength, decodeApps, rebuildAppsRegion } from './appsRegion.ts';

/**
 * The apps of a watch, and the sport modes that run them by their position: both are read, changed and written
 * together, on a link that is open.
 */
export interface AppsOnWatch {
  region: MemoryRegion;
  entries: AppsEntry[];
  modes: CustomModesTree;
  modesSize: number;
}

export type AppsProgress =
  JobPhase<'reading'> | { phase: 'writingApps' | 'writingModes' | 'verifying' | 'done' };

/** Throws unless all of it is understood. */
export async function readAppsOnWatch(): Promise<AppsOnWatch> {
  const region = await resolveRegion('Apps');
  if (!region) {
    throw new Error(
      either('This watch has no App Zone (Apps) region.', 'Cette montre n’a pas de zone App Zone (Apps).'),
    );
  }
  const entries = await readExistingAppsStable(region);
  const image = await readUnderstoodModes();
  return { region, entries, modes: decode(image), modesSize: image.length };
}

/** Enough for the longest header. */
const PROBE_LENGTH = 8192;
const ATTEMPTS = 3;
const PAUSE_MS = 300;

/** What can't be read is never taken for an empty region: writing would wipe it. */
export async function readExistingAppsStable(region: MemoryRegion): Promise<AppsEntry[]> {
  for (let attempt = 1; attempt <= ATTEMPTS; attempt++) {
    if (attempt > 1) await sleep(phone().clock, PAUSE_MS);
    const entries = await readApps(region);
    if (entries) return entries;
  }
  throw new Error(
    either(
      "The watch's apps could not be read, so nothing was written.",
      'Les apps de la montre n’ont pas pu être lues : rien n’a été écrit.',
    ),
  );
}

/** None when what came isn't whole. */
async function readApps({ base, size }: MemoryRegion): Promise<AppsEntry[] | null> {
  const head = base64ToBytes(await readRegion(base, PROBE_LENGTH));
  if (head.length < PROBE_LENGTH) return null;
  if (isCleanEmpty(head)) return [];
  const used = appsUsedLength(head);
  if (!used || used > size) return null;
  const image = base64ToBytes(await readRegion(base, used));
  const entries = image.length < used ? [] : decodeApps(image);
  return entries.length ? entries : null;
}

/** Erased memory, or a count of none. */
export const isCleanEmpty = ([low, high]: Uint8Array): boolean => low === high && (low === 0 || low === 0xff);

const blocksOf = (entries: readonly AppsEntry[]) => entries.map(({ rawBlock }) => rawBlock);

/** The sport modes are written only when they are given. Done once the watch gives everything back. */
export async function writeAppsOnWatch(
  before: AppsOnWatch,
  image: Uint8Array,
  modes: CustomModesTree | null,
  report: (progress: AppsProgress) => void,
): Promise<void> {
  // It may not fit, which has to be known before anything is written.
  const modesImage = modes && encodeRegion(modes, before.modesSize);
  report({ phase: 'writingApps' });
  await replaceRegion('Apps', before.region, image);
  if (!modesImage) return;

  report({ phase: 'writingModes' });
  try {
    if (!(await customModesRegion.write(modesImage))) {
      throw new Error(
        either(
          'Sport-mode write was not acknowledged.',
          'L’écriture des modes sport n’a pas été confirmée par la montre.',
        ),
      );
    }
  } catch (error) {
    // The old sport modes look for the apps where they were.
    const apps = rebuildAppsRegion(blocksOf(before.entries));
    await replaceRegion('Apps', before.region, apps).catch(() => {});
    throw error;
  }
  report({ phase: 'verifying' });
  if (await isHeld(customModesRegion, modesImage)) return;
  throw new Error(
    either(
      'Sport-mode region read back different bytes than written.',
      'La montre a relu d’autres modes sport que ceux écrits.',
    ),
  );
}
