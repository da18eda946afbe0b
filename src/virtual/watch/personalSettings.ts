import { viewOf } from '../../base/bytes.ts';

/** The offset and width of each setting in the block of a first-generation watch. */
const places: Record<string, readonly [offset: number, width: 1 | 2, initial: number]> = {
  button_lock_sport_mode: [1, 1, 1],
  button_lock_time_mode: [2, 1, 1],
  units_mode: [8, 1, 0],
  gps_position_format: [19, 1, 0],
  language: [20, 1, 2],
  gps_time_keeping: [24, 1, 0],
  time_format: [25, 1, 0],
  date_format: [36, 1, 0],
  tones: [40, 1, 1],
  backlight_mode: [44, 1, 0],
  backlight_brightness: [45, 1, 50],
  display_dark: [47, 1, 0],
  weight: [48, 2, 7250],
  birth_year: [50, 2, 1985],
  max_hr: [52, 1, 188],
  rest_hr: [53, 1, 52],
  fitness_level: [54, 1, 75],
  gender: [55, 1, 1],
  height: [56, 1, 179],
  alti_baro_mode: [60, 1, 2],
  storm_alarm: [62, 1, 1],
};

const BLOCK = 64;

export function initialPersonalSettings(): Uint8Array {
  const block = new Uint8Array(BLOCK);
  for (const [offset, width, initial] of Object.values(places)) writePersonal(block, offset, width, initial);
  return block;
}

/**
 * Writes the setting at this offset, and returns a text about the change. Null if there is no setting of this width.
 */
export function writePersonal(
  block: Uint8Array,
  offset: number,
  width: number,
  value: number,
): string | null {
  const found = Object.entries(places).find(([, place]) => place[0] === offset && place[1] === width);
  if (!found) return null;
  const view = viewOf(block);
  const before = width === 2 ? view.getUint16(offset, true) : view.getUint8(offset);
  if (width === 2) view.setUint16(offset, value, true);
  else view.setUint8(offset, value);
  const name = found[0].replaceAll('_', ' ');
  return `${name[0]!.toUpperCase()}${name.slice(1)} ${before} → ${value}`;
}

export function personalSettingsText(block: Uint8Array): string {
  const view = viewOf(block);
  const values = Object.entries(places).map(([name, [offset, width]]) => [
    name,
    width === 2 ? view.getUint16(offset, true) : view.getUint8(offset),
  ]);
  return JSON.stringify(Object.fromEntries(values));
}
