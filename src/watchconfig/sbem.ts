import { viewOf } from '../base/bytes.ts';

/**
 * The container in which watches send settings, histories and daily values: any bytes, then a magic number, then
 * entries of id, length and payload up to the end.
 */

export interface SbemEntry {
  id: number;
  /** Offsets of the payload in the whole data. */
  start: number;
  end: number;
}

/** Spells "SBEM0102". */
export const SBEM_MAGIC = [0x53, 0x42, 0x45, 0x4d, 0x30, 0x31, 0x30, 0x32] as const;

/** The position of the first magic number, or -1. */
export function findMagic(bytes: Uint8Array): number {
  for (let at = 0; at + SBEM_MAGIC.length <= bytes.length; at++) {
    if (SBEM_MAGIC.every((byte, index) => bytes[at + index] === byte)) return at;
  }
  return -1;
}

/**
 * Returns the entries after the magic number, up to the first one that doesn't fit. With `longIds`, the id byte 255
 * announces an id of two bytes. Without it, 255 is an ordinary id.
 */
export function sbemEntries(bytes: Uint8Array, magicAt: number, { longIds = false } = {}): SbemEntry[] {
  const view = viewOf(bytes);
  const entries: SbemEntry[] = [];
  let at = magicAt + SBEM_MAGIC.length;
  while (at + 2 <= bytes.length) {
    let id = view.getUint8(at++);
    if (longIds && id === 255) {
      if (at + 3 > bytes.length) break;
      id = view.getUint16(at, true);
      at += 2;
    }
    let length = view.getUint8(at++);
    if (length === 255) {
      if (at + 4 > bytes.length) break;
      length = view.getUint32(at, true);
      at += 4;
    }
    if (at + length > bytes.length) break;
    entries.push({ id, start: at, end: at + length });
    at += length;
  }
  return entries;
}

/** Whether the data ends with a whole entry, unlike a reply that was cut short. A single byte may be left over. */
export function endsWhole(bytes: Uint8Array, magicAt: number): boolean {
  const end = sbemEntries(bytes, magicAt).at(-1)?.end ?? magicAt + SBEM_MAGIC.length;
  return bytes.length - end < 2;
}

/** Encodes an entry whose id is below 255. */
export const encodeEntry = (id: number, payload: Uint8Array): Uint8Array =>
  payload.length < 255
    ? Uint8Array.of(id, payload.length, ...payload)
    : Uint8Array.of(id, 255, ...new Uint8Array(Uint32Array.of(payload.length).buffer), ...payload);
