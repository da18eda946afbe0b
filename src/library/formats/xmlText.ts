import { bytesToUtf8 } from '../../base/bytes.ts';

/** The encoding that a file declares. The declaration itself is always in plain letters. */
const DECLARED = /^(\s*<\?xml[^>]*?encoding=["'])([\w.:-]+)/;

/** Decodes an XML file from the encoding that it declares. The text then declares UTF-8, in which the app stores it. */
export function decodeXml(bytes: Uint8Array): string {
  return decode(bytes).replace(DECLARED, '$1UTF-8');
}

function decode(bytes: Uint8Array): string {
  const [first, second, third] = bytes;
  // Two bytes per letter, with or without a byte order mark.
  if ((first === 0xff && second === 0xfe) || (first === 0x3c && second === 0)) return read(bytes, 'utf-16le');
  if ((first === 0xfe && second === 0xff) || (first === 0 && second === 0x3c)) return read(bytes, 'utf-16be');
  if (first === 0xef && second === 0xbb && third === 0xbf) return read(bytes, 'utf-8');
  const head = String.fromCharCode(...bytes.subarray(0, 200));
  const name = DECLARED.exec(head)?.[2] ?? 'utf-8';
  return /^utf-?8$/i.test(name) ? bytesToUtf8(bytes) : read(bytes, name);
}

function read(bytes: Uint8Array, encoding: string): string {
  try {
    return new TextDecoder(encoding).decode(bytes);
  } catch {
    return bytesToUtf8(bytes);
  }
}
