import { either } from '../../app/texts/texts.ts';
import { type Answer, asRecord } from '../../phone/answers.ts';
import { phone } from '../../phone/phone.ts';
import {
  BACKLIGHT_MODES,
  BUTTON_LOCK,
  coded,
  GENDERS,
  GRIDS,
  LANGUAGES,
  ON_OFF,
  TONES,
  UNITS_MODE,
} from './choices.ts';
import type { SettingChoice, SettingField, WatchSetting } from './watchSetting.ts';

/** The settings of first-generation watches, which come as numbers by name. */

/** Shown value = stored value × scale, other than in a settings object. */
type PersonalField = Pick<
  SettingField,
  'key' | 'kind' | 'choices' | 'control' | 'min' | 'max' | 'unit' | 'scale'
>;

const choice = (key: string, choices: readonly SettingChoice[]): PersonalField => ({
  key,
  kind: 'enum',
  choices,
});
const amount = (key: string, max: number, rest: Partial<PersonalField> = {}): PersonalField => ({
  key,
  kind: 'number',
  control: 'number',
  min: 0,
  max,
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

const AMBIT12_PERSONAL_FIELDS: readonly PersonalField[] = [
  choice('date_format', coded('DDMM', 'MMDD')),
  choice('tones', TONES),
  choice('gps_position_format', POSITION_FORMATS),
  choice('button_lock_sport_mode', BUTTON_LOCK),
  choice('button_lock_time_mode', BUTTON_LOCK),
  choice('units_mode', UNITS_MODE),
  choice('language', LANGUAGES),
  choice('time_format', coded('24h', '12h')),
  choice('gps_time_keeping', ON_OFF),
  choice(
    'alti_baro_mode',
    coded(either('Altimeter', 'Altimètre'), either('Barometer', 'Baromètre'), automatic),
  ),
  choice('backlight_mode', [...BACKLIGHT_MODES, { value: 4, label: automatic }]),
  { key: 'backlight_brightness', kind: 'number' },
  { key: 'display_dark', kind: 'bool' },
  { key: 'storm_alarm', kind: 'bool' },
  choice('gender', GENDERS.toReversed()),
  amount('birth_year', 2035, { min: 1920 }),
  amount('weight', 300, { unit: 'kg', scale: 0.01 }),
  amount('height', 255, { unit: 'cm' }),
  amount('max_hr', 255, { unit: 'bpm' }),
  amount('rest_hr', 255, { unit: 'bpm' }),
  amount('fitness_level', 255),
];

/** Where 0 means that nobody set it. */
const ZERO_IS_UNSET = ['weight', 'height', 'max_hr', 'rest_hr', 'fitness_level'];

/** What the watch has set, of what the app knows. A text that holds no settings gives none. */
export function decodePersonalSettings(text: string): WatchSetting[] {
  const values = recordIn(text);
  const thisYear = new Date(phone().clock.now()).getFullYear();
  return AMBIT12_PERSONAL_FIELDS.flatMap(({ scale, ...look }): WatchSetting[] => {
    const raw = values[look.key];
    if (typeof raw !== 'number' || (raw === 0 && ZERO_IS_UNSET.includes(look.key))) return [];
    if (look.key === 'birth_year' && (raw < 1900 || raw > thisYear)) return [];
    return [{ ...look, path: look.key, value: scale ? Math.round(raw * scale * 10) / 10 : raw }];
  });
}

function recordIn(text: string): Answer {
  try {
    return asRecord(JSON.parse(text));
  } catch {
    return {};
  }
}
