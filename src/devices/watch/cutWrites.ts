import { sameBytes } from '../../base/bytes.ts';

/**
 * What a write leaves whose link broke off: the new bytes up to a place, behind it the old ones, and between the two perhaps
 * memory that was erased to be written. Whatever else stands there, somebody has written since.
 */

const ERASED = 0xff;
/** Bytes. Fewer of them may be somebody's own "none". */
const LEAST_ERASED = 64;

/** Whether the bytes are what such a write leaves on its way through these states. */
export const isCutWrite = (held: Uint8Array, states: readonly Uint8Array[]): boolean =>
  states.some((next, at) => sameBytes(held, next) || isBetween(held, states[at - 1] ?? next, next));

function isBetween(held: Uint8Array, before: Uint8Array, next: Uint8Array): boolean {
  const length = Math.max(held.length, before.length, next.length);
  let newUntil = 0;
  while (newUntil < length && held[newUntil] === (next[newUntil] ?? before[newUntil])) newUntil++;
  let oldFrom = length;
  while (oldFrom > newUntil && held[oldFrom - 1] === before[oldFrom - 1]) oldFrom--;
  return oldFrom === newUntil || isErased(held, newUntil, oldFrom);
}

/** What stood there may have been like erased memory itself, on both sides: that counts for the length. */
function isErased(held: Uint8Array, from: number, to: number): boolean {
  let [start, end] = [from, from];
  while (held[start - 1] === ERASED) start--;
  while (held[end] === ERASED) end++;
  return end >= to && (end - start >= LEAST_ERASED || end === held.length);
}

/** Whether the bytes come from the new ones rather than the old ones; so they do where the two are the same. */
export function isNearerTo(next: Uint8Array, before: Uint8Array, held: Uint8Array): boolean {
  let lead = 0;
  for (let at = 0; at < Math.max(next.length, before.length); at++) {
    if (next[at] !== before[at]) lead += Number(held[at] === next[at]) - Number(held[at] === before[at]);
  }
  return lead >= 0;
}
