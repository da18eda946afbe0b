import { bytesToUtf8, sameBytes, viewOf } from '../../base/bytes.ts';
import { fitCrc } from './fitBytes.ts';
import { type FitMessage, type FitMessageReaders, numberAt, type Plan, textAt } from './fitDefinitions.ts';
import { followRecording, frameAt, localTypeOf } from './fitFrames.ts';

/** A message of a kind that the file never defined. Nothing after it can be read. */
export class FitFault extends Error {
  readonly localType: number;
  constructor(localType: number) {
    super(`Damaged FIT file: undefined message of local type ${localType}`);
    this.localType = localType;
  }
}

/** Bytes of the checksum that follows the messages. */
const CRC = 2;

/** Whether the bytes begin like a FIT file. */
export const isFit = (bytes: Uint8Array): boolean =>
  bytes[8] === 0x2e && bytes[9] === 0x46 && bytes[10] === 0x49 && bytes[11] === 0x54;

/**
 * Where the messages end according to the file. If the device was switched off while recording, the file doesn't say.
 */
function fitEnd(view: DataView): number {
  const size = view.getUint32(4, true);
  return size ? view.getUint8(0) + size : Number.POSITIVE_INFINITY;
}

/**
 * Passes the messages of a FIT file to their readers, by global message number. A file with a correct checksum is read
 * as it is. Many devices write wrong checksums, so other files are read too, but without what doesn't belong to the
 * recording. Returns whether the file is complete; if it is truncated, all complete messages are read. Several files in
 * a row are read as one. `onRead` is called with the start and end of each message that was read.
 */
export function walkFit(
  bytes: Uint8Array,
  readers: FitMessageReaders,
  onRead: (from: number, to: number) => void = () => {},
): boolean {
  const view = viewOf(bytes);
  const declaredEnd = fitEnd(view);
  const end = Math.min(bytes.length, declaredEnd);
  const plans: (Plan | undefined)[] = [];
  const isSound = end === declaredEnd && fitCrc(bytes.subarray(0, declaredEnd + CRC)) === 0;
  const recording = isSound ? null : followRecording(view, end, plans, readers);
  let at = bytes[0] ?? 0;
  let time = 0;
  let start = 0;
  let current: Plan | undefined;
  const message: FitMessage = {
    text: (field) => (current ? bytesToUtf8(textAt(bytes, current, start, field)) : ''),
  };

  while (at < end) {
    const frame = frameAt(view, at, plans, readers, time);
    if (!frame || frame.end > end || recording?.includes(frame) === false) {
      const next = recording?.next(at) ?? -1;
      const localType = localTypeOf(bytes[at]!);
      if (next < 0 && !frame && localType !== null) throw new FitFault(localType);
      if (next < 0) return false;
      at = next;
      continue;
    }
    onRead(at, frame.end);
    at = frame.end;
    const { plan } = frame;
    if (frame.isDefinition) {
      plans[frame.localType] = plan;
      continue;
    }
    if (!Number.isNaN(frame.time)) time = frame.time;
    const { reader, values, wanted } = plan;
    if (!reader) continue;
    start = frame.start;
    for (const { slot, place } of wanted) values[slot] = numberAt(view, plan, start, place);
    if (plan.timeSlot >= 0) values[plan.timeSlot] = frame.time;
    current = plan;
    reader.read(values, message);
  }
  const behind = declaredEnd + CRC;
  let next = bytes.subarray(behind);
  // Copies of this file add nothing.
  while (isFit(next) && sameBytes(next.subarray(0, behind), bytes.subarray(0, behind)))
    next = next.subarray(behind);
  if (!isFit(next)) return declaredEnd <= bytes.length;
  return walkFit(next, readers, (from, to) => onRead(behind + from, behind + to));
}
