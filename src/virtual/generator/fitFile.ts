/** Types of the published FIT format: code, size in bytes, and the value that means "missing". */
const types = {
  enum: { code: 0x00, size: 1, none: 0xff },
  sint8: { code: 0x01, size: 1, none: 0x7f },
  uint8: { code: 0x02, size: 1, none: 0xff },
  uint16: { code: 0x84, size: 2, none: 0xffff },
  sint32: { code: 0x85, size: 4, none: 0x7fffffff },
  uint32: { code: 0x86, size: 4, none: 0xffffffff },
  uint32z: { code: 0x8c, size: 4, none: 0 },
  string: { code: 0x07, size: 0, none: 0 },
} as const;

type FitType = keyof typeof types;
export type FitField = readonly [number: number, type: FitType];
type FitValue = number | string | null;

const encoder = new TextEncoder();

const putValue = {
  1: (view: DataView, at: number, value: number) => view.setUint8(at, value & 0xff),
  2: (view: DataView, at: number, value: number) => view.setUint16(at, value & 0xffff, true),
  4: (view: DataView, at: number, value: number) => view.setUint32(at, value >>> 0, true),
};

/** Writes one FIT file, message by message, little-endian. */
export function startFitFile() {
  let bytes = new Uint8Array(64 * 1024);
  let view = new DataView(bytes.buffer);
  let length = 14;
  const localTypes = new Map<string, number>();

  const room = (more: number) => {
    if (length + more <= bytes.length) return;
    const larger = new Uint8Array(bytes.length * 2 + more);
    larger.set(bytes);
    bytes = larger;
    view = new DataView(bytes.buffer);
  };

  return {
    /** Defines the form of the message if it is new, then writes the values in the fields' order. */
    message(global: number, fields: readonly FitField[], values: readonly FitValue[]) {
      const texts = values.map((value) => (typeof value === 'string' ? encoder.encode(value) : null));
      const sizes = fields.map(([, type], i) => types[type].size || (texts[i]?.length ?? 0) + 1);
      const form = `${global}:${fields.map(([number], i) => `${number}/${sizes[i]}`)}`;
      room(16 + fields.length * 3 + sizes.reduce((sum, size) => sum + size, 0));

      let local = localTypes.get(form);
      if (local === undefined) {
        local = localTypes.size;
        if (local > 15) throw new Error('A FIT file has room for 16 forms of messages');
        localTypes.set(form, local);
        view.setUint8(length, 0x40 | local);
        view.setUint8(length + 1, 0);
        view.setUint8(length + 2, 0);
        view.setUint16(length + 3, global, true);
        view.setUint8(length + 5, fields.length);
        length += 6;
        fields.forEach(([number, type], i) => {
          bytes.set([number, sizes[i]!, types[type].code], length);
          length += 3;
        });
      }
      bytes[length++] = local;
      fields.forEach(([, type], i) => {
        const value = values[i];
        const text = texts[i];
        const size = sizes[i]!;
        if (text) bytes.set(text, length);
        else if (size === 1 || size === 2 || size === 4) {
          putValue[size](view, length, typeof value === 'number' ? Math.round(value) : types[type].none);
        }
        length += size;
      });
    },
    finish(): Uint8Array {
      room(2);
      view.setUint8(0, 14);
      view.setUint8(1, 0x20);
      view.setUint16(2, 2194, true);
      view.setUint32(4, length - 14, true);
      bytes.set(encoder.encode('.FIT'), 8);
      view.setUint16(12, checksum(bytes.subarray(0, 12)), true);
      view.setUint16(length, checksum(bytes.subarray(0, length)), true);
      return bytes.slice(0, length + 2);
    },
  };
}

/** CRC-16 with the reversed polynomial 0x8005. Bytes that end with their own checksum give 0. */
export function checksum(bytes: Uint8Array): number {
  let crc = 0;
  for (const byte of bytes) {
    crc ^= byte;
    for (let bit = 0; bit < 8; bit++) crc = crc & 1 ? (crc >>> 1) ^ 0xa001 : crc >>> 1;
  }
  return crc;
}
