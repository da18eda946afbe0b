import { either } from '../../base/language.ts';
import type { WatchSetting } from './watchSetting.ts';

/** Some models name their settings by key alone. */
const BY_KEY: Readonly<Record<string, string>> = {
  alti_baro_mode: either('Altimeter or barometer', 'Altimètre ou baromètre'),
  backlight_brightness: either('Backlight brightness', 'Luminosité du rétroéclairage'),
  backlight_mode: either('Backlight mode', 'Mode du rétroéclairage'),
  birth_year: either('Birth year', 'Année de naissance'),
  button_lock_sport_mode: either('Button lock sport mode', 'Verrouillage, mode sport'),
  button_lock_time_mode: either('Button lock time mode', 'Verrouillage, mode heure'),
  date_format: either('Date format', 'Format de date'),
  display_contrast: either('Display contrast', 'Contraste de l’écran'),
  display_dark: either('Dark display', 'Écran sombre'),
  fitness_level: either('Fitness level', 'Niveau de forme'),
  gender: either('Gender', 'Sexe'),
  gps_position_format: either('GPS position format', 'Format de position GPS'),
  gps_time_keeping: either('GPS time keeping', 'Heure par GPS'),
  height: either('Height', 'Taille'),
  home_latitude: either('Home latitude', 'Latitude du domicile'),
  home_longitude: either('Home longitude', 'Longitude du domicile'),
  language: either('Language', 'Langue'),
  max_hr: either('Max heart rate', 'Fréquence cardiaque max'),
  rest_hr: either('Rest heart rate', 'Fréquence cardiaque au repos'),
  storm_alarm: either('Storm alarm', 'Alarme d’orage'),
  time_format: either('Time format', 'Format de l’heure'),
  tones: either('Tones', 'Sons'),
  units_mode: either('Units', 'Unités'),
  vibration: either('Vibration', 'Vibration'),
  weight: either('Weight', 'Poids'),
};

export const settingLabel = ({ label, key }: WatchSetting): string => label ?? BY_KEY[key] ?? key;
