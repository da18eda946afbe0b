/*
 * Turns the bytes of a sport mode region into plain objects. `decode` finds the root, walks
 * through its lists and hands each mode or menu entry to a reader, which picks the tags it knows
 * from the children. Other tags are skipped without an error, so a decoded tree may hold less than
 * the region did; whoever writes it back has to check that first, as `reEncodesExact` does. Modes
 * and menu entries are linked only by position, so removing or moving a mode also affects the
 * entries that refer to it.
 */
import { either } from '../../base/language.ts';
import * as region from './region.ts';
import {
  children,
  childrenOf,
  type PlacedTag,
  readName,
  readU16,
  readU32,
  rootOf,
  SETTING_FIELD_OFFSETS,
} from './region.ts';

/**
 * The sport modes of a watch, in a form that can be changed and written back: whole modes and menu entries, with the
 * watch's own raw numbers. `encodeTree.ts` turns it into a region again.
 */
export interface CustomModesTree {
  /**
   * 2 if the region doesn't state it.
   */
  formatType: number;
  /** Menu entries refer to a mode by its position here. */
  exercise_modes: ExerciseModeNode[];
  sport_modes: SportModeNode[];
}

export interface ExerciseModeNode {
  /**
   * Null if the mode has no settings tag.
   */
  Settings: ModeSettingsNode | null;
  Displays: DisplayNode[];
  Rules: RuleNode[];
  /**
   * Null if the tag is missing or isn't 8 bytes long.
   */
  AppMeta: ModeAppMetaNode | null;
}

/** The 16-bit fields that follow the name, with the two halves of the mode's id put together. */
type SettingNumbers = Record<
  Exclude<region.SettingFieldName, 'CustomModeIdLow' | 'CustomModeIdHigh'> | 'CustomModeID',
  number
>;

/**
 * The numbers are kept as stored, without units or range checks.
 */
export interface ModeSettingsNode extends SettingNumbers {
  Name: string;
  /** Six; only the first has `Padding` and `Len`. */
  IntervalSlots: IntervalSlotNode[];
}

/**
 * Takes 6 bytes in the region, or 12 in the first slot, where `Padding` and `Len` follow.
 */
export interface IntervalSlotNode {
  Flags: number;
  Type: number;
  MaxLimit: number;
  MinLimit: number;
  /**
   * Has to be kept for the region to be encoded again byte for byte.
   */
  Padding?: number;
  Len?: number;
}

export interface DisplayNode {
  Template: number;
  /**
   * Stays 0 if the display's setting is too short to contain it.
   */
  Type: number;
  Fields: DisplayFieldNode[];
}

export interface DisplayFieldNode {
  /** The field's slot on the screen. */
  Index: number;
  Type: number;
  /**
   * In the order of the region, which matters: for a field of type 0, the watch starts with the
   * first.
   */
  Shortcuts: number[];
}

/** A watch app that runs in the mode. */
export interface RuleNode {
  RuleIdx: number;
  /**
   * Any number but 0 is read as true. A stored 2 is therefore lost, and such a region doesn't
   * encode to the same bytes.
   */
  UseRule: boolean;
  LogRule: boolean;
}

/** Seconds since the epoch. */
export interface ModeAppMetaNode {
  Timestamp1: number;
  Timestamp2: number;
}

/** An entry of the watch's menu. */
export interface SportModeNode {
  Name: string;
  ActivityID: number;
  /** Positions of exercise modes, one per leg; two or more make a multisport mode. */
  Exercises: number[];
  /**
   * Null if the tag is missing or isn't 4 bytes long. Encoding turns null into 0.
   */
  Order: number | null;
  /** Seconds since the epoch. */
  AppMeta: number | null;
}

/** Throws only if the bytes don't begin with the region's root. */
export function decode(bytes: Uint8Array): CustomModesTree {
  // Erased memory, for instance four bytes of 255, has no root.
  const root = rootOf(bytes);
  if (!root) {
    throw new Error(
      either(
        'The sport modes on this watch can’t be understood.',
        'Les modes sport de cette montre sont incompréhensibles.',
      ),
    );
  }
  const tree: CustomModesTree = { formatType: 2, exercise_modes: [], sport_modes: [] };
  // The root contains lists, and these contain the modes or the menu entries. The order of the
  // items is kept, because the position of a mode is what menu entries refer to.
  for (const list of children(bytes, root)) {
    for (const item of children(bytes, list)) {
      if (list.tagId === region.EXERCISE_MODES) {
        if (item.tagId === region.EXERCISE_MODES_TYPE) tree.formatType = readU16(bytes, item.at);
        if (item.tagId === region.EXERCISE_MODES_MODE) tree.exercise_modes.push(readMode(bytes, item));
      } else if (list.tagId === region.SPORT_MODES && item.tagId === region.SPORT_MODE) {
        tree.sport_modes.push(readMenuEntry(bytes, item));
      }
    }
  }
  return tree;
}

