import { bytesToUtf8, viewOf } from '../../base/bytes.ts';

/** Reads some fields of one kind of message. */
export interface FitMessageReader {
  /** Field numbers of the published profile. 253 is the time, also where the file tells it in short form. */
  fields: readonly number[];
  /**
   * Called for each message in file order. `values` holds the fields in the order above, NaN for a missing
   * one; it is used again for the next message.
   */
  read(values: Float64Array, message: FitMessage): void;
}

export interface FitMessage {
  /** A text field of the message at hand; "" when it has none. */
  text(field: number): string;
}

/** A message of a kind that the file never described: from there on nothing can be read. */
export class FitFault extends Error {
  readonly localType: number;
  constructor(localType: number) {
    super(`Damaged FIT file: undefined message of local type ${localType}`);
    this.localType = localType;
  }
}

const TIMESTAMP = 253;
const STRING = 7;
/** Bytes of the checksum that follows the messages. */
const CRC = 2;

/** Bytes of each base type that is read, by the low five bits of its code; strings and 64-bit types aren't. */
const SIZES = [1, 1, 1, 2, 2, 4, 4, 0, 4, 8, 1, 2, 4];

const hasSignature = (bytes: Uint8Array): boolean =>
  bytes[8] === 0x2e && bytes[9] === 0x46 && bytes[10] === 0x49 && bytes[11] === 0x54;

/** True for bytes that begin as a FIT file does. */
export const isFit = (bytes: Uint8Array): boolean => bytes.length >= 12 && hasSignature(bytes);

/** Where the messages end by the file's own word; a device that was switched off midway hasn't told. */
function fitEnd(view: DataView): number {
  const size = view.getUint32(4, true);
  return size ? view.getUint8(0) + size : Number.POSITIVE_INFINITY;
}

/** What a definition says about the messages that follow it, worked out once. */
interface Plan {
  /** Bytes of a message after its header byte. */
  size: number;
  littleEndian: boolean;
  reader: FitMessageReader | undefined;
  values: Float64Array;
  /** One entry per field that is read: its place in `values`, its offset and its base type. */
  slots: number[];
  offsets: number[];
  types: number[];
  timeSlot: number;
  /** -1 without a time field. */
  timeOffset: number;
  timeType: number;
  texts: Map<number, { offset: number; size: number }>;
}

/**
 * Walks the messages of a FIT file and hands those with a reader, by global message number, to it. Checksums
 * aren't looked at: many devices write wrong ones. Tells whether the file is whole; of one that was cut, all whole
 * messages are read. Several files may stand one after the other: they are read as one.
 */
export function walkFit(bytes: Uint8Array, readers: Readonly<Record<number, FitMessageReader>>): boolean {
  const view = viewOf(bytes);
  const toldEnd = fitEnd(view);
  const end = Math.min(bytes.length, toldEnd);
  const plans: (Plan | undefined)[] = [];
  let at = bytes[0] ?? 0;
  let time = 0;
  let start = 0;
  let current: Plan | undefined;
  const message: FitMessage = {
    text(field) {
      const place = current?.texts.get(field);
      if (!place) return '';
      const from = start + place.offset;
      const text = bytes.subarray(from, from + place.size);
      const zero = text.indexOf(0);
      return bytesToUtf8(zero < 0 ? text : text.subarray(0, zero));
    },
  };

  while (at < end) {
    const header = bytes[at++]!;
    const compressed = header >= 0x80;
    if (!compressed && header & 0x40) {
      const definition = readDefinition(view, at, (header & 0x20) !== 0, readers);
      if (!definition) return false;
      plans[header & 15] = definition.plan;
      at = definition.end;
      continue;
    }
    const localType = compressed ? (header >> 5) & 3 : header & 15;
    const plan = plans[localType];
    if (!plan) throw new FitFault(localType);
    start = at;
    at += plan.size;
    if (at > end) return false;

    let own = Number.NaN;
    if (plan.timeOffset >= 0)
      own = readNumber(view, start + plan.timeOffset, plan.timeType, plan.littleEndian);
    if (compressed && Number.isNaN(own)) {
      own = time - (time % 32) + (header & 31);
      if (own < time) own += 32;
    }
    if (!Number.isNaN(own)) time = own;

    const { reader, values, slots, offsets, types, littleEndian } = plan;
    if (!reader) continue;
    for (let i = 0; i < slots.length; i++) {
      values[slots[i]!] = readNumber(view, start + offsets[i]!, types[i]!, littleEndian);
    }
    if (plan.timeSlot >= 0) values[plan.timeSlot] = own;
    current = plan;
    reader.read(values, message);
  }
  const next = bytes.subarray(toldEnd + CRC);
  return isFit(next) ? walkFit(next, readers) : toldEnd <= bytes.length;
}

