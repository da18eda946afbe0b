/** The start of FIT time, in Unix seconds. */
export const FIT_EPOCH_S = 631_065_600;

/** Code and size in bytes of the FIT types that are written, and their value for "none". */
const types = {
  enum: { code: 0x00, size: 1, none: 0xff },
  sint8: { code: 0x01, size: 1, none: 0x7f },
  uint8: { code: 0x02, size: 1, none: 0xff },
  uint16: { code: 0x84, size: 2, none: 0xffff },
  sint32: { code: 0x85, size: 4, none: 0x7fffffff },
  uint32: { code: 0x86, size: 4, none: 0xffffffff },
} as const;

type FitType = keyof typeof types;

/** Messages of one kind. Each row has its values in the order of the fields, null for a missing one. */
export interface FitTable {
  message: number;
  /** Number and type. */
  fields: readonly `${number} ${FitType}`[];
  rows: readonly (readonly (number | null)[])[];
}

const HEADER = 14;
const PROTOCOL_VERSION = 16;
const PROFILE_VERSION = 2100;
const CRC = 2;

function layoutOf({ message, fields, rows }: FitTable) {
  const columns = fields.map((field) => {
    const [number, type] = field.split(' ') as [string, FitType];
    return { number: Number(number), ...types[type] };
  });
  const rowSize = columns.reduce((sum, { size }) => sum + size, 1);
  return { message, columns, rows, size: 6 + columns.length * 3 + rows.length * rowSize };
}

/**
 * Writes a complete FIT file. A value that is too wide for its field keeps its low bytes. `before`: messages copied
 * from another file, which come first.
 */
export function writeFit(tables: readonly FitTable[], before: Uint8Array = new Uint8Array()): Uint8Array {
  const layouts = tables.map(layoutOf);
  const size = layouts.reduce((sum, layout) => sum + layout.size, before.length);
  const bytes = new Uint8Array(HEADER + size + CRC);
  const view = new DataView(bytes.buffer);
  bytes.set(before, HEADER);
  let at = HEADER + before.length;
  const put = (value: number, width: number) => {
    if (width === 1) view.setUint8(at, value);
    else if (width === 2) view.setUint16(at, value, true);
    else view.setUint32(at, value, true);
    at += width;
  };
  layouts.forEach(({ message, columns, rows }, local) => {
    bytes.set([0x40 | local, 0, 0], at);
    at += 3;
    put(message, 2);
    put(columns.length, 1);
    for (const { number, size: width, code } of columns) {
      bytes.set([number, width, code], at);
      at += 3;
    }
    for (const row of rows) {
      put(local, 1);
      columns.forEach(({ size, none }, i) => {
        put(row[i] ?? none, size);
      });
    }
  });
  return sealFit(bytes, PROFILE_VERSION);
}

/**
 * Fills in the header and the checksums: the first 14 and the last 2 bytes. The records have to be in between already.
 */
export function sealFit(bytes: Uint8Array<ArrayBuffer>, profileVersion: number): Uint8Array<ArrayBuffer> {
  const view = new DataView(bytes.buffer);
  const end = bytes.length - CRC;
  bytes.set([HEADER, PROTOCOL_VERSION]);
  view.setUint16(2, profileVersion, true);
  view.setUint32(4, end - HEADER, true);
  bytes.set([0x2e, 0x46, 0x49, 0x54], 8);
  view.setUint16(12, fitCrc(bytes.subarray(0, 12)), true);
  view.setUint16(end, fitCrc(bytes.subarray(0, end)), true);
  return bytes;
}

/** CRC-16 of each half byte. */
const halfBytes = Array.from({ length: 16 }, (_, value) => {
  let crc = value;
  for (let bit = 0; bit < 4; bit++) crc = crc & 1 ? (crc >> 1) ^ 0xa001 : crc >> 1;
  return crc;
});

export function fitCrc(bytes: Uint8Array): number {
  let crc = 0;
  for (const byte of bytes) {
    crc = (crc >> 4) ^ halfBytes[(crc ^ byte) & 15]!;
    crc = (crc >> 4) ^ halfBytes[(crc ^ (byte >> 4)) & 15]!;
  }
  return crc;
}