function readMode(bytes: Uint8Array, mode: PlacedTag): ExerciseModeNode {
  const node: ExerciseModeNode = { Settings: null, Displays: [], Rules: [], AppMeta: null };
  // The children may come in any order. If the settings occur twice, the later ones win, while
  // displays and rules add up.
  for (const child of children(bytes, mode)) {
    const { tagId, at, length } = child;
    if (tagId === region.EXERCISE_MODES_SETTING_NAME_LEN64) {
      node.Settings = readSettings(bytes, at);
    } else if (tagId === region.EXERCISE_MODES_APP_META && length === 8) {
      node.AppMeta = { Timestamp1: readU32(bytes, at), Timestamp2: readU32(bytes, at + 4) };
    } else if (tagId === region.EXERCISE_MODES_DISPLAYS) {
      for (const display of childrenOf(bytes, child, region.EXERCISE_MODES_DISPLAY)) {
        node.Displays.push(readDisplay(bytes, display));
      }
    } else if (tagId === region.EXERCISE_MODES_RULES) {
      for (const rule of childrenOf(bytes, child, region.EXERCISE_MODES_RULE)) {
        node.Rules.push({
          RuleIdx: readU16(bytes, rule.at),
          UseRule: readU16(bytes, rule.at + 2) !== 0,
          LogRule: readU16(bytes, rule.at + 4) !== 0,
        });
      }
    }
  }
  return node;
}

/**
 * Reads at fixed offsets from `at` and doesn't look at the tag's length, unlike the readers that
 * go through child tags.
 */
function readSettings(bytes: Uint8Array, at: number): ModeSettingsNode {
  // Takes the two halves of the id out, so that `others` has only the fields that are copied
  // unchanged.
  const { CustomModeIdLow, CustomModeIdHigh, ...others } = Object.fromEntries(
    region.SETTING_FIELD_NAMES.map((name) => [name, readU16(bytes, at + SETTING_FIELD_OFFSETS[name])]),
  ) as Record<region.SettingFieldName, number>;
  // An id with the halves 1 and 0 is 1; with 1 and 1 it is 65537. Multiplying keeps high halves
  // from 32768 up positive, where a 32-bit shift would make them negative. The first interval slot
  // begins at 96 and takes 12 bytes, so the second is at 108 and the others follow at steps of 6.
  return {
    Name: readName(bytes, at, region.NAME_FIELD_WIDTH),
    ...others,
    CustomModeID: CustomModeIdLow + 65536 * CustomModeIdHigh,
    IntervalSlots: [96, 108, 114, 120, 126, 132].map((offset, slot) => ({
      Flags: bytes[at + offset] ?? 0,
      Type: bytes[at + offset + 1] ?? 0,
      MaxLimit: readU16(bytes, at + offset + 2),
      MinLimit: readU16(bytes, at + offset + 4),
      ...(slot === 0 && { Padding: readU16(bytes, at + offset + 6), Len: readU32(bytes, at + offset + 8) }),
    })),
  };
}

function readDisplay(bytes: Uint8Array, display: PlacedTag): DisplayNode {
  const node: DisplayNode = { Template: 0, Type: 0, Fields: [] };
  for (const child of children(bytes, display)) {
    if (child.tagId === region.EXERCISE_MODES_DISP_SETTING) {
      node.Template = readU16(bytes, child.at);
      // A setting of only 2 bytes has no type; reading on would take bytes that belong to the next
      // tag.
      if (child.length >= 4) node.Type = readU16(bytes, child.at + 2);
    } else if (child.tagId === region.EXERCISE_MODES_DISP_FIELD) {
      node.Fields.push(readField(bytes, child));
    }
  }
  return node;
}

/**
 * Without a setting tag, the field keeps index 0 and type 0, so it looks like one that shows its
 * shortcuts.
 */
function readField(bytes: Uint8Array, field: PlacedTag): DisplayFieldNode {
  const node: DisplayFieldNode = { Index: 0, Type: 0, Shortcuts: [] };
  for (const { tagId, at } of children(bytes, field)) {
    if (tagId === region.EXERCISE_MODES_DISP_FIELD_SETTING) {
      node.Index = readU16(bytes, at);
      node.Type = readU16(bytes, at + 2);
    } else if (tagId === region.EXERCISE_MODES_DISP_FIELD_SHORTCUT) {
      // Each shortcut has a tag of its own, so their number isn't fixed.
      node.Shortcuts.push(readU16(bytes, at));
    }
  }
  return node;
}

function readMenuEntry(bytes: Uint8Array, entry: PlacedTag): SportModeNode {
  const node: SportModeNode = { Name: '', ActivityID: 0, Exercises: [], Order: null, AppMeta: null };
  // Each leg is a tag of its own, and the order of these tags is the order of the legs. The order
  // and the time are taken only at their full 4 bytes, and otherwise stay null.
  for (const { tagId, at, length } of children(bytes, entry)) {
    // Uses the length of the tag, where the name in a mode's settings has a fixed width.
    if (tagId === region.SPORT_MODE_SETTING_NAME_LEN64) node.Name = readName(bytes, at, length);
    else if (tagId === region.SPORT_MODE_ACTIVITY_ID) node.ActivityID = readU16(bytes, at);
    else if (tagId === region.SPORT_MODE_EXERCISE) node.Exercises.push(readU16(bytes, at));
    else if (tagId === region.SPORT_MODE_ORDER && length === 4) node.Order = readU32(bytes, at);
    else if (tagId === region.SPORT_MODE_APP_META && length === 4) node.AppMeta = readU32(bytes, at);
  }
  return node;
}
