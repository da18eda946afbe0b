import { plainLatin } from '../../base/letters.ts';
import { LONGEST_NAME } from './navigationRegions.ts';

/** Fields of the first generation's formats. */

/** Writes one byte per letter, and leaves the rest of the field as it is. */
export const writeLatin = (bytes: Uint8Array, at: number, text: string): void =>
  bytes.set(
    Array.from(text.slice(0, LONGEST_NAME), (letter) => letter.charCodeAt(0)),
    at,
  );

/** A name as the watch stores it, in the closest letters that it has. */
export const storedLatin = (text: string, most = LONGEST_NAME): string =>
  plainLatin(text).slice(0, most).trim();

/** Converts degrees to whole units of 1e-7 degrees. A half is rounded to the even neighbour. */
export function e7(degrees: number): number {
  const exact = degrees * 1e7;
  const below = Math.floor(exact);
  if (exact - below !== 0.5) return Math.round(exact);
  return below % 2 === 0 ? below : below + 1;
}
