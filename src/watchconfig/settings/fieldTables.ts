/*
 * Describes where each model stores its settings and how they are read, limited, labelled and
 * grouped. Three models share one table whose rows carry an entry id for each of them, and a list
 * of fields per model is derived from it when the module loads. Another model has a table of its
 * own because its ids and fields differ. `decodeSettings` walks these lists in order and copies
 * what isn't about storage into the settings, so a row's place here is also its place within its
 * group on the screen.
 */
import { either } from '../../base/language.ts';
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
import type { SettingChoice, SettingField } from './watchSetting.ts';

/** The settings in each model's settings object, in the order on the screen. */

/** Entry ids on an Ambit3, a Traverse and an Ambit3 Vertical; 0 if the model lacks the setting. */
type Ids = readonly [ambit3: number, traverse: number, vertical: number];
/**
 * A field that isn't tied to a model yet: `fieldsOf` replaces the three ids with the single
 * `entryId` that decoding needs.
 */
type Row = Omit<SettingField, 'entryId'> & { ids: Ids };
type Group = NonNullable<SettingField['screen']>;

/**
 * The choices must be numbered as the watch numbers them, because the stored byte is compared with
 * their values. The control can stay at its default: the settings screen shows each enum as a
 * dropdown anyway.
 */
const choice = (
  key: string,
  ids: Ids,
  screen: Group,
  label: string,
  choices: readonly SettingChoice[],
  control: 'radio' | 'dropdown' = 'radio',
): Row => ({ key, ids, byteWidth: 1, kind: 'enum', control, screen, label, choices });

/**
 * Stored as one byte, in which 1 means on.
 */
const check = (key: string, ids: Ids, label: string): Row => ({
  key,
  ids,
  byteWidth: 1,
  kind: 'bool',
  control: 'checkbox',
  screen: 'general',
  label,
});

/**
 * `rest` comes last so that it can replace the defaults. A weight needs two bytes, because 250 kg
 * in hundredths is 25,000, while heights up to 241 and heart rates up to 240 fit into one. The
 * birth year replaces the kind, which makes decoding search the entry's text instead of reading a
 * number.
 */
const amount = (key: string, ids: Ids, screen: Group, label: string, rest: Partial<SettingField>): Row => ({
  key,
  ids,
  byteWidth: 1,
  kind: 'number',
  control: 'number',
  screen,
  label,
  ...rest,
});

/**
 * Numbers run on across the shared grids: the three formats in degrees are 0 to 2, the eight grids
 * 3 to 10, and the four after them 11 to 14. A grid added to the shared list would shift those
 * last four.
 */
const POSITION_FORMATS = coded(
  'WGS84 Hd.d°',
  "WGS84 Hd°m.m'",
  "WGS84 Hd°m's.s",
  ...GRIDS,
  'UTM - NAD27 Alaska',
  'UTM - NAD27 Conus',
  'UTM - NAD83',
  'New Zealand (NZTM2000)',
);
/**
 * Dark is 1, which agrees with the last table below, where the same key is a boolean.
 */
const DISPLAYS = coded(either('Light', 'Clair'), either('Dark', 'Sombre'));
const BACKLIGHT_COLORS = coded(either('White', 'Blanc'), either('Red', 'Rouge'));
const PROFILES = coded('Alti', 'Baro', either('Automatic', 'Automatique'));
const ORIENTATIONS = coded(either('Heading up', 'Cap en haut'), either('North up', 'Nord en haut'));
const ANGLES = coded(either('degree', 'degré'), 'mil');
/**
 * For the Traverse, which has a third way to show the compass. The key `compass_unit` therefore
 * has two rows whose ids are 0 in opposite places, so that each model gets exactly one of them.
 */
const ANGLES_AND_POINTS = coded(either('degree', 'degré'), 'mil', 'cardinal');
/**
 * Values are classes after scaling: the watch stores tenths, so a byte of 75 becomes 7.5 and finds
 * its label here. The match is exact, which works because halves have an exact floating-point
 * form.
 */
const ACTIVITY_CLASSES: SettingChoice[] = [
  { value: 2, label: either('2: less than 1 hour a week', '2 : moins de 1 heure par semaine') },
  { value: 3, label: either('3: over 1 hour a week', '3 : plus de 1 heure par semaine') },
  { value: 4, label: either('4: less than 30 minutes a week', '4 : moins de 30 minutes par semaine') },
  { value: 5, label: either('5: 30 to 60 minutes a week', '5 : 30 à 60 minutes par semaine') },
  { value: 6, label: either('6: 1 to 3 hours a week', '6 : 1 à 3 heures par semaine') },
  { value: 7, label: either('7: over 3 hours a week', '7 : plus de 3 heures par semaine') },
  { value: 7.5, label: either('7.5: 5 to 7 hours a week', '7,5 : 5 à 7 heures par semaine') },
  { value: 8, label: either('8: 7 to 9 hours a week', '8 : 7 à 9 heures par semaine') },
  { value: 8.5, label: either('8.5: 9 to 11 hours a week', '8,5 : 9 à 11 heures par semaine') },
  { value: 9, label: either('9: 11 to 13 hours a week', '9 : 11 à 13 heures par semaine') },
  { value: 9.5, label: either('9.5: 13 to 15 hours a week', '9,5 : 13 à 15 heures par semaine') },
  { value: 10, label: either('10: over 15 hours a week', '10 : plus de 15 heures par semaine') },
];
/**
 * Radians in one degree. As the scale of the declination, it turns the stored radians into
 * degrees, since decoding divides by the scale: 0.1 rad becomes about 5.73°.
 */
