import { decodeXml } from '../library/formats/xmlText.ts';

/** A GPX file as the library keeps it. */
export interface StoredGpx {
  /** Each text in the library has a different one. */
  hash: string;
  /** In UTF-8. */
  bytes: Uint8Array;
}

/** A file may have any encoding. */
export const textOfGpx = (source: string | Uint8Array): string =>
  typeof source === 'string' ? source : decodeXml(source);

/** Takes a text, or a file in any encoding. */
export function storedGpx(source: string | Uint8Array): StoredGpx {
  const text = textOfGpx(source);
  return { hash: hashText(text), bytes: new TextEncoder().encode(text) };
}

/** A 32-bit FNV-1a hash of the UTF-16 units, and the number of units. */
export function hashText(text: string): string {
  let hash = 0x811c9dc5;
  for (let at = 0; at < text.length; at++) hash = Math.imul(hash ^ text.charCodeAt(at), 0x01000193);
  return `${(hash >>> 0).toString(16).padStart(8, '0')}:${text.length}`;
}
