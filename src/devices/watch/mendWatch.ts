import { messageOf } from '../../app/errors.ts';
import { base64ToBytes, bytesToBase64, concat, sameBytes } from '../../base/bytes.ts';
import { dateLocale, either } from '../../base/language.ts';
import { isRecord } from '../../phone/answers.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { json, preference } from '../../phone/preferences.ts';
import { getDeviceInfo } from './connector.ts';
import { isInterruptedWrite, isNearerTo } from './interruptedWrites.ts';
import { isInBootloader } from './models.ts';
import { type PartName, type PartWrite, watchPart, watchParts } from './watchParts.ts';
import { NOT_KEPT, REFUSED } from './writeOutcome.ts';

/**
 * Restores what an interrupted write has left half done. Another phone or the maker's software may have written to
 * the watch since then. So only what the interrupted write could have left is restored, and everything else stays.
 */

/** The bytes are base64 texts. */
type StoredWrites = { part: PartName; address: number; before: string; images: string[] }[];

const toStored = (writes: readonly PartWrite[]): StoredWrites =>
  writes.map(({ before, images, ...place }) => ({
    ...place,
    before: bytesToBase64(before),
    images: images.map(bytesToBase64),
  }));

const fromStored = (stored: StoredWrites): PartWrite[] =>
  stored.map(({ before, images, ...place }) => ({
    ...place,
    before: base64ToBytes(before),
    images: images.map(base64ToBytes),
  }));

/**
 * By the watch's serial number, so that a write begun on one watch is never restored onto another. Watches that don't
 * report theirs share "". For them, only the bytes show whether the write was theirs.
 */
const interrupted = preference<Record<string, StoredWrites>>(
  'ambit.interruptedWrite.v1',
  json((value): value is Record<string, StoredWrites> => isRecord(value)),
  {},
);

export const remember = (serial: string, writes: readonly PartWrite[]): Promise<unknown> =>
  interrupted.change((all) => ({ ...all, [serial]: toStored(writes) }));

export const forget = async (serial: string): Promise<void> => {
  await interrupted.change(({ [serial]: _, ...others }) => others).catch(() => {});
};

/** Runs before each job, on an open link, because an earlier job may have left this watch half written. */
export async function mendWatch(): Promise<void> {
  const all = await interrupted.get();
  if (!Object.keys(all).length) return;
  const watch = await getDeviceInfo();
  const stored = all[watch.serial];
  if (!stored || isInBootloader(watch)) return;
  const writes = fromStored(stored);
  try {
    await undoUnlessComplete(watch.serial, writes, true);
  } catch (error) {
    // If the watch is gone again, `getDeviceInfo` fails and the next job tries again. A watch that refuses the repair
    // must still be free for other jobs.
    await getDeviceInfo();
    console.warn('[watch] a half-written change could not be restored:', messageOf(error));
    askToCheck(writes);
  }
  await forget(watch.serial);
}

interface Found extends PartWrite {
  held: Uint8Array;
  /** What it should hold in the end. */
  last: Uint8Array;
  /** Somebody else has written to it since. */
  isForeign: boolean;
  /** It holds the change, or what somebody has since made of it. */
  isNew: boolean;
}

/**
 * Restores the watch to its earlier state, unless it already has the complete change: then it returns true. `isLater`
 * means that the link was lost in between, so that others may have written to the watch. Without that, only the watch's
 * owner can have changed anything, by adding to its lists.
 */
export async function undoUnlessComplete(
  serial: string,
  writes: readonly PartWrite[],
  isLater = false,
): Promise<boolean> {
  const found: Found[] = [];
  for (const one of writes) found.push(await inspect(one, isLater || isList(one.part)));
  if (found.some(({ isForeign }) => isForeign)) {
    // A write moves on to the next part only when the previous one is complete. So whoever wrote to one of these parts
    // also wrote to the other.
    for (const [at, one] of found.entries()) {
      const isReached = found.slice(0, at).every(({ isNew }) => isNew);
      one.isForeign ||= !isReached && !sameBytes(one.held, one.before);
    }
  }
  const foreign = found.filter(({ isForeign }) => isForeign);
  const doubtful = foreign.filter((one) => !isAddedTo(one));
  if (isLater && doubtful.length) askToCheck(doubtful);
  if (found.every(({ isNew }) => isNew)) return true;
  // Parts that belong together go in the same direction: forward, if others have built on the change.
  const isCompleting = foreign.length > 0 && foreign.every(({ isNew }) => isNew);
  const order = Object.keys(watchParts);
  const inOrder = found.toSorted((a, b) => order.indexOf(a.part) - order.indexOf(b.part));
  const targets = inOrder.map(({ part, address, before, held, last, isForeign }) => {
    const isStarted = !sameBytes(held, before);
    const target = isForeign ? held : isCompleting && isStarted ? last : before;
    return { part, address, before: target, images: [held, target] };
  });
  if (targets.some(({ before, images: [held] }) => !sameBytes(before, held!))) {
    // The cable may come out again. If there is no room for this note, the previous one still helps.
    await remember(serial, targets).catch(() => {});
    await restore(targets).catch(() => restore(targets));
  }
  return false;
}

async function inspect(write: PartWrite, mayBeForeign: boolean): Promise<Found> {
  const { part, address, before, images } = write;
  const held = await watchPart(part).read(address, before.length);
  // After the end of a shorter image, a region stays as it was.
  const whole = (image: Uint8Array) => (isList(part) ? image : concat(image, before.subarray(image.length)));
  const states = [before, ...images.map(whole)];
  const last = states.at(-1)!;
  const isForeign = mayBeForeign && !isInterruptedWrite(held, states);
  const isNew = isForeign ? isNearerTo(last, before, held) : sameBytes(held, last);
  return { ...write, held, last, isForeign, isNew };
}

/** Whether the list is complete, in its old or new state, with more entries after it. */
const isAddedTo = ({ part, held, before, last }: Found): boolean =>
  isList(part) &&
  [before, last].some((list) => list.length > 0 && sameBytes(held.subarray(0, list.length), list));

const isList = (part: PartName): boolean => Boolean(watchPart(part).isList);

async function restore(targets: readonly PartWrite[]): Promise<void> {
  for (const { part, address, before } of targets) {
    const { read, write, isKept } = watchPart(part);
    const held = await read(address, before.length);
    if (sameBytes(held, before)) continue;
    if (!(await write(before, address, held))) throw new Error(REFUSED);
    if (!isKept(await read(address, before.length), before)) throw new Error(NOT_KEPT);
  }
}

function askToCheck(parts: readonly PartWrite[]): void {
  const names = new Set(parts.map(({ part }) => either(...watchPart(part).name)));
  const list = new Intl.ListFormat(dateLocale).format(names);
  showAlert(
    either('Check your watch', 'Vérifiez votre montre'),
    either(
      `The connection to the watch was lost during a change. Since then, another phone or program has changed the watch, or the data is damaged. The app leaves it as it is. Check on the watch: ${list}.`,
      `La liaison s’est interrompue pendant une modification de la montre. Depuis, un autre téléphone ou logiciel a modifié la montre, ou les données sont endommagées. L’app n’y touche pas. À vérifier sur la montre : ${list}.`,
    ),
  );
}
