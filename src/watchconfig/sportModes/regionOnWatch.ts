import { base64ToBytes } from '../../base/bytes.ts';
import { readCustomModesRaw } from '../../devices/watch/connector.ts';
import { getCustomModesCache } from '../../devices/watch/customModesCache.ts';
import { watchPart } from '../../devices/watch/watchParts.ts';
import type { PartImage } from '../../devices/watch/wholeWrites.ts';

/** The region where a watch of either generation stores its sport modes. Reading it needs an open connection. */

const LEGACY = { address: 8192, size: 16384 };

/** Reads the region. `isKnown`: a copy from an earlier read or write is good enough. */
export async function readModesImage(isLegacy: boolean, isKnown = false): Promise<Uint8Array> {
  if (isLegacy) return watchPart('LegacySportModes').read(LEGACY.address, LEGACY.size);
  return base64ToBytes((isKnown && getCustomModesCache()) || (await readCustomModesRaw()));
}

/** Prepares an image for writing. `before`: what the region holds now. */
export const modesImage = (image: Uint8Array, before: Uint8Array, isLegacy = false): PartImage =>
  isLegacy
    ? { part: 'LegacySportModes', address: LEGACY.address, image, before }
    : { part: 'CustomModes', image, before };
