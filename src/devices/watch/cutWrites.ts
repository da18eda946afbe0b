import { sameBytes } from '../../base/bytes.ts';

/**
 * What a write leaves whose link broke off: the new bytes up to a place, behind it the old ones, and between the two perhaps
 * memory that was erased to be written, or a piece in which they are mixed. Whatever else stands there, somebody has written
 * since.
 */

const ERASED = 0xff;
/** What a watch takes at a time. */
const PIECE = 512;
/** Bytes of damage. Somebody's own change may be all ones, or lie just where the cut was, but no field is so long. */
const LEAST_DAMAGE = 64;

/** Whether the bytes are what such a write leaves on its way through these states. */
export const isCutWrite = (held: Uint8Array, states: readonly Uint8Array[]): boolean =>
  states.some((next, at) => sameBytes(held, next) || isBetween(held, states[at - 1] ?? next, next));

function isBetween(held: Uint8Array, before: Uint8Array, next: Uint8Array): boolean {
  const length = Math.max(held.length, before.length, next.length);
  let newUntil = 0;
  while (newUntil < length && held[newUntil] === (next[newUntil] ?? before[newUntil])) newUntil++;
  let oldFrom = length;
  while (oldFrom > newUntil && held[oldFrom - 1] === before[oldFrom - 1]) oldFrom--;
  return (
    oldFrom === newUntil ||
    isErased(held, newUntil, oldFrom) ||
    isMixedPiece(held, before, next, newUntil, oldFrom)
  );
}

/** What stood there may have been like erased memory itself, on both sides: that counts for the length. */
function isErased(held: Uint8Array, from: number, to: number): boolean {
  let [start, end] = [from, from];
  while (held[start - 1] === ERASED) start--;
  while (held[end] === ERASED) end++;
  return end >= to && (end - start >= LEAST_DAMAGE || end === held.length);
}

/** Only a write that was cut leaves some of the new bytes before a piece, and some of the old ones behind it. */
function isMixedPiece(
  held: Uint8Array,
  before: Uint8Array,
  next: Uint8Array,
  from: number,
  to: number,
): boolean {
  const isChanged = (start: number, end?: number) =>
    !sameBytes(before.subarray(start, end), next.subarray(start, end));
  if (to - from > PIECE || !isChanged(0, from) || !isChanged(to)) return false;
  const isForeign = (byte: number, at: number) => byte !== before[from + at] && byte !== next[from + at];
  const foreign = held.subarray(from, to).filter(isForeign).length;
  return foreign === 0 || foreign >= LEAST_DAMAGE;
}

/** Whether the bytes come from the new ones rather than the old ones; so they do where the two are the same. */
export function isNearerTo(next: Uint8Array, before: Uint8Array, held: Uint8Array): boolean {
  let lead = 0;
  for (let at = 0; at < Math.max(next.length, before.length); at++) {
    if (next[at] !== before[at]) lead += Number(held[at] === next[at]) - Number(held[at] === before[at]);
  }
  return lead >= 0;
}
