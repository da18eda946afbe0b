/*
 * Writes a PNG as its signature followed by header, compressed pixel and end chunks.
 */
import { crc32, deflateSync } from 'node:zlib';

/**
 * The 12 extra bytes hold length, type and checksum, four each. The checksum covers type and data,
 * but not the length.
 */
function chunk(type: string, data: Uint8Array) {
  const bytes = Buffer.alloc(data.length + 12);
  bytes.writeUInt32BE(data.length, 0);
  bytes.write(type, 4, 'latin1');
  bytes.set(data, 8);
  bytes.writeUInt32BE(crc32(bytes.subarray(4, data.length + 8)), data.length + 8);
  return bytes;
}

/** Encodes rows of red, green and blue bytes as a PNG. */
export function encodePng(pixels: Uint8Array, width: number, height: number) {
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  // Eight bits a channel, colour type RGB; the last three bytes stay zero.
  header.set([8, 2], 8);
  // Each row starts with a filter byte, left at 0 for no filter, so 256 pixels take 769 bytes.
  const rows = Buffer.alloc(height * (width * 3 + 1));
  for (let row = 0; row < height; row++) {
    rows.set(pixels.subarray(row * width * 3, (row + 1) * width * 3), row * (width * 3 + 1) + 1);
  }
  return Buffer.concat([
    Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]),
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(rows, { level: 4 })),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}
