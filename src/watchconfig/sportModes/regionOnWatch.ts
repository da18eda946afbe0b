import { either } from '../../app/texts/texts.ts';
import { base64ToBytes, bytesToBase64, sameBytes } from '../../base/bytes.ts';
import {
  getDeviceInfo,
  readCustomModesRaw,
  readLegacyRegion,
  saveWatchBackup,
  writeCustomModesRaw,
  writeLegacyRegion,
} from '../../devices/watch/connector.ts';
import { clearCustomModesCache, getCustomModesCache } from '../../devices/watch/customModesCache.ts';

/** The region in which a watch of one generation keeps its sport modes; on a link that is open. */
export interface SportModeRegion {
  /** What is known to stand there, without asking the watch where that can be spared. */
  known(): Promise<Uint8Array>;
  read(): Promise<Uint8Array>;
  /** Keeps a copy of what stood there. False when the watch refuses. */
  write(image: Uint8Array): Promise<boolean>;
}

export const customModesRegion: SportModeRegion = {
  known: async () => base64ToBytes(getCustomModesCache() ?? (await readCustomModesRaw())),
  read: async () => base64ToBytes(await readCustomModesRaw()),
  write: (image) => writeCustomModesRaw(bytesToBase64(image)),
};

const LEGACY = { address: 8192, size: 16384, writeValue: 0xffffffff };

async function readLegacy(): Promise<Uint8Array> {
  const answer = await readLegacyRegion(LEGACY.address, LEGACY.size);
  if (answer) return base64ToBytes(answer);
  throw new Error(
    either('Could not read the sport-mode region.', 'Impossible de lire la zone des modes sport.'),
  );
}

export const legacyRegion: SportModeRegion = {
  known: readLegacy,
  read: readLegacy,
  async write(image) {
    const { serial } = await getDeviceInfo();
    await saveWatchBackup('LegacySportModes', bytesToBase64(await readLegacy()), serial);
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
  const image = change(await region.known());
  const isAccepted = await region.write(image);
  if (await isHeld(region, image)) return;
  throw new Error(
    isAccepted
      ? either(
          'Write sent but re-read does not match the intended edit.',
          'Écriture envoyée, mais la relecture ne correspond pas à la modification.',
        )
      : either(
          'The watch did not accept the sport-mode write.',
          'La montre a refusé l’écriture du mode sport.',
        ),
  );
}