const DEGREES = Math.PI / 180;

/**
 * Settings for the time before an alert, shown unless the alert named by `field` is off. The upper
 * limit of 120 minutes fits into the single byte that `amount` assumes.
 */
const minutesBefore = (field: string): Partial<SettingField> => ({
  min: 0,
  max: 120,
  unit: 'min',
  showWhen: { field, notValue: 0 },
});

// biome-ignore format: a table
const ROWS: readonly Row[] = [
  choice('language', [17, 18, 18], 'general', either('Language', 'Langue'), LANGUAGES, 'dropdown'),
  choice('date_format', [1, 1, 1], 'units', 'Date', DATES),
  choice('time_format', [19, 20, 20], 'units', either('Time', 'Heure'), HOURS),
  choice('gps_time_keeping', [20, 21, 21], 'general', either('GPS time keeping', 'Heure par GPS'), ON_OFF),
  choice('units_mode', [7, 8, 8], 'units', either('Units', 'Unités'), UNITS_MODE),
  choice('distance_unit', [10, 11, 11], 'units', 'Distance', coded('km', 'miles')),
  choice('gps_position_format', [3, 4, 4], 'general', either('GPS position format', 'Format de position GPS'), POSITION_FORMATS, 'dropdown'),
  amount('compass_declination', [4, 5, 5], 'general', either('Compass declination', 'Déclinaison de la boussole'), { byteWidth: 4, float: true, scale: DEGREES, control: 'declination', min: -90, max: 90, unit: '°' }),
  choice('button_lock_time_mode', [6, 7, 7], 'general', either('Button lock, time mode', 'Verrouillage, mode heure'), BUTTON_LOCK),
  choice('button_lock_sport_mode', [5, 6, 6], 'general', either('Button lock, sport mode', 'Verrouillage, mode sport'), BUTTON_LOCK),
  choice('tones', [2, 2, 2], 'general', either('Tones', 'Sons'), TONES),
  choice('vibration', [0, 3, 0], 'general', 'Vibration', TONES),
  choice('display_dark', [32, 47, 39], 'general', either('Display', 'Affichage'), DISPLAYS),
  choice('backlight_mode', [33, 34, 33], 'general', either('Backlight mode', 'Mode du rétroéclairage'), BACKLIGHT_MODES, 'dropdown'),
  amount('backlight_brightness', [34, 35, 34], 'general', either('Backlight brightness', 'Luminosité du rétroéclairage'), { control: 'slider', min: 5, max: 100, unit: '%' }),
  choice('backlight_color', [0, 36, 0], 'general', either('Backlight colour', 'Couleur du rétroéclairage'), BACKLIGHT_COLORS),
  check('storm_alarm', [39, 42, 0], either('Storm alarm', 'Alarme d’orage')),
  check('sunrise_alert', [0, 44, 0], either('Sunrise alert', 'Alerte de lever du soleil')),
  amount('sunrise_alert_minutes', [0, 43, 0], 'general', either('Sunrise alert before', 'Alerte avant le lever'), minutesBefore('sunrise_alert')),
  check('sunset_alert', [0, 46, 0], either('Sunset alert', 'Alerte de coucher du soleil')),
  amount('sunset_alert_minutes', [0, 45, 0], 'general', either('Sunset alert before', 'Alerte avant le coucher'), minutesBefore('sunset_alert')),
  choice('alti_baro_profile', [37, 41, 0], 'general', either('Alti-baro profile', 'Profil alti-baro'), PROFILES),
  choice('units_orientation', [18, 19, 19], 'general', 'Orientation', ORIENTATIONS),
  choice('air_pressure_unit', [8, 9, 9], 'units', either('Air pressure', 'Pression de l’air'), coded('hPa', 'inHg')),
  choice('altitude_unit', [9, 10, 10], 'units', 'Altitude', coded('m', 'ft')),
  choice('compass_unit', [15, 0, 16], 'units', either('Compass', 'Boussole'), ANGLES),
  choice('compass_unit', [0, 16, 0], 'units', either('Compass', 'Boussole'), ANGLES_AND_POINTS),
  choice('heartrate_unit', [16, 17, 17], 'units', either('Heart rate', 'Fréquence cardiaque'), coded('bpm', '%')),
  choice('height_unit', [11, 12, 12], 'units', either('Height', 'Taille'), coded('cm', 'ft')),
  choice('temperature_unit', [12, 13, 13], 'units', either('Temperature', 'Température'), coded('°C', '°F')),
  choice('vertical_speed_unit', [13, 14, 14], 'units', either('Vertical speed', 'Vitesse verticale'), coded('m/min', 'ft/min')),
  choice('weight_unit', [14, 15, 15], 'units', either('Weight', 'Poids'), coded('kg', 'lbs')),
  choice('gender', [24, 26, 25], 'personal', either('Gender', 'Sexe'), GENDERS),
  amount('birth_date', [30, 32, 31], 'personal', either('Birth year', 'Année de naissance'), { kind: 'year', control: 'year', min: 1900, max: 2026 }),
  amount('body_height', [29, 31, 30], 'personal', either('Height', 'Taille'), { min: 89, max: 241, unit: 'cm' }),
  amount('body_weight', [25, 27, 26], 'personal', either('Weight', 'Poids'), { byteWidth: 2, scale: 100, min: 30, max: 250, unit: 'kg' }),
  amount('max_hr', [26, 28, 27], 'personal', either('Max heart rate', 'Fréquence cardiaque max'), { min: 30, max: 240, unit: 'bpm' }),
  amount('rest_hr', [27, 29, 28], 'personal', either('Rest heart rate', 'Fréquence cardiaque au repos'), { min: 30, max: 240, unit: 'bpm' }),
  amount('activity_level', [28, 30, 29], 'personal', either('Activity class', 'Classe d’activité'), { scale: 10, control: 'dropdown', choices: ACTIVITY_CLASSES, min: 1, max: 10, step: 1 }),
];

