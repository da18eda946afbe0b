/*
 * Builds the settings object that a new watch starts with, merges the app's writes into it, and
 * puts the differences into words. One table serves Dedozev watches, the other serves the rest
 * with a column of IDs for each kind. settingsOf picks the rows for a model, and both the first
 * object and the descriptions of changes derive from it. Merging works on decoded copies, so the
 * caller's stored bytes stay as they are and the result is a new object.
 */
import { le16, le32, viewOf } from '../../base/bytes.ts';
import { e7, f32, textBytes } from './byteParts.ts';
import type { WatchModel } from './models.ts';
import { decodeSbem, encodeSbem, entry, type SbemEntry } from './sbem.ts';

type Content = Uint8Array | readonly number[];
/** Entry IDs on an Ambit3, a Traverse and an Ambit3 Vertical; 0 if the watch doesn't have the setting. */
type Ids = readonly [ambit3: number, traverse: number, vertical: number];

const BIRTH_DATE = textBytes('1985-04-12');

// biome-ignore format: a table
const settings: readonly (readonly [name: string, ids: Ids, content: Content])[] = [
  ['Date format', [1, 1, 1], [0]],
  ['Tones', [2, 2, 2], [1]],
  ['Vibration', [0, 3, 0], [1]],
  ['Position format', [3, 4, 4], [0]],
  ['Declination', [4, 5, 5], f32((2 * Math.PI) / 180)],
  ['Button lock in sport mode', [5, 6, 6], [1]],
  ['Button lock in time mode', [6, 7, 7], [1]],
  ['Units', [7, 8, 8], [0]],
  ['Unit of air pressure', [8, 9, 9], [0]],
  ['Unit of altitude', [9, 10, 10], [0]],
  ['Unit of distance', [10, 11, 11], [0]],
  ['Unit of height', [11, 12, 12], [0]],
  ['Unit of temperature', [12, 13, 13], [0]],
  ['Unit of vertical speed', [13, 14, 14], [0]],
  ['Unit of weight', [14, 15, 15], [0]],
  ['Unit of the compass', [15, 16, 16], [0]],
  ['Unit of heart rate', [16, 17, 17], [0]],
  ['Language', [17, 18, 18], [2]],
  ['Map orientation', [18, 19, 19], [0]],
  ['Time format', [19, 20, 20], [0]],
  ['GPS time keeping', [20, 21, 21], [0]],
  ['', [21, 22, 22], le32(0)],
  ['Gender', [24, 26, 25], [1]],
  ['Weight', [25, 27, 26], le16(7250)],
  ['Highest heart rate', [26, 28, 27], [188]],
  ['Heart rate at rest', [27, 29, 28], [52]],
  ['Activity class', [28, 30, 29], [75]],
  ['Height', [29, 31, 30], [179]],
  ['Birth date', [30, 32, 31], BIRTH_DATE],
  ['Dark display', [32, 47, 39], [0]],
  ['Backlight mode', [33, 34, 33], [0]],
  ['Backlight brightness', [34, 35, 34], [60]],
  ['Backlight colour', [0, 36, 0], [0]],
  ['Altimeter profile', [37, 41, 0], [2]],
  ['Storm alarm', [39, 42, 0], [1]],
  ['Minutes before sunrise', [0, 43, 0], [30]],
  ['Sunrise alert', [0, 44, 0], [0]],
  ['Minutes before sunset', [0, 45, 0], [30]],
  ['Sunset alert', [0, 46, 0], [0]],
  ['', [44, 48, 44], [0]],
  ['', [67, 0, 67], [1, 0, 0, 0]],
  ['', [71, 70, 71], [5, 0]],
];

/**
 * An ID can stand for another setting than in the shared table: 3 is the vibration here, but the
 * position format on an Ambit3.
 */
const dedozevSettings: readonly (readonly [name: string, id: number, content: Content])[] = [
  ['Date format', 1, [0]],
  ['Tones', 2, [1]],
  ['Vibration', 3, [1]],
  ['', 6, [0, 0]],
  ['Units', 7, [0]],
  ['Language', 8, [2]],
  ['Time format', 9, [0]],
  ['Contrast', 15, [60]],
  ['Backlight mode', 16, [0]],
  ['Backlight brightness', 17, [70]],
  ['Storm alarm', 23, [1]],
  ['Dark display', 39, [0]],
  ['Home', 54, [...e7(45.899), ...e7(6.129)]],
  ['', 61, le32(1)],
];

