/*
 * Builds two constant tables: the help texts, and the figures with their label, number format and,
 * for some, a link to a help text. The types are derived from the data: `MetricDef` takes its
 * permitted help keys from `info`, and `MetricKey` takes its members from the rows of `metrics`. A
 * row's key selects the case in `metricRaw` that works out the number, and its `fmt` selects the
 * branch in `formatValue` that writes it. `either` runs while the module loads, so the texts are
 * fixed strings from then on.
 */
import { either } from '../../base/language.ts';
import type { FigureFormat } from './numberTexts.ts';

/** Help texts for the figures. */
export const info = {
  cadence_foot: either(
    'Cadence is given in steps per minute. The file counts the strides of one foot, so the number is doubled here.',
    'La cadence est en pas par minute. Le fichier compte les foulées d’un seul pied : son chiffre est doublé ici.',
  ),
  np: either(
    'The steady power that would have cost your body as much as the changing power of this ride.',
    'La puissance constante qui aurait coûté autant à votre corps que la puissance variable de cette sortie.',
  ),
  tss: either(
    'Training stress score: how hard the activity was as a whole. One hour at your FTP scores 100.',
    'Score de charge d’entraînement : la dureté de l’activité dans son ensemble. Une heure à votre FTP vaut 100.',
  ),
  if: either('Normalized power divided by your FTP.', 'Puissance normalisée divisée par votre FTP.'),
  climb_rate: either('The ascent divided by the duration.', 'Le dénivelé positif divisé par la durée.'),
  pte: either(
    "The watch's score from 1 to 5 for how much this activity trains your aerobic fitness.",
    'La note de la montre, de 1 à 5 : à quel point cette activité entraîne votre endurance.',
  ),
  recovery: either(
    'The rest that the watch recommends before your next hard effort.',
    'Le repos que la montre conseille avant votre prochain effort intense.',
  ),
  swolf: either(
    'Seconds plus strokes for one pool length; lower is more efficient. Compare it only with your own swims in the same pool.',
    'Secondes plus mouvements pour une longueur ; plus c’est bas, plus c’est efficace. À comparer seulement avec vos propres nages dans le même bassin.',
  ),
  longest_nonstop: either(
    'The longest distance you swam without resting at the wall. If you are new to swimming, this is the figure that grows first.',
    'La plus longue distance nagée sans repos au mur. Si vous débutez, c’est le chiffre qui progresse en premier.',
  ),
  water_temp: either(
    "The watch's temperature sensor sits in the water while you swim, so it roughly follows the water temperature.",
    'Le capteur de température de la montre est dans l’eau pendant que vous nagez : il suit à peu près la température de l’eau.',
  ),
};

/**
 * A row says how a figure is named and written, not how it is calculated. `metrics` is checked
 * against this type with `satisfies` rather than annotated with it: a wrong `fmt` or `info` is
 * still a type error, but the exact row names survive, and `MetricKey` needs them. An annotation
 * as `Record<string, MetricDef>` would widen that type to string.
 */
export interface MetricDef {
  /**
   * Not an identifier, as labels repeat: `avg_pace` and `avg_pace_100m` share one, and so do
   * `moving_time` and `duration`. Tell figures apart by their key.
   */
  label: string;
  /**
   * Has to fit what `metricRaw` returns for the row. `speed` and both paces expect m/s, `duration`
   * expects seconds, and `temp_range` expects a low and high pair. A single number under
   * `temp_range`, or a pair under another format, makes `formatValue` return null, and the tile is
   * then left out.
   */
  fmt: FigureFormat;
  /** Key of its help text. */
  info?: keyof typeof info;
  /** Shown only when advanced power figures are on. */
  advanced?: boolean;
}

