import { messageOf } from '../../app/errors.ts';
import { base64ToBytes, bytesToBase64, concat, sameBytes } from '../../base/bytes.ts';
import { dateLocale, either } from '../../base/language.ts';
import { isRecord } from '../../phone/answers.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { json, preference } from '../../phone/preferences.ts';
import { getDeviceInfo } from './connector.ts';
import { isCutWrite, isNearerTo } from './cutWrites.ts';
import { isInBootloader } from './models.ts';
import { type Covered, type PartName, watchPart, watchParts } from './watchParts.ts';
import { NOT_KEPT, REFUSED } from './writeOutcome.ts';

/**
 * Puts back what a write has left half done. Until then another phone or the maker's software may have written there: only
 * what the write itself can have left is put back, and all else stays.
 */

/** As base64 texts. */
type Kept = { part: PartName; address: number; before: string; images: string[] }[];

const toKept = (covered: readonly Covered[]): Kept =>
  covered.map(({ before, images, ...place }) => ({
    ...place,
    before: bytesToBase64(before),
    images: images.map(bytesToBase64),
  }));

const fromKept = (kept: Kept): Covered[] =>
  kept.map(({ before, images, ...place }) => ({
    ...place,
    before: base64ToBytes(before),
    images: images.map(base64ToBytes),
  }));

/** By the serial number of the watch: what was begun on one must not come onto another. */
const interrupted = preference<Record<string, Kept>>(
  'ambit.interruptedWrite.v1',
  json((value): value is Record<string, Kept> => isRecord(value)),
  {},
);

export const remember = (serial: string, covered: readonly Covered[]): Promise<unknown> =>
  interrupted.change((all) => ({ ...all, [serial]: toKept(covered) }));

export const forget = async (serial: string): Promise<void> => {
  await interrupted.change(({ [serial]: _, ...others }) => others).catch(() => {});
};

/** Before a job on a link that is open: an earlier one may have left this watch half written. */
export async function mendWatch(): Promise<void> {
  const all = await interrupted.get();
  if (!Object.keys(all).length) return;
  const watch = await getDeviceInfo();
  const kept = all[watch.serial];
  if (!kept || isInBootloader(watch)) return;
  const covered = fromKept(kept);
  try {
    await putInOrder(watch.serial, covered, true);
  } catch (error) {
    // Of a watch that has gone again, the next job takes care. One that refuses must not be barred from all others.
    await getDeviceInfo();
    console.warn('[watch] what was half written could not be put back:', messageOf(error));
    tellToCheck(covered);
  }
  await forget(watch.serial);
}

interface Found extends Covered {
  held: Uint8Array;
  /** What it was to hold in the end. */
  last: Uint8Array;
  /** Somebody else has written it since. */
  isForeign: boolean;
  /** It has the change, or what somebody has made of that. */
  isNew: boolean;
}

/**
 * Brings the watch back to where it was, unless it has all that it was to get: then it answers true. `isLater`: the link
 * was lost meanwhile, and others may have written. Before, only the watch's owner may, who adds to its lists.
 */
export async function putInOrder(
  serial: string,
  covered: readonly Covered[],
  isLater = false,
): Promise<boolean> {
  const found: Found[] = [];
  for (const one of covered) found.push(await look(one, isLater || isList(one.part)));
  if (found.some(({ isForeign }) => isForeign)) {
    // A write goes on to the next part only when the one before has all of it. Whoever wrote the one wrote the other, too.
    for (const [at, one] of found.entries()) {
      const isReached = found.slice(0, at).every(({ isNew }) => isNew);
      one.isForeign ||= !isReached && !sameBytes(one.held, one.before);
    }
  }
  const foreign = found.filter(({ isForeign }) => isForeign);
  const doubtful = foreign.filter((one) => !isAddedTo(one));
  if (isLater && doubtful.length) tellToCheck(doubtful);
  if (found.every(({ isNew }) => isNew)) return true;
  // What belongs together goes the same way: on, where others have built on the change.
  const goesOn = foreign.length > 0 && foreign.every(({ isNew }) => isNew);
  const order = Object.keys(watchParts);
  const inOrder = found.toSorted((a, b) => order.indexOf(a.part) - order.indexOf(b.part));
  const targets = inOrder.map(({ part, address, before, held, last, isForeign }) => {
    const isBegun = !sameBytes(held, before);
    const target = isForeign ? held : goesOn && isBegun ? last : before;
    return { part, address, before: target, images: [held, target] };
  });
  if (targets.some(({ before, images: [held] }) => !sameBytes(before, held!))) {
    // The cable may come out once more. Without room for this note, the one before still helps.
    await remember(serial, targets).catch(() => {});
    await putBack(targets).catch(() => putBack(targets));
  }
  return false;
}

async function look(covered: Covered, mayBeForeign: boolean): Promise<Found> {
  const { part, address, before, images } = covered;
  const held = await watchPart(part).read(address, before.length);
  // Behind a shorter image, a region stays as it was.
  const whole = (image: Uint8Array) => (isList(part) ? image : concat(image, before.subarray(image.length)));
  const states = [before, ...images.map(whole)];
  const last = states.at(-1)!;
  const isForeign = mayBeForeign && !isCutWrite(held, states);
  const isNew = isForeign ? isNearerTo(last, before, held) : sameBytes(held, last);
  return { ...covered, held, last, isForeign, isNew };
}

/** Whether all of a list is there, old or new, and more behind it. */
const isAddedTo = ({ part, held, before, last }: Found): boolean =>
  isList(part) &&
  [before, last].some((list) => list.length > 0 && sameBytes(held.subarray(0, list.length), list));

const isList = (part: PartName): boolean => Boolean(watchPart(part).isList);

async function putBack(targets: readonly Covered[]): Promise<void> {
  for (const { part, address, before } of targets) {
    const { read, write, isKept } = watchPart(part);
    const held = await read(address, before.length);
    if (sameBytes(held, before)) continue;
    if (!(await write(before, address, held))) throw new Error(REFUSED);
    if (!isKept(await read(address, before.length), before)) throw new Error(NOT_KEPT);
  }
}

function tellToCheck(parts: readonly Covered[]): void {
  const names = new Set(parts.map(({ part }) => either(...watchPart(part).name)));
  const list = new Intl.ListFormat(dateLocale).format(names);
  showAlert(
    either('Check your watch', 'Vérifiez votre montre'),
    either(
      `A change to the watch was cut short when the link broke off. Since then, another phone or program has changed the watch, or the data is damaged. The app leaves it as it is. Check on the watch: ${list}.`,
      `La liaison s’est interrompue pendant une modification de la montre. Depuis, un autre téléphone ou logiciel a modifié la montre, ou les données sont endommagées. L’app n’y touche pas. À vérifier sur la montre : ${list}.`,
    ),
  );
}
