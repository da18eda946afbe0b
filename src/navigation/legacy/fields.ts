/** Fields of the first generation's formats. */

const LONGEST_NAME = 15;

/** One byte a letter; the rest of the field stays as it is. */
export function writeLatin(bytes: Uint8Array, at: number, text: string): void {
  for (let i = 0; i < Math.min(text.length, LONGEST_NAME); i++) bytes[at + i] = text.charCodeAt(i) & 255;
}

/** Degrees as whole 1e-7 degrees; a half goes to the even neighbour. */
export function e7(degrees: number): number {
  const exact = degrees * 1e7;
  const below = Math.floor(exact);
  if (exact - below !== 0.5) return Math.round(exact);
  return below % 2 === 0 ? below : below + 1;
}
