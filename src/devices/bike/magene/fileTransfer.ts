import { concat, le16, le32 } from '../../../base/bytes.ts';
import { either } from '../../../base/language.ts';
import { sleep } from '../../../phone/clock.ts';
import { phone } from '../../../phone/phone.ts';
import { onNotify, write } from './transport.ts';

/** The outcome of sending a route or workout. */
export interface MageneTransferResult {
  ok: boolean;
  /** Why it was refused. */
  error?: string;
  /** For a route: how many points the GPX has. */
  points?: number;
}

const MARK = [0xa5, 0x5a, 0x5a, 0xa5];
const PACKET_HEAD = 13;
const LEAST_CHUNK = 20;
/** The length of a chunk is stored in one byte. */
const LARGEST_CHUNK = 255;

/** Splits the file into numbered packets, each as long as the connection allows. */
export function packets(file: Uint8Array, mtu: number): Uint8Array[] {
  const size = Math.min(LARGEST_CHUNK, Math.max(LEAST_CHUNK, mtu - PACKET_HEAD - 4));
  const count = Math.ceil(file.length / size);
  return Array.from({ length: count }, (_, i) => {
    const chunk = file.subarray(i * size, (i + 1) * size);
    return concat(MARK, le32(file.length), le16(count), le16(i + 1), [chunk.length], chunk);
  });
}

const HEADER_PAUSE_MS = 1500;
const PACKET_PAUSE_MS = 15;
const POLL_MS = 50;
const PATIENCE_MS = 8000;

/** Follows what the device says during a transfer: how many packets it accepts, or that it refuses the file. */
function followCredits() {
  const credit = { granted: 0, refusal: null as string | null };
  const stop = onNotify((channel, value) => {
    if (channel !== 'cc02' || value[1] !== 0x8c) return;
    const status = value[2] ?? 0;
    if (status === 0) credit.granted += value[3] ?? 1;
    else credit.refusal ??= either(`The C406 refused it (${status})`, `Le C406 l’a refusé (${status})`);
  });
  return { credit, stop };
}

/**
 * Sends a header and the file that it announces. If the device grants no packets, or stops doing so, they are sent
 * anyway. Returns the refusal, if there was one.
 */
async function transferFile(
  header: Uint8Array,
  pieces: readonly Uint8Array[],
): Promise<{ error: string | null; packetsSent: number }> {
  const { clock } = phone();
  const { credit, stop } = followCredits();
  try {
    await write('cc02', header);
    await sleep(clock, HEADER_PAUSE_MS);
    let isPaced = credit.granted > 0;
    let idleMs = 0;
    let sent = 0;
    while (sent < pieces.length && !credit.refusal) {
      if (!isPaced || sent < credit.granted) {
        await write('cc03', pieces[sent++]!, false);
        idleMs = 0;
        await sleep(clock, PACKET_PAUSE_MS);
      } else {
        await sleep(clock, POLL_MS);
        idleMs += POLL_MS;
        isPaced = idleMs <= PATIENCE_MS;
      }
    }
    await sleep(clock, 300);
    await write('cc02', [0x40, 0x52]);
    await sleep(clock, 600);
    return { error: credit.refusal, packetsSent: sent };
  } finally {
    stop();
  }
}

/** Sends a file, and returns whether the device accepted it. */
export async function sendFile(
  header: Uint8Array,
  pieces: readonly Uint8Array[],
): Promise<MageneTransferResult> {
  const { error } = await transferFile(header, pieces);
  return error ? { ok: false, error } : { ok: true };
}

/** The current time as the headers store it, in seconds since 1970. */
export const stamp = (): number[] => le32(Math.floor(phone().clock.now() / 1000) & 0x7fffffff);
