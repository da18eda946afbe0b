import { base64ToBytes, bytesToBase64 } from '../../base/bytes.ts';
import { asTyped } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { readSettingsRaw, writeSettingsRaw } from '../../devices/watch/connector.ts';
import { encodeEntry, endsWhole, findMagic, SBEM_MAGIC, type SbemEntry, sbemEntries } from '../sbem.ts';
import { decodeField, decodeSettings, holds } from './decodeSettings.ts';
import { type SettingField, settingOf } from './watchSetting.ts';
import { BOOL_ENTRIES, ENUM_VALUES, KEY_SCREEN, WRITE_TEMPLATES, type WriteFamily } from './writeTables.ts';

/** How a watch takes its settings: by groups of entries, or as the whole object. */
export type WriteDevice = WriteFamily | 'dedozev';

export interface SettingWriteResult {
  /** The watch gave the value back when it was asked again. */
  ok: boolean;
  key: string;
  /** Null when it was not read. */
  previousValue: number | null;
  requestedValue: number;
  /** What the watch holds now; null when that isn't known, or nothing was written. */
  confirmedValue: number | null;
  error?: string;
}

/** The settings object as it was read. */
interface SettingsObject {
  bytes: Uint8Array;
  magicAt: number;
  entries: SbemEntry[];
}

/** How far positions go, either way. */
export const DEGREES_LIMIT: Record<string, number> = { home_latitude: 90, home_longitude: 180 };

const NOT_THERE = either(
  'The watch doesn’t offer this setting. Nothing was written.',
  'La montre ne propose pas ce réglage. Rien n’a été écrit.',
);

/** Without a limit where there is none. */
export function outOfRange(value: number, min: number, max = Number.POSITIVE_INFINITY): string {
  const [typed, least, most] = [value, min, max].map(asTyped);
  return Number.isFinite(max)
    ? either(
        `${typed} doesn’t fit: from ${least} to ${most}.`,
        `${typed} ne convient pas : de ${least} à ${most}.`,
      )
    : either(`${typed} doesn’t fit: ${least} or more.`, `${typed} ne convient pas : ${least} ou plus.`);
}

/** Changes one setting, on a link that is open, and reads it back. Nothing is written after a refusal. */
export async function writeSetting(
  key: string,
  requestedValue: number,
  fields: readonly SettingField[],
  device: WriteDevice = 'ambit3',
): Promise<SettingWriteResult> {
  const refusal = (error: string, previousValue: number | null = null): SettingWriteResult => ({
    ok: false,
    key,
    previousValue,
    requestedValue,
    confirmedValue: null,
    error,
  });
  const outside = (min: number, max: number) => refusal(outOfRange(requestedValue, min, max));

  const field = fields.find((one) => one.key === key);
  if (!field) return refusal(NOT_THERE);
  const limit = DEGREES_LIMIT[key];
  if (limit && !(Math.abs(requestedValue) <= limit)) return outside(-limit, limit);

  const object = splitEntries(base64ToBytes(await readSettingsRaw()));
  const { min = Number.NEGATIVE_INFINITY, max = Number.POSITIVE_INFINITY } = field;
  const isYear = field.kind === 'year';
  if (isYear && !(requestedValue >= min && requestedValue <= max)) return outside(min, max);
  const entry = object.entries.find(({ id }) => id === field.entryId);
  if (!entry || !holds(entry, isYear ? { ...field, byteWidth: 4 } : field)) {
    return refusal(NOT_THERE);
  }
  if (!endsWhole(object.bytes, object.magicAt)) {
    return refusal(
      either(
        'The watch gave only a part of its settings. Nothing was written.',
        'La montre n’a donné qu’une partie de ses réglages. Rien n’a été écrit.',
      ),
    );
  }

  const decoded = decodeField(object.bytes, entry, field);
  const previousValue = isYear && decoded === 0 ? null : decoded;
  const payload = payloadWith(object, entry, field, requestedValue, device);
  if (!payload) {
    return refusal(NOT_THERE, previousValue);
  }
  // Its answer proves nothing: what the watch holds afterwards does.
  await writeSettingsRaw(bytesToBase64(payload));
  const confirmedValue = settingOf(decodeSettings(await readSettingsRaw(), fields), key)?.value ?? null;
  const ok = confirmedValue !== null && isConfirmed(field, requestedValue, confirmedValue);
  return {
    ok,
    key,
    previousValue,
    requestedValue,
    confirmedValue,
  };
}

