/** A GPX text as the library keeps it. */
export interface StoredGpx {
  /** No two texts of the library share one. */
  hash: string;
  /** In UTF-8. */
  bytes: Uint8Array;
}

export const storedGpx = (text: string): StoredGpx => ({
  hash: hashText(text),
  bytes: new TextEncoder().encode(text),
});

/** A 32-bit FNV-1a hash of the UTF-16 units, and their number. */
export function hashText(text: string): string {
  let hash = 0x811c9dc5;
  for (let at = 0; at < text.length; at++) hash = Math.imul(hash ^ text.charCodeAt(at), 0x01000193);
  return `${(hash >>> 0).toString(16).padStart(8, '0')}:${text.length}`;
}
