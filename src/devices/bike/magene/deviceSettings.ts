import { le16, le32, u16, u32 } from '../../../base/bytes.ts';
import { wholeNumber } from '../../../base/figures.ts';
import { either } from '../../../base/language.ts';
import { isDone } from './device.ts';
import { command } from './transport.ts';

const range = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, i) => from + i);
const SWITCH = [0, 1];

/** The values that the device accepts for each writable setting. */
export const SETTINGS_ALLOWED = {
  autoBacklight: SWITCH,
  /** Seconds; 0 stays on. */
  backlightDuration: [0, 5, 10, 15, 30, 60],
  backlightLevel: [0, 1, 2],
  /** Minutes; 0 never. */
  autoOff: [0, 5, 10, 15, 20, 30, 40, 60],
  /** Pauses below this speed in km/h; 0 never. */
  autoPause: range(0, 10),
  promptTone: SWITCH,
  keyTone: SWITCH,
  startReminder: SWITCH,
  estimatedPower: SWITCH,
  /** bpm; 0 off. */
  hrAlert: [0, ...range(100, 240)],
  /** W; 0 off. */
  powerAlert: [0, ...range(100, 2500)],
  autoLap: SWITCH,
  /** 0 by distance, 1 by time. */
  autoLapType: SWITCH,
  /** Tenths of a kilometre, or minutes. */
  autoLapValue: range(1, 1000),
} satisfies Record<string, readonly number[]>;

export type WritableSetting = keyof typeof SETTINGS_ALLOWED;
export type MageneSettings = Partial<Record<WritableSetting | 'timezoneOffset', number>>;

/** The position of each field in the device's reply, and its size in bytes. */
const FIELDS: readonly [field: keyof MageneSettings, offset: number, width: 1 | 2 | 4][] = [
  ['timezoneOffset', 3, 4],
  ['autoBacklight', 7, 1],
  ['backlightDuration', 8, 2],
  ['backlightLevel', 10, 1],
  ['autoOff', 11, 1],
  ['autoPause', 12, 1],
  ['promptTone', 13, 1],
  ['keyTone', 14, 1],
  ['startReminder', 15, 1],
  ['estimatedPower', 16, 1],
  ['hrAlert', 17, 1],
  ['powerAlert', 18, 2],
  ['autoLap', 20, 1],
  ['autoLapType', 21, 1],
  ['autoLapValue', 22, 2],
];

/** The length of the reply's head. The block that is written back has none. */
const HEAD = 3;

/** Older firmware sends fewer fields. Null if the layout isn't known. */
function layoutOf({ length }: Uint8Array) {
  if (length < 20) return null;
  return length < 24 ? FIELDS.filter(([, offset]) => offset < 20) : FIELDS;
}

const readNumber = { 1: (bytes: Uint8Array, at: number) => bytes[at]!, 2: u16, 4: u32 };
const numberBytes = { 1: (value: number) => [value & 255], 2: le16, 4: le32 };

export function decodeSettings(reply: Uint8Array): MageneSettings | null {
  const layout = layoutOf(reply);
  return (
    layout &&
    Object.fromEntries(layout.map(([field, offset, width]) => [field, readNumber[width](reply, offset)]))
  );
}

/** Returns the block to write: the device's own, with the changes in it. Throws if a change isn't possible. */
export function patchSettings(reply: Uint8Array, changes: MageneSettings): Uint8Array {
  const layout = layoutOf(reply);
  if (!layout) throw new Error(`unsupported settings block (${reply.length}-byte reply)`);
  const block = reply.slice(HEAD);
  for (const [name, given] of Object.entries(changes)) {
    const field = layout.find(([known]) => known === name);
    const allowed = Object.hasOwn(SETTINGS_ALLOWED, name) && SETTINGS_ALLOWED[name as WritableSetting];
    if (!field || !allowed) throw new Error(`${name} is not a writable setting on this device`);
    const value = wholeNumber(given);
    if (!(allowed as readonly number[]).includes(value)) {
      throw new Error(`${name}=${value} is outside what the device accepts`);
    }
    const [, offset, width] = field;
    block.set(numberBytes[width](value), offset - HEAD);
  }
  return block;
}

async function readBlock(): Promise<Uint8Array | null> {
  const reply = await command([0x40, 0x4c], [0x40, 0x4c]);
  return isDone(reply) && reply.length > HEAD ? reply : null;
}

export async function readSettings(): Promise<MageneSettings | null> {
  const reply = await readBlock();
  return reply && decodeSettings(reply);
}

/** Returns the settings that the device has afterwards, or null if it doesn't send them. */
export async function writeSettings(changes: MageneSettings): Promise<MageneSettings | null> {
  const current = await readBlock();
  if (!current)
    throw new Error(
      either('The settings of the C406 couldn’t be read', 'Les réglages du C406 n’ont pas pu être lus'),
    );
  const reply = await command([0x40, 0x4d, ...patchSettings(current, changes)], [0x40, 0x4d]);
  if (!isDone(reply))
    throw new Error(either('The C406 refused the change', 'Le C406 a refusé le changement'));
  return readSettings();
}
