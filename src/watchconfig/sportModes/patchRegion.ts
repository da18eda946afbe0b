import { either } from '../../base/language.ts';
import { GONE } from '../../devices/watch/writeOutcome.ts';
import type { ModeChanges } from './decode.ts';
import { findMode, type ModeRef } from './modeRef.ts';
import * as region from './region.ts';
import {
  children,
  childrenOf,
  type PlacedTag,
  readName,
  readU16,
  rootOf,
  SETTING_FIELD_OFFSETS,
} from './region.ts';

/**
 * Small changes to an image of the region. Fields of a fixed size get new values, and nothing moves. Each function
 * returns a changed copy, or throws if it doesn't find what it should change.
 */

/** Half-written modes must stay as they are, or the phone that began to write them couldn't repair them. */
const DAMAGED = either(
  'The sport modes on the watch are damaged, so nothing was changed. If a change from another phone was interrupted, connect the watch to that phone: it will repair them.',
  'Les modes sport de la montre sont abîmés : rien n’a été modifié. Si une modification faite par un autre téléphone a été interrompue, connectez la montre à ce téléphone : il les réparera.',
);

const FIELD_OF = {
  autolap: 'Autolap',
  hrHigh: 'HrHigh',
  hrLow: 'HrLow',
  hrLimitsUse: 'HrLimitsUse',
  useHw: 'UseHw',
} as const;

export function changeMode(image: Uint8Array, mode: ModeRef, changes: ModeChanges): Uint8Array {
  const { name, ...numbers } = changes;
  const { position, settings } = findExerciseMode(image, mode);
  const changed = image.slice();
  for (const [key, value] of Object.entries(numbers)) {
    writeU16(changed, settings.at + SETTING_FIELD_OFFSETS[FIELD_OF[key as keyof typeof FIELD_OF]], value);
  }
  if (name !== undefined) {
    const field = nameField(name);
    changed.set(field, settings.at);
    for (const at of menuNames(image, mode.name, position)) changed.set(field, at);
  }
  return changed;
}

/** `display` and `field` are positions. The watch's own screens count too. */
export function changeFieldType(
  image: Uint8Array,
  mode: ModeRef,
  display: number,
  field: number,
  type: number,
): Uint8Array {
  const screens = childrenOf(image, findExerciseMode(image, mode).tag, region.EXERCISE_MODES_DISPLAYS)[0];
  const screen = screens && childrenOf(image, screens, region.EXERCISE_MODES_DISPLAY)[display];
  const slot = screen && childrenOf(image, screen, region.EXERCISE_MODES_DISP_FIELD)[field];
  const setting = slot && firstChild(image, slot, region.EXERCISE_MODES_DISP_FIELD_SETTING, 4);
  if (!setting) throw new Error(GONE);
  const changed = image.slice();
  writeU16(changed, setting.at + 2, type);
  return changed;
}

/** One byte per character, followed by a zero byte. */
function nameField(name: string): Uint8Array {
  const field = new Uint8Array(region.NAME_FIELD_WIDTH);
  if (name.length >= field.length) {
    throw new Error(`"${name}" is ${name.length + 1} bytes encoded, doesn't fit in the 64-byte field.`);
  }
  for (let at = 0; at < name.length; at++) {
    const byte = region.iso885915Byte(name.charCodeAt(at));
    if (byte === undefined) {
      const code = name.charCodeAt(at).toString(16);
      throw new Error(`"${name[at]}" (U+${code}) has no ISO-8859-15 representation`);
    }
    field[at] = byte;
  }
  return field;
}

function writeU16(bytes: Uint8Array, at: number, value: number): void {
  bytes[at] = value & 0xff;
  bytes[at + 1] = (value >>> 8) & 0xff;
}

function findExerciseMode(image: Uint8Array, mode: ModeRef) {
  const root = rootOf(image);
  if (root && !region.isWhole(image, root)) throw new Error(DAMAGED);
  const tags = listed(image, region.EXERCISE_MODES, region.EXERCISE_MODES_MODE);
  const settings = tags.map((tag) =>
    firstChild(image, tag, region.EXERCISE_MODES_SETTING_NAME_LEN64, region.SETTINGS_SIZE),
  );
  const names = settings.map((found) => found && readName(image, found.at, region.NAME_FIELD_WIDTH));
  const position = findMode(names, mode);
  const [tag, found] = [tags[position], settings[position]];
  if (!tag || !found) throw new Error(GONE);
  return { position, tag, settings: found };
}

/** The positions of the mode's name in the menu, if it is the same there. */
function menuNames(image: Uint8Array, name: string, position: number): number[] {
  return listed(image, region.SPORT_MODES, region.SPORT_MODE).flatMap((entry) => {
    const legs = childrenOf(image, entry, region.SPORT_MODE_EXERCISE).map(({ at }) => readU16(image, at));
    const [field] = childrenOf(image, entry, region.SPORT_MODE_SETTING_NAME_LEN64);
    const isMeant =
      legs.length === 1 &&
      legs[0] === position &&
      field?.length === region.NAME_FIELD_WIDTH &&
      readName(image, field.at, field.length) === name;
    return isMeant ? [field.at] : [];
  });
}

/** All items in the root's lists of one kind. */
function listed(image: Uint8Array, list: number, item: number): PlacedTag[] {
  const root = rootOf(image);
  return root ? childrenOf(image, root, list).flatMap((found) => childrenOf(image, found, item)) : [];
}

/** Returns the first child only if it is of this kind and long enough to be written to. */
function firstChild(image: Uint8Array, parent: PlacedTag, tagId: number, length: number) {
  const [child] = children(image, parent);
  return child?.tagId === tagId && child.length >= length ? child : undefined;
}
