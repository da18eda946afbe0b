import { either } from '../../base/language.ts';
import { TRAVERSE_SETTINGS_FIELDS } from './fieldTables.ts';
import { settingOf, type WatchSetting } from './watchSetting.ts';

type Look = Pick<WatchSetting, 'label' | 'screen'>;

/** Some models' settings have neither a label nor a group. These settings exist only on such models. */
const BY_KEY: Readonly<Record<string, Look>> = {
  alti_baro_mode: { label: either('Altimeter or barometer', 'Altimètre ou baromètre') },
  display_contrast: { label: either('Display contrast', 'Contraste de l’écran') },
  display_dark: { label: either('Dark display', 'Écran sombre') },
  home_latitude: { label: either('Home latitude', 'Latitude du domicile') },
  home_longitude: { label: either('Home longitude', 'Longitude du domicile') },
  date_format: { label: either('Date format', 'Format de date'), screen: 'units' },
  time_format: { label: either('Time format', 'Format de l’heure'), screen: 'units' },
  birth_year: { label: either('Birth year', 'Année de naissance'), screen: 'personal' },
  weight: { label: either('Weight', 'Poids'), screen: 'personal' },
  height: { label: either('Height', 'Taille'), screen: 'personal' },
  fitness_level: { label: either('Fitness level', 'Niveau de condition physique'), screen: 'personal' },
};

/** Other settings without a label get the Traverse's label for the same setting. The Traverse has them all. */
const lookOf = (setting: WatchSetting): Look =>
  setting.label ? setting : (BY_KEY[setting.key] ?? settingOf(TRAVERSE_SETTINGS_FIELDS, setting.key) ?? {});

export const settingLabel = (setting: WatchSetting): string => lookOf(setting).label ?? setting.key;

export const settingGroup = (setting: WatchSetting): NonNullable<Look['screen']> =>
  lookOf(setting).screen ?? 'general';