/**
 * The model is the position in `Ids`. An id of 0 drops the row, so 0 can't serve as a real entry
 * id in this table. For example, `vibration` with the ids 0, 3 and 0 becomes a field with entry id
 * 3 for model 1 and is absent from the other two lists.
 */
const fieldsOf = (model: 0 | 1 | 2): SettingField[] =>
  ROWS.filter(({ ids }) => ids[model] > 0).map(({ ids, ...field }) => ({ entryId: ids[model], ...field }));

export const AMBIT3_SETTINGS_FIELDS = fieldsOf(0);
/**
 * The only one of the three with vibration, a backlight colour and alerts for sunrise and sunset.
 * Most ids differ from those of the Ambit3, so decoding with the wrong list gives plausible but
 * false settings: entry 17 is the heart rate unit here and the language there.
 */
export const TRAVERSE_SETTINGS_FIELDS = fieldsOf(1);
/**
 * Lacks the storm alarm and the alti-baro profile, which the other two have.
 */
export const VERTICAL_SETTINGS_FIELDS = fieldsOf(2);

/**
 * Latitude and longitude share one entry of eight bytes, each a signed number of ten-millionths of
 * a degree. Even 180° gives 1,800,000,000, which fits into 32 bits with a sign. If the entry has
 * just four bytes, the latitude is still read and the longitude left out.
 */
const position = { entryId: 54, byteWidth: 4, kind: 'coord', signed: true, scale: 1e7 } as const;

/**
 * These fields carry no label or group, so both must be found by key. The units mode is cut to
 * metric and imperial, and as the table has no single units, the mode has nothing to lock. Ids
 * mean other things than above: 8 is the language here, but the air pressure unit on an Ambit3.
 */
export const DEDOZEV_SETTINGS_FIELDS: readonly SettingField[] = [
  { key: 'date_format', entryId: 1, byteWidth: 1, kind: 'enum', choices: DATES },
  { key: 'tones', entryId: 2, byteWidth: 1, kind: 'enum', choices: TONES },
  { key: 'vibration', entryId: 3, byteWidth: 1, kind: 'enum', choices: TONES },
  { key: 'units_mode', entryId: 7, byteWidth: 1, kind: 'enum', choices: UNITS_MODE.slice(0, 2) },
  { key: 'language', entryId: 8, byteWidth: 1, kind: 'enum', choices: LANGUAGES },
  { key: 'time_format', entryId: 9, byteWidth: 1, kind: 'enum', choices: HOURS },
  { key: 'display_contrast', entryId: 15, byteWidth: 1, kind: 'number' },
  { key: 'backlight_mode', entryId: 16, byteWidth: 1, kind: 'enum', choices: BACKLIGHT_MODES },
  { key: 'backlight_brightness', entryId: 17, byteWidth: 1, kind: 'number', unit: '%' },
  { key: 'storm_alarm', entryId: 23, byteWidth: 1, kind: 'bool' },
  { key: 'display_dark', entryId: 39, byteWidth: 1, kind: 'bool' },
  { key: 'home_latitude', ...position },
  { key: 'home_longitude', ...position, byteOffset: 4 },
];

/** These units can't be chosen one by one while the units mode is metric or imperial. */
export const MODE_OWNED_UNITS: readonly string[] = [
  'air_pressure_unit',
  'altitude_unit',
  'distance_unit',
  'height_unit',
  'temperature_unit',
  'vertical_speed_unit',
  'weight_unit',
];
