/*
 * Packs numbered payloads into one run of bytes and unpacks them again. Writing puts six zero
 * bytes and a marker in front, while reading searches for the marker and ignores whatever precedes
 * it. Entries then follow each other without a count, so they have to end exactly where the bytes
 * end.
 */
import { concat, le16, le32, viewOf } from '../../base/bytes.ts';
import { textBytes } from './byteParts.ts';

/** The bytes before the container in the watch's answers. */
const REPLY_HEADER = new Uint8Array(6);
export const MAGIC = textBytes('SBEM0102');

export interface SbemEntry {
  id: number;
  payload: Uint8Array;
}

export const entry = (id: number, ...payload: (Uint8Array | readonly number[])[]): SbemEntry => ({
  id,
  payload: concat(...payload),
});

/** IDs from 255 on are written in the long form. */
export function encodeSbem(entries: readonly SbemEntry[]): Uint8Array {
  return concat(
    REPLY_HEADER,
    MAGIC,
    ...entries.map(({ id, payload }) =>
      concat(
        id < 255 ? [id] : [255, ...le16(id)],
        payload.length < 255 ? [payload.length] : [255, ...le32(payload.length)],
        payload,
      ),
    ),
  );
}

/** Reads entries with one-byte IDs. Null if the bytes don't contain a complete container. */
export function decodeSbem(bytes: Uint8Array): SbemEntry[] | null {
  const start = findMagic(bytes);
  if (start < 0) return null;
  const view = viewOf(bytes);
  const entries: SbemEntry[] = [];
  let at = start + MAGIC.length;
  while (at < bytes.length) {
    if (at + 2 > bytes.length) return null;
    const id = bytes[at]!;
    let length = bytes[at + 1]!;
    at += 2;
    // A length byte of 255 announces four more bytes, lowest first: a payload of 300 bytes has the
    // prefix 255, 44, 1, 0, 0.
    if (length === 255) {
      if (at + 4 > bytes.length) return null;
      length = view.getUint32(at, true);
      at += 4;
    }
    if (at + length > bytes.length) return null;
    // The payload is a copy, so changing an entry later leaves the bytes it was read from as they
    // were.
    entries.push({ id, payload: bytes.slice(at, at + length) });
    at += length;
  }
  return entries;
}

function findMagic(bytes: Uint8Array): number {
  for (let at = 0; at + MAGIC.length <= bytes.length; at++) {
    if (MAGIC.every((byte, i) => bytes[at + i] === byte)) return at;
  }
  return -1;
}
