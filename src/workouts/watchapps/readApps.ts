import { base64ToBytes } from '../../base/bytes.ts';
import { either } from '../../base/language.ts';
import { readRegion } from '../../devices/watch/connector.ts';
import type { MemoryRegion } from '../../devices/watch/memoryMap.ts';
import { sleep } from '../../phone/clock.ts';
import { phone } from '../../phone/phone.ts';
import { type AppsEntry, appsUsedLength, decodeApps } from './appsRegion.ts';

/** Reads the apps from a watch. Needs an open link. */

/** Enough for the longest header. */
const PROBE_LENGTH = 8192;
const ATTEMPTS = 3;
const PAUSE_MS = 300;

/** Throws when the apps can't be read. Treating them as an empty region would make the next write erase them. */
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

/** Returns null when the data is incomplete. */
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

/** Whether this is erased memory, or a list with a count of 0. */
const isCleanEmpty = ([low, high]: Uint8Array): boolean => low === high && (low === 0 || low === 0xff);
