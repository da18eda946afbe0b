import { concat, le16, le32 } from '../../base/bytes.ts';

const utf8 = new TextEncoder();

export function f32(value: number): Uint8Array {
  const bytes = new Uint8Array(4);
  new DataView(bytes.buffer).setFloat32(0, value, true);
  return bytes;
}

/** Degrees in units of 1e-7. */
export const e7 = (degrees: number) => le32(Math.round(degrees * 1e7));

/** The year takes two bytes; month, day, hour, minute and second take one each. */
export function utcBytes(ms: number): number[] {
  const [year = 0, ...rest] = new Date(ms).toISOString().split(/\D/).map(Number);
  return [...le16(year), ...rest.slice(0, 5)];
}

export const textBytes = (text: string) => utf8.encode(text);
/** A text that ends with a zero byte. */
export const textZ = (text: string) => concat(utf8.encode(text), [0]);

/** One byte for each character. The rest of the field is zero. */
export function latinField(text: string, width: number, most = width): Uint8Array {
  const field = new Uint8Array(width);
  for (let i = 0; i < Math.min(text.length, most); i++) field[i] = text.charCodeAt(i) & 255;
  return field;
}

/** At most `most` bytes of UTF-8, with whole characters only. The rest of the field is zero. */
export function utf8Field(text: string, width: number, most: number): Uint8Array {
  const field = new Uint8Array(width);
  utf8.encodeInto(text, field.subarray(0, most));
  return field;
}
