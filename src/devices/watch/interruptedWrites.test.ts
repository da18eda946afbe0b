/*
 * Checks which memory contents count as the trace of an interrupted write and which point to
 * another writer. Both tables give the bytes held and the states that the write went through in
 * turn. The images are mostly uniform, old bytes being 1 and new ones 2, so that each case differs
 * in one respect.
 */
import { expect, test } from 'vitest';
import { isInterruptedWrite } from './interruptedWrites.ts';

const SIZE = 4096;
const filled = (length: number, byte: number) => new Uint8Array(length).fill(byte);
const joined = (...parts: Uint8Array[]) => Uint8Array.from(parts.flatMap((part) => [...part]));
const changed = (image: Uint8Array, at: number, ...bytes: number[]) => {
  const copy = image.slice();
  copy.set(bytes, at);
  return copy;
};

const before = filled(SIZE, 1);
const next = filled(SIZE, 2);
const oneByte = changed(before, 2000, 7);
/**
 * New bytes up to the given place, then the page if there is one, then old bytes at their usual
 * positions.
 */
const cut = (at: number, page = filled(0, 0)) =>
  joined(next.subarray(0, at), page, before.subarray(at + page.length));
/**
 * Bytes 1536 to 2559 are erased, with the changing byte 2000 among them.
 */
const erasedAround = changed(before, 1536, ...filled(1024, 255));
/**
 * 89 is odd, so 256 neighbouring values all differ and no run of 255 can arise.
 */
const noise = filled(512, 0).map((_, at) => (at * 89 + 17) & 255);
/**
 * Begins with an old byte and ends with a new one, so neither side can shorten the gap of 512.
 */
const half = filled(512, 0).map((_, at) => 1 + (at & 1));

// In the last case the new bytes match up to 70. From 90 down to 70 both the held and the old list
// have ended, which counts as equal, so no gap is left.
test.each<[string, Uint8Array, Uint8Array[]]>([
  ['none of the new bytes', before, [before, next]],
  ['some of the new bytes', cut(1000), [before, next]],
  ['all of the new bytes', next, [before, next]],
  ['part of its second step', cut(1000), [oneByte, before, next]],
  ['an erased page at the start', cut(0, filled(1024, 255)), [before, next]],
  ['memory erased to the end', cut(1000, filled(SIZE - 1000, 255)), [before, next]],
  ['an erased page around the one byte that changes', erasedAround, [before, oneByte]],
  ['a list that has grown only partly', filled(70, 2), [filled(50, 1), filled(90, 2)]],
])('an interrupted write may leave %s', (_, held, states) =>
  expect(isInterruptedWrite(held, states)).toBe(true),
);

// Four bytes of 255 are a gap shorter than 64, so they don't pass as erased. The second of two
// changes fails because a write would have reached byte 100 before byte 900.
test.each<[string, Uint8Array, Uint8Array[]]>([
  ['another value in the same position', changed(before, 2000, 9), [before, oneByte]],
  ['“none” in place of a number', changed(before, 100, 255, 255, 255, 255), [before, next]],
  ['a change to a write that was begun', changed(cut(1024), 1030, 9, 9), [before, next]],
  ['a change to a finished write', changed(next, 4000, 9), [before, next]],
  ['the second of two changes', changed(before, 900, 7), [before, changed(changed(before, 100, 7), 900, 7)]],
  ['alternating old and new bytes', cut(1024, half), [before, next]],
  ['other bytes between the new and the old', cut(1024, noise), [before, next]],
  ['another list', filled(SIZE, 3), [before, next]],
  [
    'a short list over a write that was begun',
    joined(filled(300, 3), cut(1000).subarray(300)),
    [before, next],
  ],
  ['a list without its end', filled(40, 1), [filled(50, 1), filled(50, 2)]],
  ['a longer list', filled(60, 1), [filled(50, 1), filled(50, 2)]],
])('only another writer leaves %s', (_, held, states) =>
  expect(isInterruptedWrite(held, states)).toBe(false),
);
