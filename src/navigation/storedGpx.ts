import { decodeXml } from '../library/formats/xmlText.ts';

/** A GPX file as the library keeps it. */
export interface StoredGpx {
  /** No two texts of the library share one. */
  hash: string;
  /** In UTF-8. */
  bytes: Uint8Array;
}

/** A file may be in whatever encoding. */
export const textOfGpx = (source: string | Uint8Array): string =>
  typeof source === 'string' ? source : decodeXml(source);

/** Of a text, or of a file in whatever encoding. */
export function storedGpx(source: string | Uint8Array): StoredGpx {
  const text = textOfGpx(source);
  return { hash: hashText(text), bytes: new TextEncoder().encode(text) };
}

/** A 32-bit FNV-1a hash of the UTF-16 units, and their number. */
export function hashText(text: string): string {
  let hash = 0x811c9dc5;
  for (let at = 0; at < text.length; at++) hash = Math.imul(hash ^ text.charCodeAt(at), 0x01000193);
  return `${(hash >>> 0).toString(16).padStart(8, '0')}:${text.length}`;
}
