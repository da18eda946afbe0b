/** Reads some fields of one kind of message. */
export interface FitMessageReader {
  /** Field numbers from the published profile. 253 is the time, even if the file has it in short form. */
  fields: readonly number[];
  /**
   * Called for each message in file order. `values` holds the fields in the order above, NaN for a missing one. The
   * array is reused for the next message.
   */
  read(values: Float64Array, message: FitMessage): void;
}

export interface FitMessage {
  /** A text field of the current message; "" if it has none. */
  text(field: number): string;
}

/** Readers by the number of the message that they read. */
export type FitMessageReaders = Readonly<Record<number, FitMessageReader>>;

const TIMESTAMP = 253;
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
  /** The fields to read, except the time, each with its index in `values`. */
  wanted: { slot: number; place: FieldPlace }[];
  timeSlot: number;
  /** All fields that hold a number or a text. */
  places: Map<number, FieldPlace>;
  time: FieldPlace | undefined;
}

/** Null if the definition is cut off, or if no device writes one like it. */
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
  const fields = reader?.fields ?? [];
  const plan: Plan = {
    global,
    size: 0,
    littleEndian,
    reader,
    values: new Float64Array(fields.length).fill(Number.NaN),
    wanted: [],
    timeSlot: fields.indexOf(TIMESTAMP),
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
    const place = { offset: plan.size, size, type };
    const slot = number === TIMESTAMP ? -1 : fields.indexOf(number);
    if (isNumber || type === STRING) plan.places.set(number, place);
    if (isNumber && slot >= 0) plan.wanted.push({ slot, place });
    plan.size += size;
  }
  plan.time = plan.places.get(TIMESTAMP);
  if (hasDeveloperFields) {
    if (end >= view.byteLength) return null;
    const first = end + 1;
    end = first + view.getUint8(end) * 3;
    if (end > view.byteLength) return null;
    for (let field = first; field < end; field += 3) plan.size += view.getUint8(field + 1);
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

/** NaN for the value that means "none" in this type. */
function readNumber(view: DataView, at: number, type: number, littleEndian: boolean): number {
  switch (type) {
    case 0:
    case 2:
      return unless(0xff, view.getUint8(at));
    case 1:
      return unless(0x7f, view.getInt8(at));
    case 3:
      return unless(0x7fff, view.getInt16(at, littleEndian));
    case 4:
      return unless(0xffff, view.getUint16(at, littleEndian));
    case 5:
      return unless(0x7fffffff, view.getInt32(at, littleEndian));
    case 6:
      return unless(0xffffffff, view.getUint32(at, littleEndian));
    case 8:
      return view.getFloat32(at, littleEndian);
    case 9:
      return view.getFloat64(at, littleEndian);
    case 10:
      return unless(0, view.getUint8(at));
    case 11:
      return unless(0, view.getUint16(at, littleEndian));
    default:
      return unless(0, view.getUint32(at, littleEndian));
  }
}

const unless = (none: number, value: number): number => (value === none ? Number.NaN : value);
