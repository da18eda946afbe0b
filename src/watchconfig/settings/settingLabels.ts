import { isFrench } from '../../base/language.ts';
import type { WatchSetting } from './watchSetting.ts';

/** Some models name their settings by key alone. */
const FRENCH: Record<string, string> = {
  alti_baro_mode: 'Mode alti-baro',
  backlight_brightness: 'Luminosité du rétroéclairage',
  backlight_mode: 'Mode du rétroéclairage',
  birth_year: 'Année de naissance',
  button_lock_sport_mode: 'Verrouillage, mode sport',
  button_lock_time_mode: 'Verrouillage, mode heure',
  date_format: 'Format de date',
  display_contrast: 'Contraste de l’écran',
  display_dark: 'Écran sombre',
  fitness_level: 'Niveau de forme',
  gender: 'Sexe',
  gps_position_format: 'Format de position GPS',
  gps_time_keeping: 'Heure par GPS',
  height: 'Taille',
  home_latitude: 'Latitude du domicile',
  home_longitude: 'Longitude du domicile',
  language: 'Langue',
  max_hr: 'FC max',
  rest_hr: 'FC au repos',
  storm_alarm: 'Alarme d’orage',
  time_format: 'Format de l’heure',
  tones: 'Sons',
  units_mode: 'Unités',
  vibration: 'Vibration',
  weight: 'Poids',
};

export const settingLabel = ({ label, key }: WatchSetting): string =>
  label ?? ((isFrench && FRENCH[key]) || capitalised(key.replaceAll('_', ' ')));

const capitalised = (text: string) =>
  text
    .replace(/^gps\b|\bhr\b/, (letters) => letters.toUpperCase())
    .replace(/^./, (first) => first.toUpperCase());
