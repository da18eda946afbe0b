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

/** By the number of the message they read. */
export type FitMessageReaders = Readonly<Record<number, FitMessageReader>>;

export const TIMESTAMP = 253;
const STRING = 7;

/** Bytes of each base type, by the low five bits of its code. Strings may have any length; 64-bit types aren't read. */
const SIZES = [1, 1, 1, 2, 2, 4, 4, 1, 4, 8, 1, 2, 4, 1, 8, 8, 8];
const READ_TYPES = 13;

interface FieldPlace {
  offset: number;
  size: number;
  type: number;
}

/** What a definition says about the messages that follow it, worked out once. */
export interface Plan {
  /** The kind of message. */
  global: number;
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
  /** All that holds a number or a text. */
  places: Map<number, FieldPlace>;
  time: FieldPlace | undefined;
}

/** None when the definition is cut off, or when no device writes such a one. */
export function readDefinition(
  view: DataView,
  at: number,
  hasDeveloperFields: boolean,
  readers: FitMessageReaders,
): { plan: Plan; end: number } | null {
  if (at + 5 > view.byteLength || view.getUint8(at + 1) > 1) return null;
  const littleEndian = view.getUint8(at + 1) === 0;
  const global = view.getUint16(at + 2, littleEndian);
  const reader = readers[global];
  const wanted = reader?.fields ?? [];
  const plan: Plan = {
    global,
    size: 0,
    littleEndian,
    reader,
    values: new Float64Array(wanted.length).fill(Number.NaN),
    slots: [],
    offsets: [],
    types: [],
    timeSlot: wanted.indexOf(TIMESTAMP),
    places: new Map(),
    time: undefined,
  };
  let end = at + 5 + view.getUint8(at + 4) * 3;
  if (end > view.byteLength) return null;
  for (let field = at + 5; field < end; field += 3) {
    const number = view.getUint8(field);
    const size = view.getUint8(field + 1);
    const type = view.getUint8(field + 2) & 31;
    if (!SIZES[type]) return null;
    const isNumber = type !== STRING && type < READ_TYPES && size === SIZES[type];
    if (isNumber || type === STRING) plan.places.set(number, { offset: plan.size, size, type });
    if (isNumber && number !== TIMESTAMP && wanted.includes(number)) {
      plan.slots.push(wanted.indexOf(number));
      plan.offsets.push(plan.size);
      plan.types.push(type);
    }
    plan.size += size;
  }
  plan.time = plan.places.get(TIMESTAMP);
  if (hasDeveloperFields) {
    if (end >= view.byteLength) return null;
    const fields = end + 1;
    end = fields + view.getUint8(end) * 3;
    if (end > view.byteLength) return null;
    for (let field = fields; field < end; field += 3) plan.size += view.getUint8(field + 1);
  }
  return { plan, end };
}

/** A field's text up to its first zero. */
export function textAt(bytes: Uint8Array, plan: Plan, start: number, field: number): Uint8Array {
  const place = plan.places.get(field);
  if (place?.type !== STRING) return new Uint8Array();
  const text = bytes.subarray(start + place.offset, start + place.offset + place.size);
  const zero = text.indexOf(0);
  return zero < 0 ? text : text.subarray(0, zero);
}

/** A field's number in the message that begins at `start`; NaN without one. */
export function numberAt(view: DataView, plan: Plan, start: number, place: FieldPlace | undefined): number {
  if (!place || place.type === STRING) return Number.NaN;
  return readNumber(view, start + place.offset, place.type, plan.littleEndian);
}

/** NaN for the value by which the type says "none". */
export function readNumber(view: DataView, at: number, type: number, littleEndian: boolean): number {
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
