import { base64ToBytes, bytesToBase64, sameBytes } from '../../base/bytes.ts';
import { readRegion, serialForBackup, writeRegion } from './connector.ts';
import type { MemoryRegion, RegionName } from './memoryMap.ts';
import { saveWatchBackup } from './watchBackups.ts';
import { NO_ROOM, NOT_KEPT, REFUSED } from './writeOutcome.ts';

/**
 * Writes an image over the beginning of a region, on a link that is open: never more than fits, never without a copy
 * on the phone of what it covers, and told as done only once the watch gives the same bytes back.
 */
export async function replaceRegion(
  name: RegionName,
  region: MemoryRegion,
  image: Uint8Array,
): Promise<void> {
  if (image.length > region.size) {
    throw new Error(NO_ROOM);
  }
  const covered = await readRegion(region.base, image.length);
  await saveWatchBackup(name, covered, await serialForBackup());
  if (!(await writeRegion(region.base, bytesToBase64(image), image.length))) {
    throw new Error(REFUSED);
  }
  if (!sameBytes(base64ToBytes(await readRegion(region.base, image.length)), image)) {
    throw new Error(NOT_KEPT);
  }
}
