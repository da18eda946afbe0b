const REPLACEMENT = '\ufffd';
const BEYOND_UNICODE = 0x110000;

/**
 * Reads UTF-8 as watches write it: continuation bytes aren't checked. A byte that starts no sequence, or a sequence
 * that is cut off at the end, becomes one replacement character.
 */
export function readWatchText(bytes: Uint8Array, start: number, end: number): string {
  let text = '';
  for (let at = start; at < end; ) {
    const length = sequenceLength(bytes[at]!);
    const isWhole = length > 0 && at + length <= end;
    const code = isWhole ? codePoint(bytes, at, length) : BEYOND_UNICODE;
    const isLetter = code < BEYOND_UNICODE;
    text += isLetter ? String.fromCodePoint(code) : REPLACEMENT;
    at += isLetter ? length : 1;
  }
  return text;
}

function codePoint(bytes: Uint8Array, at: number, length: number): number {
  let code = length === 1 ? bytes[at]! : bytes[at]! & (0x7f >> length);
  for (let next = 1; next < length; next++) code = (code << 6) | (bytes[at + next]! & 0x3f);
  return code;
}

/** The offset of the first zero byte, or `end`. */
export function endOfText(bytes: Uint8Array, start: number, end: number): number {
  let at = start;
  while (at < end && bytes[at] !== 0) at++;
  return at;
}

function sequenceLength(first: number): number {
  if (first < 0x80) return 1;
  if (first >> 5 === 0b110) return 2;
  if (first >> 4 === 0b1110) return 3;
  return first >> 3 === 0b11110 ? 4 : 0;
}