/** In the order in which the watch stores them. */
function settingsOf({ generation, codename }: WatchModel): { name: string; id: number; content: Content }[] {
  if (generation === 'dedozev') return dedozevSettings.map(([name, id, content]) => ({ name, id, content }));
  // The number is a position in Ids. A watch that is neither a Traverse nor a Kaka uses the first
  // column.
  const column = generation === 'traverse' ? 1 : codename === 'Kaka' ? 2 : 0;
  return settings
    .map(([name, ids, content]) => ({ name, id: ids[column], content }))
    .filter(({ id }) => id > 0)
    .sort((a, b) => a.id - b.id);
}

export const initialSettings = (model: WatchModel) =>
  encodeSbem(settingsOf(model).map(({ id, content }) => entry(id, content)));

/**
 * Applies a write as the watch does. A Dedozev accepts the whole object. Other watches accept a group of entries: each
 * replaces the stored one with the same ID, of which the part beyond the new content's length stays. Null if the watch
 * doesn't accept the write.
 */
export function writtenSettings(model: WatchModel, stored: Uint8Array, sent: Uint8Array): Uint8Array | null {
  const group = decodeSbem(sent);
  const entries = decodeSbem(stored);
  // Refuses a write that can't be read or has no entries, a stored object that can't be read, and
  // any write to a Kaka.
  if (!group?.length || !entries || model.codename === 'Kaka') return null;
  if (model.generation === 'dedozev') return encodeSbem(group);

  // Counts how often each ID has come up in the write, so that its second entry with an ID goes to
  // the second stored entry with that ID.
  const seen = new Map<number, number>();
  for (const { id, payload } of group) {
    const occurrence = seen.get(id) ?? 0;
    seen.set(id, occurrence + 1);
    const target = entries.filter((each) => each.id === id)[occurrence];
    // One entry without a counterpart refuses the whole group. Those already merged have no effect
    // then, because only the decoded copies were changed.
    if (!target) return null;
    // Writing [7] over a stored [5, 0] keeps the 0 and gives [7, 0]. Content of the same length or
    // longer leaves nothing to keep.
    const kept = target.payload.subarray(payload.length);
    target.payload = new Uint8Array([...payload, ...kept]);
  }
  return encodeSbem(entries);
}

/** Describes each changed setting for people: "Height 179 → 182". */
export function changedSettings(model: WatchModel, before: Uint8Array, after: Uint8Array): string[] {
  const texts = (object: Uint8Array) =>
    new Map((decodeSbem(object) ?? []).map(({ id, payload }): [number, string] => [id, shown(payload)]));
  const [old, now] = [texts(before), texts(after)];
  // The shown texts are compared, not the bytes: an angle that goes from 2.01° to 2.04° reads 2.0°
  // both times and isn't reported.
  return settingsOf(model)
    .filter(({ id }) => old.get(id) !== now.get(id))
    .map(({ name, id }) => `${name || `Setting ${id}`} ${old.get(id)} → ${now.get(id)}`);
}

/** The kind of a value follows from its length. */
function shown(payload: SbemEntry['payload']): string {
  const view = viewOf(payload);
  switch (payload.length) {
    case 1:
      return String(view.getUint8(0));
    case 2:
      return String(view.getUint16(0, true));
    case 4:
      // Four bytes are read as a float in radians, so 0.0349 becomes 2.0°.
      return `${((view.getFloat32(0, true) * 180) / Math.PI).toFixed(1)}°`;
    case 8:
      // Eight bytes are read as two signed integers in ten-millionths of a degree: 458990000
      // becomes 45.8990.
      return [0, 4].map((at) => (view.getInt32(at, true) / 1e7).toFixed(4)).join(', ');
    default:
      // Any other length is read as text, such as the ten characters of the birth date.
      return new TextDecoder().decode(payload);
  }
}
