/** Fields of the first generation's formats. */

const LONGEST_NAME = 15;

/** One byte a letter. */
const latinBytes = (text: string): number[] =>
  Array.from({ length: Math.min(text.length, LONGEST_NAME) }, (_, i) => text.charCodeAt(i) & 255);

/** The rest of the field stays as it is. */
export const writeLatin = (bytes: Uint8Array, at: number, text: string): void =>
  bytes.set(latinBytes(text), at);

/** A name as it comes back: letters beyond Latin-1 turn into others. */
export const storedLatin = (text: string): string => String.fromCharCode(...latinBytes(text)).trim();

/** Degrees as whole 1e-7 degrees; a half goes to the even neighbour. */
export function e7(degrees: number): number {
  const exact = degrees * 1e7;
  const below = Math.floor(exact);
  if (exact - below !== 0.5) return Math.round(exact);
  return below % 2 === 0 ? below : below + 1;
}
