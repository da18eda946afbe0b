import { sameBytes } from '../../base/bytes.ts';

/**
 * When the link breaks off during a write, the memory holds new bytes up to some point and old bytes after it. Between
 * the two there may be memory that was erased for writing. Anything else was written by somebody else since.
 */

const ERASED = 0xff;
/** Bytes. A shorter run may be somebody's own "none" value. */
const LEAST_ERASED = 64;

/** Whether an interrupted write that went through these states in turn may have left these bytes. */
export const isInterruptedWrite = (held: Uint8Array, states: readonly Uint8Array[]): boolean =>
  states.some((next, at) => sameBytes(held, next) || isBetween(held, states[at - 1] ?? next, next));

function isBetween(held: Uint8Array, before: Uint8Array, next: Uint8Array): boolean {
  const length = Math.max(held.length, before.length, next.length);
  let newUntil = 0;
  while (newUntil < length && held[newUntil] === (next[newUntil] ?? before[newUntil])) newUntil++;
  let oldFrom = length;
  while (oldFrom > newUntil && held[oldFrom - 1] === before[oldFrom - 1]) oldFrom--;
  return oldFrom === newUntil || isErased(held, newUntil, oldFrom);
}

/** The bytes before and after may have looked like erased memory already. They count towards its length. */
function isErased(held: Uint8Array, from: number, to: number): boolean {
  let [start, end] = [from, from];
  while (held[start - 1] === ERASED) start--;
  while (held[end] === ERASED) end++;
  return end >= to && (end - start >= LEAST_ERASED || end === held.length);
}

/** Whether the bytes are closer to the new ones than to the old ones. A tie counts as closer to the new ones. */
export function isNearerTo(next: Uint8Array, before: Uint8Array, held: Uint8Array): boolean {
  let lead = 0;
  for (let at = 0; at < Math.max(next.length, before.length); at++) {
    if (next[at] !== before[at]) lead += Number(held[at] === next[at]) - Number(held[at] === before[at]);
  }
  return lead >= 0;
}
