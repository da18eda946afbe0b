import { wholeNumber } from '../../base/figures.ts';
import { GONE } from '../../devices/watch/writeOutcome.ts';
import type { ExerciseModeView, ModeChanges, ModeSettingsView } from './decode.ts';
import { findMode, type ModeRef } from './modeRef.ts';
import { type PlacedTag, readTag, readU16, TAG_HEADER } from './region.ts';

/**
 * First-generation watches store their sport modes in a different region and in a different format, with settings but
 * without data screens.
 */

const LEGACY_SPORT_MODE_TAG = 258;
const LEGACY_CONTAINER_TAGS = [3, 256, 257, 261, 262, 263, 264, 265, 512, 528];
const RECORD_SIZE = 38;
export const NAME_WIDTH = 16;

/** The positions of the numbers in a record, 16 bits each. */
const OFFSETS = {
  activityId: 16,
  useHw: 22,
  altiBaroMode: 24,
  recordingInterval: 28,
  autolap: 30,
  hrHigh: 32,
  hrLow: 34,
  hrLimitsUse: 36,
} as const;

type Numbers = Record<keyof typeof OFFSETS, number>;

export const decodeLegacyModes = (image: Uint8Array): ExerciseModeView[] =>
  namedRecords(image).map(({ name, at }) => {
    const numbers = Object.entries(OFFSETS).map(([field, offset]) => [field, readU16(image, at + offset)]);
    const settings: ModeSettingsView = { name, ...(Object.fromEntries(numbers) as Numbers) };
    return { settings, displays: [] };
  });

/**
 * Returns a copy of the region with the mode changed. A number too large for its field becomes the largest that fits.
 */
export function changeLegacyMode(image: Uint8Array, mode: ModeRef, changes: ModeChanges): Uint8Array {
  const records = namedRecords(image);
  const names = records.map(({ name }) => name);
  const record = records[findMode(names, mode)];
  if (!record) throw new Error(GONE);
  const { name, useHw, ...limited } = changes;
  const changed = image.slice();
  const view = new DataView(changed.buffer, record.at);
  for (const [field, value] of Object.entries(limited)) {
    const held = Math.min(65535, Math.max(0, wholeNumber(value)));
    view.setUint16(OFFSETS[field as keyof typeof limited], held, true);
  }
  if (useHw !== undefined) view.setUint16(OFFSETS.useHw, useHw, true);
  if (name !== undefined) {
    for (let at = 0; at < NAME_WIDTH; at++) view.setUint8(at, at < name.length ? name.charCodeAt(at) : 0);
  }
  return changed;
}

/** The modes that have a name, in order. */
function namedRecords(image: Uint8Array): { name: string; at: number }[] {
  return [...records(image, 0, image.length)]
    .map(({ at }) => ({ at, name: readName(image, at) }))
    .filter(({ name }) => name !== '');
}

/** Unlike in the later region, a tag that extends beyond its level ends that level, and so does a tag of zeros. */
function* records(image: Uint8Array, start: number, end: number): Generator<PlacedTag> {
  for (let at = start; at + TAG_HEADER <= end; ) {
    const tag = { ...readTag(image, at)!, at: at + TAG_HEADER };
    const next = tag.at + tag.length;
    if (next > end || (tag.tagId === 0 && tag.length === 0)) return;
    if (tag.tagId === LEGACY_SPORT_MODE_TAG) {
      if (tag.length >= RECORD_SIZE) yield tag;
    } else if (LEGACY_CONTAINER_TAGS.includes(tag.tagId)) {
      yield* records(image, tag.at, next);
    }
    at = next;
  }
}

/** One byte per character, up to the first zero byte. */
function readName(image: Uint8Array, at: number): string {
  const [name = ''] = String.fromCharCode(...image.subarray(at, at + NAME_WIDTH)).split('\0');
  return name;
}