/** None when the definition itself is cut off. */
function readDefinition(
  view: DataView,
  at: number,
  hasDeveloperFields: boolean,
  readers: Readonly<Record<number, FitMessageReader>>,
): { plan: Plan; end: number } | null {
  if (at + 5 > view.byteLength) return null;
  const littleEndian = view.getUint8(at + 1) === 0;
  const reader = readers[view.getUint16(at + 2, littleEndian)];
  const wanted = reader?.fields ?? [];
  const plan: Plan = {
    size: 0,
    littleEndian,
    reader,
    values: new Float64Array(wanted.length).fill(Number.NaN),
    slots: [],
    offsets: [],
    types: [],
    timeSlot: wanted.indexOf(TIMESTAMP),
    timeOffset: -1,
    timeType: 0,
    texts: new Map(),
  };
  let end = at + 5 + view.getUint8(at + 4) * 3;
  if (end > view.byteLength) return null;
  for (let field = at + 5; field < end; field += 3) {
    const number = view.getUint8(field);
    const size = view.getUint8(field + 1);
    const type = view.getUint8(field + 2) & 31;
    if (type === STRING) plan.texts.set(number, { offset: plan.size, size });
    else if (size === SIZES[type]) {
      if (number === TIMESTAMP) {
        plan.timeOffset = plan.size;
        plan.timeType = type;
      } else if (wanted.includes(number)) {
        plan.slots.push(wanted.indexOf(number));
        plan.offsets.push(plan.size);
        plan.types.push(type);
      }
    }
    plan.size += size;
  }
  if (hasDeveloperFields) {
    if (end >= view.byteLength) return null;
    const fields = end + 1;
    end = fields + view.getUint8(end) * 3;
    if (end > view.byteLength) return null;
    for (let field = fields; field < end; field += 3) plan.size += view.getUint8(field + 1);
  }
  return { plan, end };
}

/** NaN for the value by which the type says "none". */
function readNumber(view: DataView, at: number, type: number, littleEndian: boolean): number {
  let value: number;
  let none: number;
  switch (type) {
    case 0:
    case 2:
      value = view.getUint8(at);
      none = 0xff;
      break;
    case 1:
      value = view.getInt8(at);
      none = 0x7f;
      break;
    case 3:
      value = view.getInt16(at, littleEndian);
      none = 0x7fff;
      break;
    case 4:
      value = view.getUint16(at, littleEndian);
      none = 0xffff;
      break;
    case 5:
      value = view.getInt32(at, littleEndian);
      none = 0x7fffffff;
      break;
    case 6:
      value = view.getUint32(at, littleEndian);
      none = 0xffffffff;
      break;
    case 8:
      return view.getFloat32(at, littleEndian);
    case 9:
      return view.getFloat64(at, littleEndian);
    case 10:
      value = view.getUint8(at);
      none = 0;
      break;
    case 11:
      value = view.getUint16(at, littleEndian);
      none = 0;
      break;
    default:
      value = view.getUint32(at, littleEndian);
      none = 0;
  }
  return value === none ? Number.NaN : value;
}
