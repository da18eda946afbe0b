import { concat, le32, u16, u32 } from '../../../base/bytes.ts';
import { either } from '../../../base/language.ts';
import { fitCrc } from '../../../library/formats/fitBytes.ts';
import { isFit } from '../../../library/formats/fitRecords.ts';
import { phone } from '../../../phone/phone.ts';
import { isDone } from './device.ts';
import { command, getMtu, onNotify } from './transport.ts';

/** A ride's id is its start in Unix seconds. */

const START_REPLY_MS = 10_000;
/** A long ride takes minutes, so only silence means that it won't arrive. */
const SILENCE_MS = 20_000;
const LINK_CHECK_MS = 1000;

/** The name of the ride's file on the device, in UTC. Nothing in the app calls this yet. */
export const rideName = (id: number): string =>
  `${new Date(id * 1000).toISOString().slice(0, 19).replace(/[T:]/g, '-')}.fit`;

/** The length of each frame's head: ride id, remaining frames, frame number. */
const FRAME_HEAD = 13;

/**
 * Returns the ids of all rides, in the device's order. The list ends where the device stops answering. With
 * `mustAnswer`, it throws if there was no answer at all.
 */
export async function rideList({ mustAnswer = false } = {}): Promise<number[]> {
  const ids: number[] = [];
  const asked = new Set<number>();
  for (let cursor = 0; !asked.has(cursor); cursor = ids.at(-1)!) {
    asked.add(cursor);
    const reply = await command([0x40, 0x49, ...le32(cursor)], [0x40, 0x49], START_REPLY_MS);
    if (!isDone(reply) || reply.length < 5) {
      if (mustAnswer && cursor === 0)
        throw new Error(
          either('The C406 didn’t send its activities', 'Le C406 n’a pas envoyé ses activités'),
        );
      break;
    }
    const before = ids.length;
    for (let at = 5; at + 4 <= reply.length; at += 4) ids.push(u32(reply, at));
    if (reply[4] === 0 || ids.length === before) break;
  }
  return ids;
}

interface DownloadOptions {
  /** How long the device may be silent. */
  silenceMs?: number;
  /** The file's size when it was last read. If it hasn't grown, the download ends early. */
  knownSize?: number;
}

/** Downloads a ride's FIT file. Null if it didn't arrive whole, or hasn't grown. */
export async function downloadRide(
  id: number,
  { silenceMs = SILENCE_MS, knownSize = Number.NaN }: DownloadOptions = {},
): Promise<Uint8Array | null> {
  const { clock } = phone();
  const frames: Uint8Array[] = [];
  let end: (isWhole: boolean) => void = () => {};
  const ended = new Promise<boolean>((resolve) => {
    end = resolve;
  });
  let lastFrameMs = clock.now();
  // The file may arrive before the reply to the command.
  const stopListening = onNotify((channel, frame) => {
    if (channel !== 'cc03' || frame.length < FRAME_HEAD || u32(frame, 0) !== id) return;
    lastFrameMs = clock.now();
    frames.push(frame);
    if (frames.length === 1 && hasSameSize(frame, knownSize)) end(false);
    else if (u32(frame, 4) === 0) end(true);
  });
  const stopChecking = clock.every(LINK_CHECK_MS, () => {
    if (clock.now() - lastFrameMs >= silenceMs) end(false);
    // Nothing reports a lost connection, but this call then fails.
    getMtu().catch(() => end(false));
  });
  try {
    const reply = await command([0x40, 0x4a, ...le32(id)], [0x40, 0x4a], START_REPLY_MS);
    return isDone(reply) && (await ended) ? reassembleFit(frames) : null;
  } finally {
    stopChecking();
    stopListening();
  }
}

/**
 * Whether a file has the same size as before. Its first frame shows that, because all frames except the last are
 * equally long.
 */
function hasSameSize(first: Uint8Array, size: number): boolean {
  const [after, length] = [u32(first, 4), first.length - FRAME_HEAD];
  return size > after * length && size <= (after + 1) * length;
}

/** Null unless the frames make a whole file with correct checksums. */
function reassembleFit(frames: readonly Uint8Array[]): Uint8Array | null {
  const sorted = [...frames].sort((one, other) => u16(one, 10) - u16(other, 10));
  const bytes = concat(...sorted.map((frame) => frame.subarray(FRAME_HEAD)));
  if (bytes.length < 14 || !isFit(bytes)) return null;
  const end = bytes[0]! + u32(bytes, 4);
  if (bytes.length < end + 2) return null;
  const isIntact =
    fitCrc(bytes.subarray(0, 12)) === u16(bytes, 12) && fitCrc(bytes.subarray(0, end)) === u16(bytes, end);
  return isIntact ? bytes.slice(0, end + 2) : null;
}
