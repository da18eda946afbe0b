import { base64ToBytes } from '../../base/bytes.ts';
import { readCustomModesRaw } from '../../devices/watch/connector.ts';
import { getCustomModesCache } from '../../devices/watch/customModesCache.ts';
import { watchPart } from '../../devices/watch/watchParts.ts';
import type { PartImage } from '../../devices/watch/wholeWrites.ts';

/** The region in which a watch of one generation keeps its sport modes; on a link that is open. */

const LEGACY = { address: 8192, size: 16384 };

/** What stands there. `isKnown`: the watch needn't be asked where that can be spared. */
export async function readModesImage(isLegacy: boolean, isKnown = false): Promise<Uint8Array> {
  if (isLegacy) return watchPart('LegacySportModes').read(LEGACY.address, LEGACY.size);
  return base64ToBytes((isKnown && getCustomModesCache()) || (await readCustomModesRaw()));
}

/** `before` stands there. */
export const modesImage = (image: Uint8Array, before: Uint8Array, isLegacy = false): PartImage =>
  isLegacy
    ? { part: 'LegacySportModes', address: LEGACY.address, image, before }
    : { part: 'CustomModes', image, before };
