import { plainLatin } from '../../base/letters.ts';

/**
 * The region where a watch stores its sport modes: a tree of tags, each with an id, a payload length and the payload.
 * A container's payload holds its children end to end. All numbers are little-endian.
 *
 *   tag                    0 id | 2 length | 4 payload
 *
 *   device custom
 *   ├ exercise modes       one for each sport, alone or as a leg of several
 *   │ └ mode ├ settings    0 name, 64 | 64 sixteen fields | 96 six interval slots, the first with 6 more bytes
 *   │        ├ timestamps
 *   │        ├ displays    └ display: setting (template, type), fields (position, type, shortcuts)
 *   │        └ rules       └ rule: the app's slot, whether it runs, whether it is logged
 *   └ sport modes          the watch's menu
 *     └ sport mode         name, activity, its exercise modes by number, order, timestamp
 */
export const DEVICE_CUSTOM = 3;
export const EXERCISE_MODES = 256;
export const EXERCISE_MODES_MODE = 257;
export const EXERCISE_MODES_SETTING_NAME_LEN64 = 259;
export const EXERCISE_MODES_DISPLAYS = 261;
export const EXERCISE_MODES_DISPLAY = 262;
export const EXERCISE_MODES_DISP_SETTING = 263;
export const EXERCISE_MODES_DISP_FIELD = 264;
export const EXERCISE_MODES_DISP_FIELD_SETTING = 265;
export const EXERCISE_MODES_DISP_FIELD_SHORTCUT = 266;
export const EXERCISE_MODES_TYPE = 267;
export const EXERCISE_MODES_RULES = 268;
export const EXERCISE_MODES_RULE = 269;
export const EXERCISE_MODES_APP_META = 511;
export const SPORT_MODES = 512;
export const SPORT_MODE = 528;
export const SPORT_MODE_ACTIVITY_ID = 531;
export const SPORT_MODE_EXERCISE = 532;
export const SPORT_MODE_SETTING_NAME_LEN64 = 533;
export const SPORT_MODE_ORDER = 766;
export const SPORT_MODE_APP_META = 767;

export const NAME_FIELD_WIDTH = 64;
/** The size of a mode's settings, including its name. */
export const SETTINGS_SIZE = 138;
/** The type of a data screen that the user edits. */
export const USER_DISPLAY_TYPE = 10;

/** The 16-bit fields that follow the name in a mode's settings, in order. */
export const SETTING_FIELD_NAMES = [
  'ActivityID',
  'CustomModeIdLow',
  'CustomModeIdHigh',
  'UseHw',
  'AltiBaroMode',
  'GpsPowerMode',
  'RecordingInterval',
  'Autolap',
  'HrHigh',
  'HrLow',
  'HrLimitsUse',
  'AutoStart',
  'AutoPause',
  'AutoScrolling',
  'IntTimerFlags',
  'IntTimerCount',
] as const;

export type SettingFieldName = (typeof SETTING_FIELD_NAMES)[number];

export const SETTING_FIELD_OFFSETS = Object.fromEntries(
  SETTING_FIELD_NAMES.map((name, position) => [name, NAME_FIELD_WIDTH + 2 * position]),
) as Record<SettingFieldName, number>;

export interface Tag {
  tagId: number;
  length: number;
}

export const TAG_HEADER = 4;

/** 0 beyond the end of the bytes. */
export const readU16 = (bytes: Uint8Array, at: number): number =>
  (bytes[at] ?? 0) | ((bytes[at + 1] ?? 0) << 8);

export const readU32 = (bytes: Uint8Array, at: number): number =>
  readU16(bytes, at) + 65536 * readU16(bytes, at + 2);

export const readTag = (bytes: Uint8Array, at: number): Tag | null =>
  at + TAG_HEADER > bytes.length ? null : { tagId: readU16(bytes, at), length: readU16(bytes, at + 2) };

export interface PlacedTag extends Tag {
  /** Where its payload begins. */
  at: number;
}

/** The tag that holds all others. Null if the bytes don't begin with it. */
export function rootOf(bytes: Uint8Array): PlacedTag | null {
  const root = readTag(bytes, 0);
  return root?.tagId === DEVICE_CUSTOM ? { ...root, at: TAG_HEADER } : null;
}

/** Yields the children in a payload. A damaged child may extend beyond its parent: only its start has to be inside. */
export function* children(bytes: Uint8Array, parent: PlacedTag): Generator<PlacedTag> {
  const end = parent.at + parent.length;
  for (let at = parent.at; at < end; ) {
    const tag = readTag(bytes, at);
    if (!tag) return;
    yield { ...tag, at: at + TAG_HEADER };
    at += TAG_HEADER + tag.length;
  }
}

/** The children of one kind. */
export const childrenOf = (bytes: Uint8Array, parent: PlacedTag, tagId: number): PlacedTag[] =>
  [...children(bytes, parent)].filter((child) => child.tagId === tagId);

const CONTAINERS = new Set([
  EXERCISE_MODES,
  EXERCISE_MODES_MODE,
  EXERCISE_MODES_DISPLAYS,
  EXERCISE_MODES_DISPLAY,
  EXERCISE_MODES_DISP_FIELD,
  EXERCISE_MODES_RULES,
  SPORT_MODES,
  SPORT_MODE,
]);

/** Whether each container ends where its last child does. In a half-written region, they hardly ever do. */
export function isWhole(bytes: Uint8Array, container: PlacedTag): boolean {
  let end = container.at;
  for (const child of children(bytes, container)) {
    if (CONTAINERS.has(child.tagId) && !isWhole(bytes, child)) return false;
    end = child.at + child.length;
  }
  return end === container.at + container.length;
}

const latin9 = new TextDecoder('iso-8859-15');

export const decodeIso885915 = (bytes: Uint8Array): string => latin9.decode(bytes);

/** The characters in which ISO-8859-15 differs from ISO-8859-1, with their bytes. */
const OWN_CHARACTERS = new Map(
  [0xa4, 0xa6, 0xa8, 0xb4, 0xb8, 0xbc, 0xbd, 0xbe].map((byte) => [
    latin9.decode(Uint8Array.of(byte)).charCodeAt(0),
    byte,
  ]),
);

/** The byte for a UTF-16 unit; undefined if the watch has no such character. */
export const iso885915Byte = (unit: number): number | undefined =>
  OWN_CHARACTERS.get(unit) ?? (unit < 256 ? unit : undefined);

const QUESTION_MARK = 63;

/**
 * Encodes a name field: a byte for each UTF-16 unit, "?" for what the watch can't write, then zero bytes to the end.
 * Longer names are cut off.
 */
export const nameField = (name: string, width: number, longest = width - 1): number[] =>
  Array.from({ length: width }, (_, at) =>
    at < Math.min(name.length, longest) ? (iso885915Byte(name.charCodeAt(at)) ?? QUESTION_MARK) : 0,
  );

/** Replaces letters that the watch doesn't have with the nearest ones that it has, and removes emoji. */
export const inWatchLetters = (text: string): string =>
  Array.from(text.normalize('NFC'), (letter) =>
    iso885915Byte(letter.codePointAt(0)!) === undefined ? plainLatin(letter) : letter,
  )
    .join('')
    .trim();

/** Reads the name in a name field. */
export function readName(bytes: Uint8Array, at: number, width: number): string {
  let end = Math.min(at + width, bytes.length);
  while (end > at && bytes[end - 1] === 0) end--;
  return decodeIso885915(bytes.subarray(at, end));
}