function splitEntries(bytes: Uint8Array): SettingsObject {
  const magicAt = findMagic(bytes);
  return { bytes, magicAt, entries: magicAt < 0 ? [] : sbemEntries(bytes, magicAt) };
}

function isConfirmed({ kind, float, scale }: SettingField, requested: number, confirmed: number): boolean {
  if (kind === 'year') return confirmed === Math.round(requested);
  if (float) return Math.abs(confirmed - requested) < 0.05;
  return scale ? Math.round(confirmed * scale) === Math.round(requested * scale) : confirmed === requested;
}

/** What is sent for the new value; none for a setting that the watch doesn't take. */
function payloadWith(
  object: SettingsObject,
  entry: SbemEntry,
  field: SettingField,
  value: number,
  device: WriteDevice,
): Uint8Array | null {
  const { byteOffset = 0, byteWidth } = field;
  if (device === 'dedozev') {
    const whole = object.bytes.slice();
    encodeField(whole, entry.start + byteOffset, field, value);
    return whole;
  }
  const group = KEY_SCREEN[device].get(field.key);
  if (!group) return null;
  const isYear = field.kind === 'year';
  // A number ends its entry; after a year the day and month stay.
  const next = object.bytes.slice(entry.start, isYear ? entry.end : entry.start + byteOffset + byteWidth);
  if (isYear) next.set(new TextEncoder().encode(String(Math.round(value)).padStart(4, '0').slice(0, 4)));
  else encodeField(next, byteOffset, field, value);
  return buildWritePayload(object, device, WRITE_TEMPLATES[device][group], entry, next);
}

/** The group's entries as the watch has them, one with a new content. */
function buildWritePayload(
  { bytes, magicAt, entries }: SettingsObject,
  family: WriteFamily,
  ids: readonly number[],
  target: SbemEntry,
  next: Uint8Array,
): Uint8Array {
  const header = bytes.slice(0, magicAt);
  if (header.length) header[header.length - 1] = 1;
  const sent = ids.flatMap((id) =>
    entries
      .filter((entry) => entry.id === id)
      .flatMap((entry) => {
        const payload = entry === target ? next : bytes.subarray(entry.start, entry.end);
        return entry === target || representable(family, id, payload) ? [...encodeEntry(id, payload)] : [];
      }),
  );
  return Uint8Array.from([...header, ...SBEM_MAGIC, ...sent]);
}

/** Whether an entry may go back to the watch as it was read: nonsense in it is left out. */
function representable(family: WriteFamily, id: number, payload: Uint8Array): boolean {
  const allowed = ENUM_VALUES[family].get(id);
  if (allowed) return payload.length > 0 && allowed.includes(payload[0]!);
  return !BOOL_ENTRIES[family].includes(id) || (payload.length === 1 && payload[0]! <= 1);
}

function encodeField(bytes: Uint8Array, at: number, field: SettingField, value: number): void {
  const { byteWidth, float, scale } = field;
  const view = new DataView(bytes.buffer, bytes.byteOffset + at, byteWidth);
  const stored = scale && !float ? Math.round(value * scale) : value * (scale ?? 1);
  // The unsigned writers put negative values in two's complement too.
  if (float) view.setFloat32(0, stored, true);
  else if (byteWidth === 1) view.setUint8(0, stored);
  else if (byteWidth === 2) view.setUint16(0, stored, true);
  else view.setUint32(0, stored, true);
}
