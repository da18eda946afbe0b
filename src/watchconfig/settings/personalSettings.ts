/*
 * Turns the settings text of a first-generation watch into `WatchSetting` rows and writes single
 * values back. One table drives both directions: decoding keeps the entries for which the text
 * holds a number, and writing takes the offset, width and scale from the same entry. A write
 * checks the range, sends the stored number, then reads the settings again and compares, so a
 * returned value is one that the watch has reported. Shown values are stored values divided by the
 * scale.
 */
import { roundTo } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { readPersonalSettings, writePersonalSetting } from '../../devices/watch/connector.ts';
import { NOT_KEPT, REFUSED } from '../../devices/watch/writeOutcome.ts';
import { asRecord, recordIn } from '../../phone/answers.ts';
import { phone } from '../../phone/phone.ts';
import {
  BACKLIGHT_MODES,
  BUTTON_LOCK,
  coded,
  DATES,
  GENDERS,
  GRIDS,
  HOURS,
  LANGUAGES,
  ON_OFF,
  TONES,
  UNITS_MODE,
} from './choices.ts';
import type { SettingChoice, SettingField, WatchSetting } from './watchSetting.ts';
import { outOfRange } from './writeSetting.ts';

/** The settings of first-generation watches, which are read as named numbers and changed one by one. */

interface PersonalField
  extends Pick<SettingField, 'key' | 'kind' | 'choices' | 'control' | 'min' | 'max' | 'unit' | 'scale'> {
  /** Its position in the watch; absent if it can't be changed. */
  offset?: number;
  /** In bytes; 1 if absent. */
  width?: 2;
}

/**
 * Sets no `min` or `max`: 0 is then a real value and never counts as unset, and a write is limited
 * only by what one byte holds, 0 to 255.
 */
const choice = (key: string, offset: number, choices: readonly SettingChoice[]): PersonalField => ({
  key,
  offset,
  kind: 'enum',
  choices,
});
/**
 * `rest` is spread last so that it can replace the one-byte maximum of 255, as weight does with
 * 300.
 */
const amount = (
  key: string,
  offset: number,
  min: number,
  rest: Partial<PersonalField> = {},
): PersonalField => ({
  key,
  offset,
  kind: 'number',
  control: 'number',
  min,
  max: 255,
  ...rest,
});

const POSITION_FORMATS = coded(
  'WGS84 d',
  'WGS84 dm',
  'WGS84 dms',
  ...GRIDS,
  'UTM NAD27 Alaska',
  'UTM NAD27 Conus',
  'UTM NAD83',
  'NZTM2000',
);
const automatic = either('Automatic', 'Automatique');

/**
 * An entry without `offset`, such as `storm_alarm`, is shown but refused when written. Weight
 * needs two bytes because its maximum is stored as 300 × 100 = 30000.
 */
const AMBIT12_PERSONAL_FIELDS: readonly PersonalField[] = [
  choice('date_format', 36, DATES),
  choice('tones', 40, TONES),
  choice('gps_position_format', 19, POSITION_FORMATS),
  choice('button_lock_sport_mode', 1, BUTTON_LOCK),
  choice('button_lock_time_mode', 2, BUTTON_LOCK),
  choice('units_mode', 8, UNITS_MODE),
  choice('language', 20, LANGUAGES),
  choice('time_format', 25, HOURS),
  choice('gps_time_keeping', 24, ON_OFF),
  choice(
    'alti_baro_mode',
    60,
    coded(either('Altimeter', 'Altimètre'), either('Barometer', 'Baromètre'), automatic),
  ),
  choice('backlight_mode', 44, [...BACKLIGHT_MODES, { value: 4, label: automatic }]),
  { key: 'backlight_brightness', offset: 45, kind: 'number', max: 100, unit: '%' },
  { key: 'display_dark', offset: 47, kind: 'bool' },
  { key: 'storm_alarm', kind: 'bool' },
  choice('gender', 55, GENDERS.toReversed()),
  amount('birth_year', 50, 1920, { width: 2 }),
  amount('weight', 48, 30, { max: 300, width: 2, unit: 'kg', scale: 100 }),
  amount('height', 56, 89, { unit: 'cm' }),
  amount('max_hr', 52, 30, { unit: 'bpm' }),
  amount('rest_hr', 53, 30, { unit: 'bpm' }),
  amount('fitness_level', 54, 1),
];

/** Returns those of the watch's settings that the app knows. A text without settings gives none. */
export function decodePersonalSettings(text: string): WatchSetting[] {
  const values = recordIn(text);
  return AMBIT12_PERSONAL_FIELDS.flatMap((field): WatchSetting[] => {
    // The storage details are split off here so that they don't end up in the returned settings.
    const { offset, width, scale, ...look } = field;
    const raw = values[look.key];
    // A key that is absent, or whose value isn't a number, is left out rather than shown as 0.
    if (typeof raw !== 'number') return [];
    const shown = { ...look, max: mostOf(field), path: look.key };
    if (isUnset(field, raw)) return [{ ...shown, value: 0, isUnset: true }];
    return [{ ...shown, value: scale ? roundTo(raw / scale, 1) : raw }];
  });
}

/**
 * Asked again on each use, so the limit for birth years follows the phone's clock.
 */
const thisYear = () => new Date(phone().clock.now()).getFullYear();

/**
 * `amount` gives `birth_year` a maximum of 255, which is replaced here by the current year.
 */
const mostOf = ({ key, max }: PersonalField): number | undefined => (key === 'birth_year' ? thisYear() : max);

/** A value that was never set is 0 where 0 isn't possible, or a year in which the wearer can't have been born. */
const isUnset = ({ key, min = 0 }: PersonalField, raw: number): boolean =>
  key === 'birth_year' ? raw < 1900 || raw > thisYear() : raw === 0 && min > 0;

const writableField = (key: string) =>
  AMBIT12_PERSONAL_FIELDS.find(
    (field): field is PersonalField & { offset: number } => field.key === key && field.offset !== undefined,
  );

export const isWritablePersonalField = (key: string): boolean => writableField(key) !== undefined;

/** Needs an open connection. Returns the value that the watch reports afterwards. */
export async function writePersonalField(key: string, value: number): Promise<number> {
  const field = writableField(key);
  if (!field) throw new Error(`not a writable personal field: ${key}`);
  const { offset, width = 1, scale = 1, min = 0 } = field;
  // Adding 0 turns -0 into 0.
  const raw = Math.round(value * scale) + 0;
  const isInRange = value >= min && value <= (mostOf(field) ?? Number.POSITIVE_INFINITY);
  // The second check is on the stored number: it must fit the field's bytes, below 256 or 65536.
  // It catches what a field without `max` lets through, and nothing has been sent yet.
  if (!isInRange || !(raw >= 0 && raw < 256 ** width)) throw new Error(outOfRange(value, min, mostOf(field)));
  if ((await writePersonalSetting(offset, width, raw)) !== true) {
    throw new Error(REFUSED);
  }
  // The watch can accept a write and still hold the old value, so only a fresh read proves the
  // change.
  const read = asRecord(JSON.parse(await readPersonalSettings()))[key];
  // Compares stored whole numbers, so rounding can't look like a lost change: 72.356 kg is sent as
  // 7236, must come back as 7236, and is returned as 72.36.
  if (read !== raw) throw new Error(NOT_KEPT);
  return raw / scale;
}
