import { messageOf } from '../../app/errors.ts';
import { bytesToBase64 } from '../../base/bytes.ts';
import { either } from '../../base/language.ts';
import { CodedError } from '../../phone/nativeModules.ts';
import { getDeviceInfo } from './connector.ts';
import { clearCustomModesCache } from './customModesCache.ts';
import type { MemoryRegion } from './memoryMap.ts';
import { forget, remember, undoUnlessComplete } from './mendWatch.ts';
import { expectShownWatch } from './shownWatch.ts';
import { saveWatchBackup } from './watchBackups.ts';
import { type PartName, type PartWrite, watchPart } from './watchParts.ts';
import { NO_ROOM, NOT_KEPT, REFUSED } from './writeOutcome.ts';

/**
 * A watch accepts a write in chunks, and its cable may come out after any of them. So the phone keeps both the old and
 * the new bytes until everything is written. Each job with a watch begins with `mendWatch`, which restores what is only
 * half written. Code that reads or writes can therefore rely on a watch in good order.
 */

/** The new content of a part of the watch. */
export interface PartImage {
  part: PartName;
  /** For a region only. */
  address?: number;
  image: Uint8Array;
  /** The current content, if it was just read. */
  before?: Uint8Array;
  /**
   * How much of the region is in use, in bytes. An interrupted write may erase a page that reaches beyond a shorter
   * image.
   */
  inUse?: number;
}

/** The code of an error that leaves open how far a write got. */
export const LINK_LOST = 'WATCH_BROKE_OFF';

const linkLost = (error: unknown) =>
  new CodedError(
    LINK_LOST,
    either(
      `The link to the watch broke off (${messageOf(error)}). Connect the watch again, then check whether it has this change: it has either all of it or none.`,
      `La liaison avec la montre s’est interrompue (${messageOf(error)}). Reconnectez la montre, puis vérifiez si elle a ce changement : elle l’a en entier ou pas du tout.`,
    ),
  );

/** Places the image at the start of a region. Throws when there is no room for it. */
export function inRegion(
  part: PartName,
  { base, size }: MemoryRegion,
  image: Uint8Array,
  inUse?: number,
): PartImage {
  if (image.length > size) throw new Error(NO_ROOM);
  return { part, address: base, image, inUse };
}

/**
 * Writes the images one after the other, on an open link. One part may have several images, written in turn. Resolves
 * once the watch has them all. `onStep` is called before each image, and before the final check of what the watch
 * holds. Returns the paths of the copies of the old content.
 */
export async function writeWhole(
  images: readonly PartImage[],
  onStep: (at: number) => unknown = () => {},
): Promise<string[]> {
  const writes: PartWrite[] = [];
  for (const { part, address = 0, image, before, inUse = 0 } of images) {
    const own = writes.find((one) => one.part === part);
    if (own) own.images.push(image);
    else {
      const held = before ?? (await watchPart(part).read(address, Math.max(image.length, inUse)));
      writes.push({ part, address, before: held, images: [image] });
    }
  }
  return allOrNothing(writes, async () => {
    for (const [at, { part, image, address = 0 }] of images.entries()) {
      await onStep(at);
      const { before } = writes.find((one) => one.part === part)!;
      if (!(await watchPart(part).write(image, address, before))) throw new Error(REFUSED);
    }
    await onStep(images.length);
    for (const { part, address, images } of writes) {
      const image = images.at(-1)!;
      const { read, isKept } = watchPart(part);
      if (!isKept(await read(address, image.length), image)) throw new Error(NOT_KEPT);
    }
  });
}

/**
 * Has `write` change these parts. If it fails, the watch is restored at once, or else by the next job. Rejects before
 * anything is written when the phone has no room for the copies.
 */
export async function allOrNothing(
  writes: readonly PartWrite[],
  write: () => Promise<unknown>,
): Promise<string[]> {
  const { serial } = await getDeviceInfo();
  const copies: string[] = [];
  for (const { part, before } of writes) {
    // The connector itself copies sport modes with each write.
    if (part !== 'CustomModes') copies.push(await saveWatchBackup(part, bytesToBase64(before), serial));
  }
  await remember(serial, writes);
  try {
    await write();
  } catch (error) {
    // A Bluetooth link may be open again already, with another watch at the other end.
    const restored = expectShownWatch(serial).then(() => undoUnlessComplete(serial, writes));
    const isComplete = await restored.catch((reason) => {
      clearCustomModesCache();
      throw linkLost(reason);
    });
    await forget(serial);
    if (!isComplete) throw error;
  }
  await forget(serial);
  return copies;
}
