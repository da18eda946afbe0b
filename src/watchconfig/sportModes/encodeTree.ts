/*
 * Turns a tree of sport modes back into the bytes of the watch's region, as the counterpart of
 * decode. encodeBody nests the tags from the inside out, and encodeRegion pads the result to a
 * full image. The order of tags and fields matters: reEncodesExact compares the result with what
 * the watch returned, and a single byte out of place makes the app refuse to write.
 */
import { le16, le32 } from '../../base/bytes.ts';
import { either } from '../../base/language.ts';
import * as region from './region.ts';
import {
  type CustomModesTree,
  type DisplayNode,
  decode,
  type ExerciseModeNode,
  type IntervalSlotNode,
  type ModeSettingsNode,
  type SportModeNode,
} from './tree.ts';

/** The size of the region on every supported watch. */
const REGION_SIZE = 12288;
const INTERVAL_SLOTS = 6;

/**
 * The length covers the payload without the four bytes of the header: tag(267, [2, 0]) gives 11,
 * 1, 2, 0, 2, 0. An empty payload array adds nothing, which is how callers leave out optional
 * tags.
 */
const tag = (id: number, ...payload: number[][]) => {
  const body = payload.flat();
  return [...le16(id), ...le16(body.length), ...body];
};

/** Returns an image of the region: the tree, then 0xFF to the end. Throws if the tree doesn't fit. */
export function encodeRegion(tree: CustomModesTree, size = REGION_SIZE): Uint8Array {
  const body = encodeBody(tree);
  // A body that fills the region exactly still fits; it just leaves no padding.
  if (body.length > size) {
    throw new Error(
      either(
        'The watch has no room for that: remove a screen or a sport mode first.',
        'La montre n’a plus de place pour cela : retirez d’abord un écran ou un mode sport.',
      ),
    );
  }
  const image = new Uint8Array(size).fill(0xff);
  image.set(body);
  return image;
}

/**
 * Whether the image stays the same to the last byte when it is decoded and encoded again. Only then does the app
 * understand all of it, and may write a changed one in its place.
 */
export function reEncodesExact(image: Uint8Array): boolean {
  const body = encodeBody(decode(image));
  // Past the end of the body, each byte has to be 0xFF. The length is compared separately because
  // every() visits only the bytes of the image and would miss a body that runs on beyond it.
  return body.length <= image.length && image.every((byte, at) => byte === (body[at] ?? 0xff));
}

/** The root tag with all of its content, and nothing after it. */
export function encodeBody({ formatType, exercise_modes, sport_modes }: CustomModesTree): Uint8Array {
  return Uint8Array.from(
    tag(
      region.DEVICE_CUSTOM,
      tag(
        region.EXERCISE_MODES,
        tag(region.EXERCISE_MODES_TYPE, le16(formatType)),
        ...exercise_modes.map(exerciseMode),
      ),
      tag(region.SPORT_MODES, ...sport_modes.map(menuEntry)),
    ),
  );
}

function exerciseMode({ Settings, AppMeta, Displays, Rules }: ExerciseModeNode): number[] {
  if (!Settings) throw new Error('A sport mode without settings can’t be written.');
  const rules = Rules.map(({ RuleIdx, UseRule, LogRule }) =>
    tag(region.EXERCISE_MODES_RULE, le16(RuleIdx), le16(Number(UseRule)), le16(Number(LogRule))),
  );
  // Timestamps, screens and rules are left out entirely when there are none, rather than written
  // as tags of length 0.
  return tag(
    region.EXERCISE_MODES_MODE,
    tag(region.EXERCISE_MODES_SETTING_NAME_LEN64, settings(Settings)),
    AppMeta ? tag(region.EXERCISE_MODES_APP_META, le32(AppMeta.Timestamp1), le32(AppMeta.Timestamp2)) : [],
    Displays.length ? tag(region.EXERCISE_MODES_DISPLAYS, ...Displays.map(display)) : [],
    rules.length ? tag(region.EXERCISE_MODES_RULES, ...rules) : [],
  );
}

function settings(node: ModeSettingsNode): number[] {
  if (node.IntervalSlots.length !== INTERVAL_SLOTS) {
    throw new Error(`expected ${INTERVAL_SLOTS} interval slots, got ${node.IntervalSlots.length}`);
  }
  // The id is split into two fields of 16 bits: 0x80000005 gives the halves 5 and 0x8000. The
  // unsigned shift keeps the upper half positive for ids from 2^31 on. The lower half is passed in
  // whole and relies on le16 to write only its lowest 16 bits.
  const numbers = { ...node, CustomModeIdLow: node.CustomModeID, CustomModeIdHigh: node.CustomModeID >>> 16 };
  const body = [
    ...nameField(node.Name),
    ...region.SETTING_FIELD_NAMES.flatMap((name) => le16(numbers[name])),
    ...node.IntervalSlots.flatMap(intervalSlot),
  ];
  // The settings have no tags inside, so a field too many or too few would shift everything after
  // it. This stops such a body from being written.
  if (body.length !== region.SETTINGS_SIZE) {
    throw new Error(`settings body is ${body.length} bytes, expected ${region.SETTINGS_SIZE}`);
  }
  return body;
}

function intervalSlot(
  { Flags, Type, MaxLimit, MinLimit, Padding = 0, Len = 0 }: IntervalSlotNode,
  slot: number,
): number[] {
  const limits = [Flags & 0xff, Type & 0xff, ...le16(MaxLimit), ...le16(MinLimit)];
  // Only the first slot has the two extra values. It takes 12 bytes and the other five take 6
  // each, 42 in all.
  return slot === 0 ? [...limits, ...le16(Padding), ...le32(Len)] : limits;
}

/**
 * Shortcuts are nested in their field, behind its index and type, and keep their order.
 */
const display = ({ Template, Type, Fields }: DisplayNode): number[] =>
  tag(
    region.EXERCISE_MODES_DISPLAY,
    tag(region.EXERCISE_MODES_DISP_SETTING, le16(Template), le16(Type)),
    ...Fields.map((field) =>
      tag(
        region.EXERCISE_MODES_DISP_FIELD,
        tag(region.EXERCISE_MODES_DISP_FIELD_SETTING, le16(field.Index), le16(field.Type)),
        ...field.Shortcuts.map((type) => tag(region.EXERCISE_MODES_DISP_FIELD_SHORTCUT, le16(type))),
      ),
    ),
  );

/**
 * An entry has one leg tag per sport, so a single mode has one. A missing order is still written,
 * as 0, while a missing AppMeta drops its tag.
 */
const menuEntry = ({ Name, ActivityID, Exercises, Order, AppMeta }: SportModeNode): number[] =>
  tag(
    region.SPORT_MODE,
    tag(region.SPORT_MODE_SETTING_NAME_LEN64, nameField(Name)),
    tag(region.SPORT_MODE_ACTIVITY_ID, le16(ActivityID)),
    ...Exercises.map((leg) => tag(region.SPORT_MODE_EXERCISE, le16(leg))),
    tag(region.SPORT_MODE_ORDER, le32(Order ?? 0)),
    AppMeta === null ? [] : tag(region.SPORT_MODE_APP_META, le32(AppMeta)),
  );

/** A long name may fill the field to its last byte. */
const nameField = (name: string): number[] =>
  region.nameField(name, region.NAME_FIELD_WIDTH, region.NAME_FIELD_WIDTH);
