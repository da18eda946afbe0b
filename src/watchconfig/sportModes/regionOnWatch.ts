import { base64ToBytes, bytesToBase64, sameBytes } from '../../base/bytes.ts';
import { either } from '../../base/language.ts';
import {
  readCustomModesRaw,
  readLegacyRegion,
  saveWatchBackup,
  serialForBackup,
  writeCustomModesRaw,
  writeLegacyRegion,
} from '../../devices/watch/connector.ts';
import { clearCustomModesCache, getCustomModesCache } from '../../devices/watch/customModesCache.ts';
import { NOT_KEPT, REFUSED } from '../../devices/watch/writeOutcome.ts';

/** The region in which a watch of one generation keeps its sport modes; on a link that is open. */
export interface SportModeRegion {
  /** What is known to stand there, without asking the watch where that can be spared. */
  known(): Promise<Uint8Array>;
  read(): Promise<Uint8Array>;
  /** Keeps a copy of what stands there, as it was just read. False when the watch refuses. */
  write(image: Uint8Array, before: Uint8Array): Promise<boolean>;
}

export const customModesRegion = {
  known: async () => base64ToBytes(getCustomModesCache() ?? (await readCustomModesRaw())),
  read: async () => base64ToBytes(await readCustomModesRaw()),
  write: (image: Uint8Array) => writeCustomModesRaw(bytesToBase64(image)),
} satisfies SportModeRegion;

const LEGACY = { address: 8192, size: 16384, writeValue: 0xffffffff };

async function readLegacy(): Promise<Uint8Array> {
  const answer = await readLegacyRegion(LEGACY.address, LEGACY.size);
  if (answer) return base64ToBytes(answer);
  throw new Error(either('The sport modes could not be read.', 'Les modes sport n’ont pas pu être lus.'));
}

export const legacyRegion: SportModeRegion = {
  known: readLegacy,
  read: readLegacy,
  async write(image, before) {
    await saveWatchBackup('LegacySportModes', bytesToBase64(before), await serialForBackup());
    return writeLegacyRegion(LEGACY.address, bytesToBase64(image), LEGACY.writeValue);
  },
};

/** Whether the watch gives back what was written. If it doesn't, nobody builds on what was read before. */
export async function isHeld(region: SportModeRegion, image: Uint8Array): Promise<boolean> {
  let isSame = false;
  try {
    isSame = sameBytes(await region.read(), image);
  } finally {
    if (!isSame) clearCustomModesCache();
  }
  return isSame;
}

/** Changes a few bytes in place. Done only once the watch gives them back. */
export async function changeRegion(
  region: SportModeRegion,
  change: (image: Uint8Array) => Uint8Array,
): Promise<void> {
  const before = await region.known();
  const image = change(before);
  const isAccepted = await region.write(image, before);
  if (await isHeld(region, image)) return;
  throw new Error(isAccepted ? NOT_KEPT : REFUSED);
}
