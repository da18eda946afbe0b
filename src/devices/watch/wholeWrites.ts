import { messageOf } from '../../app/errors.ts';
import { bytesToBase64 } from '../../base/bytes.ts';
import { either } from '../../base/language.ts';
import { CodedError } from '../../phone/nativeModules.ts';
import { getDeviceInfo } from './connector.ts';
import { clearCustomModesCache } from './customModesCache.ts';
import type { MemoryRegion } from './memoryMap.ts';
import { forget, putInOrder, remember } from './mendWatch.ts';
import { expectShownWatch } from './shownWatch.ts';
import { saveWatchBackup } from './watchBackups.ts';
import { type Covered, type PartName, watchPart } from './watchParts.ts';
import { NO_ROOM, NOT_KEPT, REFUSED } from './writeOutcome.ts';

/**
 * A watch takes a write piece by piece, and its cable may come out behind any of them. So what stood there stays on the
 * phone, beside what is to stand there, until all is written. Each job with a watch begins with `mendWatch`, which puts
 * back what is only half written: whoever reads or writes may rely on a watch that is whole.
 */

/** What is to stand in a part of the watch. */
export interface PartImage {
  part: PartName;
  /** Of a region. */
  address?: number;
  image: Uint8Array;
  /** What stands there, if that was just read. */
  before?: Uint8Array;
  /** How much of the region is in use: a page that is cut takes what stood behind a shorter image along. */
  inUse?: number;
}

/** Of a write of which nobody knows how far it came. */
export const BROKE_OFF = 'WATCH_BROKE_OFF';

const brokeOff = (error: unknown) =>
  new CodedError(
    BROKE_OFF,
    either(
      `The link to the watch broke off (${messageOf(error)}). Connect it again, then look whether it has this change: it has all of it or nothing.`,
      `La liaison avec la montre s’est interrompue (${messageOf(error)}). Reconnectez-la, puis regardez si elle a ce changement : elle l’a en entier ou pas du tout.`,
    ),
  );

/** The beginning of a region, if there is room for the image. */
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
 * Writes the images one after the other, on a link that is open; a part may be taken through several. Done once the watch
 * has them. `onStep` hears of each before it is written, and of the look at what the watch holds then. Answers the paths
 * of the copies of what stood there.
 */
export async function writeWhole(
  images: readonly PartImage[],
  onStep: (at: number) => unknown = () => {},
): Promise<string[]> {
  const covered: Covered[] = [];
  for (const { part, address = 0, image, before, inUse = 0 } of images) {
    const own = covered.find((one) => one.part === part);
    if (own) own.images.push(image);
    else {
      const held = before ?? (await watchPart(part).read(address, Math.max(image.length, inUse)));
      covered.push({ part, address, before: held, images: [image] });
    }
  }
  return allOrNothing(covered, async () => {
    for (const [at, { part, image, address = 0 }] of images.entries()) {
      await onStep(at);
      const { before } = covered.find((one) => one.part === part)!;
      if (!(await watchPart(part).write(image, address, before))) throw new Error(REFUSED);
    }
    await onStep(images.length);
    for (const { part, address, images } of covered) {
      const image = images.at(-1)!;
      const { read, isKept } = watchPart(part);
      if (!isKept(await read(address, image.length), image)) throw new Error(NOT_KEPT);
    }
  });
}

/**
 * Lets `write` change these parts. When it fails the watch is put in order at once, or else by the next job. Rejects before
 * anything is written when the phone has no room for the copies.
 */
export async function allOrNothing(
  covered: readonly Covered[],
  write: () => Promise<unknown>,
): Promise<string[]> {
  const { serial } = await getDeviceInfo();
  const copies: string[] = [];
  for (const { part, before } of covered) {
    // Of those the connector makes one with each write.
    if (part !== 'CustomModes') copies.push(await saveWatchBackup(part, bytesToBase64(before), serial));
  }
  await remember(serial, covered);
  try {
    await write();
  } catch (error) {
    // A Bluetooth link may be back already, and another watch at its end.
    const putBack = expectShownWatch(serial).then(() => putInOrder(serial, covered));
    const isThere = await putBack.catch((reason) => {
      clearCustomModesCache();
      throw brokeOff(reason);
    });
    await forget(serial);
    if (!isThere) throw error;
  }
  await forget(serial);
  return copies;
}
