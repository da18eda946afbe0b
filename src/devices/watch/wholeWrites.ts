import { messageOf } from '../../app/errors.ts';
import { base64ToBytes, bytesToBase64, sameBytes } from '../../base/bytes.ts';
import { either } from '../../base/language.ts';
import { isRecord } from '../../phone/answers.ts';
import { CodedError } from '../../phone/nativeModules.ts';
import { json, preference } from '../../phone/preferences.ts';
import { getDeviceInfo, serialForBackup } from './connector.ts';
import { clearCustomModesCache } from './customModesCache.ts';
import type { MemoryRegion } from './memoryMap.ts';
import { isInBootloader } from './models.ts';
import { saveWatchBackup } from './watchBackups.ts';
import { type PartName, watchPart, watchParts } from './watchParts.ts';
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
}

/** A part that is about to be written. */
export interface Covered {
  part: PartName;
  address: number;
  before: Uint8Array;
  /** One after the other; none where only the watch's link knows what it writes. */
  images: Uint8Array[];
}

/** As base64 texts. */
type Kept = { part: PartName; address: number; before: string; images: string[] }[];

/** By the serial number of the watch: what was begun on one must not come onto another. */
const interrupted = preference<Record<string, Kept>>(
  'ambit.interruptedWrite.v1',
  json((value): value is Record<string, Kept> => isRecord(value)),
  {},
);

const forget = async (serial: string): Promise<void> => {
  await interrupted.change(({ [serial]: _, ...others }) => others).catch(() => {});
};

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
export function inRegion(part: PartName, { base, size }: MemoryRegion, image: Uint8Array): PartImage {
  if (image.length > size) throw new Error(NO_ROOM);
  return { part, address: base, image };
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
  for (const { part, address = 0, image, before } of images) {
    const own = covered.find((one) => one.part === part);
    if (own) own.images.push(image);
    else {
      const held = before ?? (await watchPart(part).read(address, image.length));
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
  const serial = await serialForBackup();
  const copies: string[] = [];
  for (const { part, before } of covered) {
    // Of those the connector makes one with each write.
    if (part !== 'CustomModes') copies.push(await saveWatchBackup(part, bytesToBase64(before), serial));
  }
  const kept = covered.map(({ before, images, ...place }) => ({
    ...place,
    before: bytesToBase64(before),
    images: images.map(bytesToBase64),
  }));
  if (serial) await interrupted.change((all) => ({ ...all, [serial]: kept }));
  try {
    await write();
  } catch (error) {
    const isThere = await putInOrder(covered).catch(() => {
      clearCustomModesCache();
      throw brokeOff(error);
    });
    await forget(serial);
    if (!isThere) throw error;
  }
  await forget(serial);
  return copies;
}

/** Puts back what an earlier job left half written on this watch; on a link that is open. */
export async function mendWatch(): Promise<void> {
  const all = await interrupted.get();
  if (!Object.keys(all).length) return;
  const watch = await getDeviceInfo();
  const kept = all[watch.serial];
  if (!kept || isInBootloader(watch)) return;
  const covered = kept.map(({ before, images, ...place }) => ({
    ...place,
    before: base64ToBytes(before),
    images: images.map(base64ToBytes),
  }));
  try {
    await putInOrder(covered).catch(() => putInOrder(covered));
  } catch (error) {
    // Of a watch that has gone again, the next job takes care. One that refuses must not be barred from all others.
    await getDeviceInfo();
    console.warn('[watch] what was half written could not be put back:', messageOf(error));
  }
  await forget(watch.serial);
}

/** Puts back what is neither as it was nor as it is to be. Tells whether the watch has all that it was to get. */
async function putInOrder(covered: readonly Covered[]): Promise<boolean> {
  const parts: Held[] = [];
  for (const one of covered) {
    const held = { ...one, held: await watchPart(one.part).read(one.address, one.before.length) };
    if (!isOwners(held)) parts.push(held);
  }
  if (parts.every(({ held, before }) => sameBytes(held, before))) return false;
  if (parts.every(({ held, images }) => images.length > 0 && sameBytes(held, images.at(-1)!))) return true;
  const order = Object.keys(watchParts);
  parts.sort((a, b) => order.indexOf(a.part) - order.indexOf(b.part));
  for (const { part, address, before, held } of parts) {
    const { read, write, isKept } = watchPart(part);
    if (!(await write(before, address, held))) throw new Error(REFUSED);
    if (!isKept(await read(address, before.length), before)) throw new Error(NOT_KEPT);
  }
  return false;
}

type Held = Covered & { held: Uint8Array };

/** Whether the watch's owner has changed it since: then other bytes stand there than any of this write. */
const isOwners = ({ part, held, before, images }: Held): boolean =>
  Boolean(watchPart(part).isChangedByHand) &&
  !held.every((byte, at) => [before, ...images].some((image) => image[at] === byte));
