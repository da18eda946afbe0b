/*
 * Turns a watch's settings object into the list that the screen shows. The container is split into
 * entries by id, and the model's field table then picks and decodes what it knows, so the result
 * has the table's order and unknown entries are ignored. Last, the units mode decides which units
 * are locked.
 */
import { base64ToBytes } from '../../base/bytes.ts';
import { findMagic, type SbemEntry, sbemEntries } from '../sbem.ts';
import { MODE_OWNED_UNITS } from './fieldTables.ts';
import { type SettingField, settingOf, type WatchSetting } from './watchSetting.ts';

/** Returns the settings in a watch's settings object. A damaged one gives fewer settings, or none. */
export function decodeSettings(
  base64: string | null | undefined,
  fields: readonly SettingField[],
): WatchSetting[] {
  const bytes = base64ToBytes(base64 ?? '');
  const magicAt = findMagic(bytes);
  if (magicAt < 0) return [];
  // If an id appears twice, the last entry counts.
  const entries = new Map(sbemEntries(bytes, magicAt).map((entry) => [entry.id, entry]));
  const settings = fields.flatMap((field): WatchSetting[] => {
    const entry = entries.get(field.entryId);
    if (!entry || !holds(entry, field)) return [];
    // Takes the storage details out, so that `look` carries the rest of the field into the
    // setting.
    const { entryId, byteOffset, byteWidth, float, signed, scale, ...look } = field;
    return [{ ...look, path: `sml.DeviceSettings.${field.key}`, value: decodeField(bytes, entry, field) }];
  });
  const mode = settingOf(settings, 'units_mode')?.value;
  // Mode 2, or an object without a units mode, locks nothing.
  if (mode !== 0 && mode !== 1) return settings;
  return settings.map((setting) =>
    MODE_OWNED_UNITS.includes(setting.key) ? { ...setting, locked: true } : setting,
  );
}

/** Whether the entry is long enough for the field. */
export const holds = ({ start, end }: SbemEntry, { byteOffset = 0, byteWidth }: SettingField): boolean =>
  end - start >= byteOffset + byteWidth;

/**
 * Callers must check with `holds` first: otherwise the view could reach into the next entry or
 * throw at the end of the data.
 */
export function decodeField(bytes: Uint8Array, { start, end }: SbemEntry, field: SettingField): number {
  const { kind, byteOffset = 0, byteWidth, float, signed, scale = 1 } = field;
  // Must come before the numeric cases, since a year is written as text across the entry and its
  // width of 1 says nothing about its length.
  if (kind === 'year') return yearIn(bytes.subarray(start, end));
  const view = new DataView(bytes.buffer, bytes.byteOffset + start + byteOffset, byteWidth);
  if (float) return view.getFloat32(0, true) / scale;
  if (byteWidth === 1) return (signed ? view.getInt8(0) : view.getUint8(0)) / scale;
  if (byteWidth === 2) return (signed ? view.getInt16(0, true) : view.getUint16(0, true)) / scale;
  return (signed ? view.getInt32(0, true) : view.getUint32(0, true)) / scale;
}

/** The first four digits in a row, or 0. */
const yearIn = (text: Uint8Array): number => Number(/\d{4}/.exec(String.fromCharCode(...text))?.[0] ?? 0);
