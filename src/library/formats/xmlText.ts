import { bytesToUtf8 } from '../../base/bytes.ts';

/** The name that a file gives to its own encoding, which all of them write in plain letters. */
const DECLARED = /^(\s*<\?xml[^>]*?encoding=["'])([\w.:-]+)/;

/** An XML file's text in the encoding that it names; the text then names UTF-8, in which the app stores it. */
export function decodeXml(bytes: Uint8Array): string {
  return decode(bytes).replace(DECLARED, '$1UTF-8');
}

function decode(bytes: Uint8Array): string {
  const [first, second, third] = bytes;
  // Two bytes a letter, with a mark in front or without.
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
