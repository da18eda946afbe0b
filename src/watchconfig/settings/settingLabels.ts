import { either } from '../../base/language.ts';
import type { WatchSetting } from './watchSetting.ts';

type Group = NonNullable<WatchSetting['screen']>;

/** Some models tell neither the name nor the group of their settings. */
const BY_KEY: Readonly<Record<string, readonly [Group, string]>> = {
  alti_baro_mode: ['general', either('Altimeter or barometer', 'Altimètre ou baromètre')],
  backlight_brightness: ['general', either('Backlight brightness', 'Luminosité du rétroéclairage')],
  backlight_mode: ['general', either('Backlight mode', 'Mode du rétroéclairage')],
  button_lock_sport_mode: ['general', either('Button lock sport mode', 'Verrouillage, mode sport')],
  button_lock_time_mode: ['general', either('Button lock time mode', 'Verrouillage, mode heure')],
  display_contrast: ['general', either('Display contrast', 'Contraste de l’écran')],
  display_dark: ['general', either('Dark display', 'Écran sombre')],
  gps_position_format: ['general', either('GPS position format', 'Format de position GPS')],
  gps_time_keeping: ['general', either('GPS time keeping', 'Heure par GPS')],
  home_latitude: ['general', either('Home latitude', 'Latitude du domicile')],
  home_longitude: ['general', either('Home longitude', 'Longitude du domicile')],
  language: ['general', either('Language', 'Langue')],
  storm_alarm: ['general', either('Storm alarm', 'Alarme d’orage')],
  tones: ['general', either('Tones', 'Sons')],
  vibration: ['general', either('Vibration', 'Vibration')],
  date_format: ['units', either('Date format', 'Format de date')],
  time_format: ['units', either('Time format', 'Format de l’heure')],
  units_mode: ['units', either('Units', 'Unités')],
  gender: ['personal', either('Gender', 'Sexe')],
  birth_year: ['personal', either('Birth year', 'Année de naissance')],
  weight: ['personal', either('Weight', 'Poids')],
  height: ['personal', either('Height', 'Taille')],
  max_hr: ['personal', either('Max heart rate', 'Fréquence cardiaque max')],
  rest_hr: ['personal', either('Rest heart rate', 'Fréquence cardiaque au repos')],
  fitness_level: ['personal', either('Fitness level', 'Niveau de forme')],
};

export const settingLabel = ({ label, key }: WatchSetting): string => label ?? BY_KEY[key]?.[1] ?? key;

export const settingGroup = ({ screen, key }: WatchSetting): Group => screen ?? BY_KEY[key]?.[0] ?? 'general';
