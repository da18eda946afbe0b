import { readPersonalSettings, writePersonalSetting } from '../../devices/watch/connector.ts';
import { asRecord } from '../../phone/answers.ts';

/** First generation: where the watch keeps each setting that can be changed. */

interface PersonalPlace {
  offset: number;
  width: 1 | 2;
}

const at = (offset: number, width: 1 | 2 = 1): PersonalPlace => ({ offset, width });

const AMBIT12_WRITABLE: ReadonlyMap<string, PersonalPlace> = new Map([
  ['button_lock_sport_mode', at(1)],
  ['button_lock_time_mode', at(2)],
  ['units_mode', at(8)],
  ['gps_position_format', at(19)],
  ['language', at(20)],
  ['gps_time_keeping', at(24)],
  ['time_format', at(25)],
  ['date_format', at(36)],
  ['tones', at(40)],
  ['backlight_mode', at(44)],
  ['backlight_brightness', at(45)],
  ['display_dark', at(47)],
  ['alti_baro_mode', at(60)],
  ['gender', at(55)],
  ['birth_year', at(50, 2)],
  ['weight', at(48, 2)],
  ['height', at(56)],
  ['max_hr', at(52)],
  ['rest_hr', at(53)],
  ['fitness_level', at(54)],
]);

export const isWritablePersonalField = (key: string): boolean => AMBIT12_WRITABLE.has(key);

/** The watch counts the weight in units of 10 g, everything else as it is shown. */
const perUnit = (key: string) => (key === 'weight' ? 100 : 1);

function placeOf(key: string): PersonalPlace {
  const place = AMBIT12_WRITABLE.get(key);
  if (!place) throw new Error(`not a writable personal field: ${key}`);
  return place;
}

/** What the watch stores for a value. */
function toRawValue(key: string, value: number): number {
  const { width } = placeOf(key);
  // Adding 0 makes a plain 0 of -0.
  const raw = Math.round(value * perUnit(key)) + 0;
  if (!(raw >= 0 && raw < 256 ** width)) throw new Error(`value out of range for ${key}: ${raw}`);
  return raw;
}

/** On a link that is open. Answers the value that the watch gives when it is asked again. */
export async function writePersonalField(key: string, value: number): Promise<number> {
  const { offset, width } = placeOf(key);
  const raw = toRawValue(key, value);
  if ((await writePersonalSetting(offset, width, raw)) !== true) {
    throw new Error(`native write failed for ${key}`);
  }
  const read = asRecord(JSON.parse(await readPersonalSettings()))[key];
  if (typeof read !== 'number') throw new Error(`read-back missing ${key}`);
  const [wrote, has] = [raw / perUnit(key), read / perUnit(key)];
  if (read !== raw) throw new Error(`read-back mismatch for ${key}: wrote ${wrote}, watch has ${has}`);
  return has;
}
