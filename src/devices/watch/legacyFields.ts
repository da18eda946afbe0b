import { plainLatin } from '../../base/letters.ts';
import { LONGEST_NAME } from './navigationRegions.ts';

/** Fields of the first generation's formats. */

/** One byte a letter; the rest of the field stays as it is. */
export const writeLatin = (bytes: Uint8Array, at: number, text: string): void =>
  bytes.set(
    Array.from(text.slice(0, LONGEST_NAME), (letter) => letter.charCodeAt(0)),
    at,
  );

/** A name as the watch keeps it, in the nearest letters that it has. */
export const storedLatin = (text: string, most = LONGEST_NAME): string =>
  plainLatin(text).slice(0, most).trim();

/** Degrees as whole 1e-7 degrees; a half goes to the even neighbour. */
export function e7(degrees: number): number {
  const exact = degrees * 1e7;
  const below = Math.floor(exact);
  if (exact - below !== 0.5) return Math.round(exact);
  return below % 2 === 0 ? below : below + 1;
}