/** The figures of an activity. `metricRaw` calculates each of them. */
export const metrics = {
  distance: { label: 'Distance', fmt: 'distance' },
  // Without the pauses, so it has the same value and name as `duration`.
  moving_time: { label: either('Duration', 'Durée'), fmt: 'duration' },
  duration: { label: either('Duration', 'Durée'), fmt: 'duration' },
  elapsed_time: { label: either('Elapsed time', 'Temps écoulé'), fmt: 'duration' },
  avg_pace: { label: either('Avg pace', 'Allure moy.'), fmt: 'pace_km' },
  max_pace: { label: either('Best pace', 'Meilleure allure'), fmt: 'pace_km' },
  avg_pace_100m: { label: either('Avg pace', 'Allure moy.'), fmt: 'pace_100m' },
  avg_speed: { label: either('Avg speed', 'Vitesse moy.'), fmt: 'speed' },
  max_speed: { label: either('Max speed', 'Vitesse max.'), fmt: 'speed' },
  avg_hr: { label: either('Avg heart rate', 'FC moy.'), fmt: 'bpm' },
  max_hr: { label: either('Max heart rate', 'FC max.'), fmt: 'bpm' },
  avg_cad: { label: either('Avg cadence', 'Cadence moy.'), fmt: 'cadence', info: 'cadence_foot' },
  max_cad: { label: either('Max cadence', 'Cadence max.'), fmt: 'cadence' },
  avg_power: { label: either('Avg power', 'Puissance moy.'), fmt: 'watts' },
  max_power: { label: either('Max power', 'Puissance max.'), fmt: 'watts' },
  np: {
    label: either('Normalized power', 'Puissance normalisée'),
    fmt: 'watts',
    info: 'np',
    advanced: true,
  },
  tss: { label: either('Training load (TSS)', 'Charge (TSS)'), fmt: 'int', info: 'tss', advanced: true },
  intensity: {
    label: either('Intensity factor', 'Facteur d’intensité'),
    fmt: 'dec2',
    info: 'if',
    advanced: true,
  },
  work: { label: either('Work', 'Travail'), fmt: 'kj', advanced: true },
  elevation_gain: { label: either('Ascent', 'Dénivelé +'), fmt: 'elev_up' },
  elevation_loss: { label: either('Descent', 'Dénivelé −'), fmt: 'elev_down' },
  max_altitude: { label: either('Max altitude', 'Altitude max.'), fmt: 'meters' },
  min_altitude: { label: either('Lowest point', 'Point le plus bas'), fmt: 'meters' },
  climb_rate: { label: either('Climb rate', 'Vitesse ascensionnelle'), fmt: 'm_per_h', info: 'climb_rate' },
  energy: { label: 'Calories', fmt: 'kcal' },
  pte: { label: either('Peak Training Effect', 'Effet d’entraînement max.'), fmt: 'dec1', info: 'pte' },
  recovery_time: {
    label: either('Recovery time', 'Temps de récupération'),
    fmt: 'hours_min',
    info: 'recovery',
  },
  pool_lengths: { label: either('Pool lengths', 'Longueurs'), fmt: 'int' },
  pool_length: { label: either('Pool length', 'Longueur du bassin'), fmt: 'meters' },
  strokes_per_length: { label: either('Strokes per length', 'Mouvements par longueur'), fmt: 'int' },
  swolf: { label: 'SWOLF', fmt: 'int', info: 'swolf' },
  rest_time: { label: either('Rest at the wall', 'Repos au mur'), fmt: 'duration' },
  time_swimming: { label: either('Time swimming', 'Temps de nage'), fmt: 'duration' },
  longest_nonstop: {
    label: either('Longest non-stop', 'Plus long sans arrêt'),
    fmt: 'meters',
    info: 'longest_nonstop',
  },
  water_temp: {
    label: either('Water temperature (approx.)', 'Température de l’eau (approx.)'),
    fmt: 'temp_range',
    info: 'water_temp',
  },
} satisfies Record<string, MetricDef>;

/**
 * Follows the rows of `metrics`, so a new row extends this union without further edits here. The
 * switch in `metricRaw` has no default branch and its return type excludes undefined. Under strict
 * type checks, a key added here without a case there is therefore reported by the compiler.
 */
export type MetricKey = keyof typeof metrics;
