/*
 * Provides the lists of choices that the field tables share. A label's place in its list is the
 * number stored in the watch, so inserting, removing or reordering labels changes what existing
 * values mean. The labels are picked by language once, when the module loads.
 */
import { either } from '../../base/language.ts';
import type { SettingChoice } from './watchSetting.ts';

/** Choices that are numbered from 0. */
export const coded = (...labels: string[]): SettingChoice[] =>
  labels.map((label, value) => ({ value, label }));

/** Spelled as on the watches. */
export const LANGUAGES = coded(
  'Dansk',
  'Deutsch',
  'English',
  'Espanol',
  'Francais',
  'Italiano',
  'Nederlands',
  'Norsk',
  'Portugues',
  'Suomi',
  'Svenska',
  'Chinese',
  'Japanese',
  'Korean',
  'Cestina',
  'Polski',
  'Russian',
);

export const TONES = coded(
  either('Buttons off', 'Sans les touches'),
  either('All on', 'Tous activés'),
  either('All off', 'Tous désactivés'),
);

export const BUTTON_LOCK = coded(
  either('All buttons', 'Toutes les touches'),
  either('Actions only', 'Actions seulement'),
);

/**
 * Modes 0 and 1 lock the single units in `decodeSettings`, while mode 2 leaves them free.
 */
export const UNITS_MODE = coded(
  either('Metric', 'Métrique'),
  either('Imperial', 'Impérial'),
  either('Advanced', 'Avancé'),
);

/**
 * On is 0 here, the reverse of settings of the kind "bool", where 1 is on. The two can't be
 * exchanged.
 */
export const ON_OFF = coded(either('On', 'Activé'), either('Off', 'Désactivé'));

export const BACKLIGHT_MODES = coded(
  'Normal',
  either('Off', 'Éteint'),
  either('Night', 'Nuit'),
  either('Toggle', 'Bascule'),
);

export const GENDERS = coded(either('Female', 'Femme'), either('Male', 'Homme'));

export const DATES = coded(either('day.month', 'jour.mois'), either('month/day', 'mois/jour'));
export const HOURS = coded(either('24 hours', '24 heures'), either('12 hours', '12 heures'));

/** National grids, listed between the formats in degrees and the grids that each generation names differently. */
export const GRIDS = [
  'UTM',
  'MGRS',
  'British (BNG)',
  'Finnish (ETRS-TM35FIN)',
  'Finnish (KKJ)',
  'Irish (IG)',
  'Swedish (RT90)',
  'Swiss (CH1903)',
];
