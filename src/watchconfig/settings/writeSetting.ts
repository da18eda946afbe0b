import { base64ToBytes, bytesToBase64 } from '../../base/bytes.ts';
import { asTyped } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { readSettingsRaw, writeSettingsRaw } from '../../devices/watch/connector.ts';
import { encodeEntry, endsWhole, findMagic, SBEM_MAGIC, type SbemEntry, sbemEntries } from '../sbem.ts';
import { decodeField, decodeSettings, holds } from './decodeSettings.ts';
import { type SettingField, settingOf } from './watchSetting.ts';
import { BOOL_ENTRIES, ENUM_VALUES, KEY_SCREEN, WRITE_TEMPLATES, type WriteFamily } from './writeTables.ts';

/** How settings are written to a watch: in groups of entries, or as the whole object. */
export type WriteDevice = WriteFamily | 'dedozev';

export interface SettingWriteResult {
  /** Whether the watch had the requested value when it was read again. */
  ok: boolean;
  key: string;
  /** Null if it was not read. */
  previousValue: number | null;
  requestedValue: number;
  /** What the watch holds now; null if that isn't known or nothing was written. */
  confirmedValue: number | null;
  error?: string;
}

/** The settings object as it was read. */
interface SettingsObject {
  bytes: Uint8Array;
  magicAt: number;
  entries: SbemEntry[];
}

/** The largest latitude and longitude, in either direction. */
export const DEGREES_LIMIT: Record<string, number> = { home_latitude: 90, home_longitude: 180 };

const NOT_THERE = either(
  'The watch doesn’t offer this setting. Nothing was written.',
  'La montre ne propose pas ce réglage. Rien n’a été écrit.',
);

/** Names the upper limit only if there is one. */
export function outOfRange(value: number, min: number, max = Number.POSITIVE_INFINITY): string {
  const [typed, least, most] = [value, min, max].map(asTyped);
  return Number.isFinite(max)
    ? either(
        `${typed} is out of range. Enter ${least} to ${most}.`,
        `${typed} est hors limites. Saisissez une valeur de ${least} à ${most}.`,
      )
    : either(
        `${typed} is out of range. Enter ${least} or more.`,
        `${typed} est hors limites. Saisissez ${least} ou plus.`,
      );
}

/** Changes one setting and reads it back. Needs an open connection. A refused change writes nothing. */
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
        'The watch sent only part of its settings. Nothing was written.',
        'La montre n’a envoyé qu’une partie de ses réglages. Rien n’a été écrit.',
      ),
    );
  }

  const decoded = decodeField(object.bytes, entry, field);
  const previousValue = isYear && decoded === 0 ? null : decoded;
  const payload = payloadWith(object, entry, field, requestedValue, device);
  if (!payload) {
    return refusal(NOT_THERE, previousValue);
  }
  // The watch's answer to a write proves nothing, so the settings are read again.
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

/** Returns the bytes to send for the new value, or null if the watch doesn't accept this setting. */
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
  // A number is the end of its entry, but a year is followed by the month and day, which stay.
  const next = object.bytes.slice(entry.start, isYear ? entry.end : entry.start + byteOffset + byteWidth);
  if (isYear) next.set(new TextEncoder().encode(String(Math.round(value)).padStart(4, '0').slice(0, 4)));
  else encodeField(next, byteOffset, field, value);
  return buildWritePayload(object, device, WRITE_TEMPLATES[device][group], entry, next);
}

/** Builds the group's entries as the watch has them, with new content for one of them. */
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

/** Whether an entry may be sent back to the watch as it was read. Entries with invalid content are left out. */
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
