/*
 * Holds the plain-data object that decides which figures, charts, zones and colours each sport
 * gets, along with the types that describe it. An activity id leads to an entry of `sports`; the
 * keys listed there lead on to `metrics`, `channels` and `colour_modes`, and a metric's `info`
 * leads to its help text. Because the tables are `Record` types over key unions, a new key needs
 * both its name in the union and its entry in the object, or it doesn't compile. Figures are not
 * calculated here: `metricRaw` and `overview` receive their settings as a parameter.
 */
import type { Palette } from '../../app/theme.tsx';
import { KNOTS } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import type { ChannelKey } from '../streams/activityStreams.ts';
import type { FigureFormat } from './numberTexts.ts';

/**
 * `other` has to stay in the list: `sportKey` returns it when no id matches, and `overview` falls
 * back to its view. The names also steer code outside the table, since `isFoot` and `isSwim`
 * compare against them to choose units.
 */
export type SportKey =
  'run' | 'ride' | 'indoor_ride' | 'hike' | 'walk' | 'pool_swim' | 'open_swim' | 'sail' | 'gym' | 'other';

/**
 * A view can list both kinds, one or none: `ride` has power before heart rate, `hike` has heart
 * rate alone and `pool_swim` has an empty list.
 */
export type ZoneKind = 'power' | 'hr';

/**
 * `hrz` and `pwz` read the heart rate and power streams, `pace` and `speed` both read `v`, and
 * `slope` reads the altitude.
 */
export type ColourModeId = 'hrz' | 'pwz' | 'pace' | 'speed' | 'slope';

/** `metricRaw` reckons each of them. */
export type MetricKey =
  | 'distance'
  | 'moving_time'
  | 'duration'
  | 'elapsed_time'
  | 'avg_pace'
  | 'max_pace'
  | 'avg_pace_100m'
  | 'avg_speed'
  | 'max_speed'
  | 'avg_hr'
  | 'max_hr'
  | 'avg_cad'
  | 'max_cad'
  | 'avg_power'
  | 'max_power'
  | 'np'
  | 'tss'
  | 'intensity'
  | 'work'
  | 'elevation_gain'
  | 'elevation_loss'
  | 'max_altitude'
  | 'min_altitude'
  | 'climb_rate'
  | 'energy'
  | 'pte'
  | 'recovery_time'
  | 'pool_lengths'
  | 'pool_length'
  | 'strokes_per_length'
  | 'swolf'
  | 'rest_time'
  | 'time_swimming'
  | 'longest_nonstop'
  | 'water_temp';

/**
 * Help keys are not metric keys. `intensity` points to `if`, `avg_cad` to `cadence_foot` and
 * `recovery_time` to `recovery`, so a help text has to be looked up through the metric's `info`
 * field.
 */
type InfoKey =
  | 'cadence_foot'
  | 'np'
  | 'tss'
  | 'if'
  | 'climb_rate'
  | 'pte'
  | 'recovery'
  | 'swolf'
  | 'longest_nonstop'
  | 'water_temp';

export interface MetricDef {
  /**
   * Labels are not unique: `avg_pace` and `avg_pace_100m` read the same, as do `moving_time` and
   * `duration`. A view that listed both of such a pair would show two tiles with one name.
   */
  label: string;
  /**
   * Has to match the number behind the key. `speed` multiplies m/s by 3.6, or by `KNOTS` for
   * sailing, so a value already in km/h would come out too high.
   */
  fmt: FigureFormat;
  /** Key of its help text. */
  info?: InfoKey;
  /** Shown only when advanced power figures are on. */
  advanced?: boolean;
}

/**
 * The order of keys in the lists is the order of the tiles, because `overview` goes through them
 * from first to last. A figure without a value leaves no gap; the next one moves up.
 */
export interface SportView {
  /** Activity ids of the watch maker. */
  ids: number[];
  /**
   * Still counts when `headlineOf` supplies another list: `overview` compares the two and moves
   * the keys that lost their place to the front of the secondary tiles, so no headline figure is
   * lost.
   */
  headline: MetricKey[];
  /** By activity id, where other figures tell more of it. */
  headlineOf?: Record<number, MetricKey[]>;
  /**
   * Also used with advanced figures on if the view has no `advanced` list, as for `run`. It can be
   * empty, as for `gym`.
   */
  secondary: MetricKey[];
  /** Takes the place of `secondary` when advanced power figures are on. */
  advanced?: MetricKey[];
  /**
   * Can repeat a key from the lists above, since `overview` filters those out. It can also name
   * advanced figures such as `intensity` and `work`, which are skipped while advanced figures are
   * off.
   */
  more: MetricKey[];
  zones: ZoneKind[];
  /**
   * Comes in three forms. Only the lengths form has `kind`, so test for that before reading
   * `channels`, and test for null first, as `walk` has no chart. In the views below, `on` names
   * only channels that `channels` also lists; keep to that when you edit one.
   */
  chart: { channels: ChannelId[]; on: ChannelId[]; x: 'dist' | 'time' } | { kind: 'lengths' } | null;
  /**
   * Empty where no colouring is offered, as for `walk`, `gym` and both swims.
   */
  colour: ColourModeId[];
  planned_workout?: boolean;
}

/**
 * An id stands for a way of showing a stream, not for the stream itself: `pace`, `pace100`,
 * `speed` and `knots` all read `v` and differ in label, unit or conversion.
 */
export type ChannelId = 'hr' | 'pace' | 'pace100' | 'speed' | 'knots' | 'pw' | 'cad' | 'alt';

/**
 * `pace` and `mul` are two ways to present the same m/s, and no channel below sets both. At 4 m/s,
 * a `pace` of 1000 gives 1000 / 4 = 250 s, so 4:10 per km, while a `mul` of 3.6 gives 14.4 km/h.
 * With neither, as for `hr` and `alt`, the stream's number needs no conversion.
 */
export interface ChannelDef {
  label: string;
  /**
   * Empty for `cad`, because the unit of cadence depends on the sport; `formatValue` likewise asks
   * `cadenceUnit` for it instead of using a fixed text.
   */
  unit: string;
  key: ChannelKey;
  /** Role of the theme's palette. */
  color: keyof Palette;
  /** Metres per pace unit: values stay speeds, only texts are paces. */
  pace?: number;
  /** Factor from the stream's unit to the shown one. */
  mul?: number;
  /** Shown values under it count as gaps. */
  min?: number;
  /** Smallest range of the axis. */
  min_span?: number;
}

/**
 * Only `label` and `key` are common to all modes. `pace` and `speed` add `fifths`, `slope` adds
 * the percentages and the window, and the two zone modes add nothing, so readers have to cope with
 * each optional field being absent.
 */
export interface ColourModeDef {
  label: string;
  key: ChannelKey;
  fifths?: boolean;
  /**
   * Limits in rising order. The four cuts 3, 8, 15 and 25 part the slopes into five ranges; a
   * slope of 5 % lies between the first two cuts.
   */
  cuts_pct?: number[];
  /**
   * Below zero, because a descent has a negative slope. At -3 it mirrors the first uphill cut of
   * 3.
   */
  downhill_pct?: number;
  /**
   * In metres of distance. Over 150 m, a slope of 3 % amounts to 4.5 m of altitude.
   */
  window_m?: number;
}

/** What the activity screen shows for each sport. Plain data: the chart page gets it as JSON. */
export interface ViewConfig {
  version: number;
  /**
   * Has to be complete: `overview` reads an entry's fields without checking that it exists, so a
   * listed key with no entry would throw.
   */
  metrics: Record<MetricKey, MetricDef>;
  info: Record<InfoKey, string>;
  /** A sport that comes first wins. */
  sports: Record<SportKey, SportView>;
  channels: Record<ChannelId, ChannelDef>;
  colour_modes: Record<ColourModeId, ColourModeDef>;
  /**
   * Each colour comes in a light and a dark variant. The two zone lists have seven entries each
   * and should stay equally long, so that one index works in both.
   */
  palette: {
    zones_light: string[];
    zones_dark: string[];
    downhill_light: string;
    downhill_dark: string;
    casing_light: string;
    casing_dark: string;
  };
  compare_usual: {
    window_days: number;
    /**
     * Lower bound first, then upper. For a value of 40 the bounds are 30 and 53.2. 1.33 is about 1
     * / 0.75, so the range reaches equally far both ways as a ratio.
     */
    similar_ratio: [number, number];
    min_similar: number;
    min_pct: number;
    min_bpm: number;
  };
  swim: { rest_split_s: number };
  /**
   * Compared by exact value. `metricRaw` applies the whole list to heart rate and cadence but
   * takes 255 out for the other figures, so a heart rate of 255 is dropped while a distance of 255
   * m is kept.
   */
  sentinels: number[];
}

/**
 * Built once when the module loads, with `either` already reduced to plain strings. Add only
 * values that survive JSON: a function or undefined field would vanish on the way to the chart
 * page. The ids below appear under one sport each, so the order of sports doesn't yet affect a
 * match; it would as soon as an id were listed twice.
 */
export const ActivityViewConfig: ViewConfig = {
  version: 1,
  metrics: {
    distance: { label: 'Distance', fmt: 'distance' },
    // Without the pauses: the same figure as `duration`, under the same name.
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
    elevation_gain: { label: either('Elevation gain', 'Dénivelé positif'), fmt: 'elev_up' },
    elevation_loss: { label: either('Elevation loss', 'Dénivelé négatif'), fmt: 'elev_down' },
    max_altitude: { label: either('Max altitude', 'Altitude max.'), fmt: 'meters' },
    min_altitude: { label: either('Lowest point', 'Point le plus bas'), fmt: 'meters' },
    climb_rate: { label: either('Climb rate', 'Vitesse ascensionnelle'), fmt: 'm_per_h', info: 'climb_rate' },
    energy: { label: either('Energy', 'Énergie'), fmt: 'kcal' },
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
  },
  info: {
    cadence_foot: either(
      'Cadence is given in steps per minute. The file holds the strides of one foot, so its figure is doubled here.',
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
    climb_rate: either(
      'The elevation gain divided by the duration.',
      'Le dénivelé positif divisé par la durée.',
    ),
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
  },
  sports: {
    run: {
      ids: [3, 82, 93, 75, 81],
      headline: ['distance', 'moving_time', 'avg_pace', 'avg_hr'],
      headlineOf: { 82: ['distance', 'moving_time', 'elevation_gain', 'avg_pace'] },
      secondary: ['max_hr', 'avg_cad', 'energy', 'pte'],
      more: ['max_pace', 'elapsed_time', 'elevation_gain', 'elevation_loss', 'recovery_time'],
      zones: ['hr'],
      chart: { channels: ['pace', 'hr', 'cad', 'alt'], on: ['pace', 'hr'], x: 'dist' },
      colour: ['hrz', 'pace'],
    },
    ride: {
      ids: [4, 5],
      headline: ['distance', 'moving_time', 'avg_speed', 'elevation_gain'],
      secondary: ['avg_power', 'avg_hr', 'max_hr', 'energy'],
      advanced: ['avg_power', 'np', 'avg_hr', 'tss'],
      more: [
        'elapsed_time',
        'max_speed',
        'elevation_loss',
        'max_altitude',
        'max_power',
        'avg_cad',
        'intensity',
        'work',
      ],
      zones: ['power', 'hr'],
      chart: { channels: ['pw', 'hr', 'speed', 'cad', 'alt'], on: ['pw', 'hr'], x: 'dist' },
      colour: ['pwz', 'hrz', 'speed'],
    },
    indoor_ride: {
      ids: [17],
      headline: ['duration', 'avg_power', 'avg_hr', 'energy'],
      secondary: ['max_hr', 'avg_cad', 'max_power'],
      advanced: ['max_hr', 'avg_cad', 'np', 'tss'],
      more: ['max_cad', 'intensity', 'work'],
      zones: ['power', 'hr'],
      chart: { channels: ['pw', 'hr', 'cad'], on: ['pw', 'hr'], x: 'time' },
      colour: ['pwz', 'hrz'],
      planned_workout: true,
    },
    hike: {
      ids: [11, 96, 74, 85],
      headline: ['distance', 'moving_time', 'elevation_gain', 'avg_hr'],
      secondary: ['max_hr', 'max_altitude', 'climb_rate', 'energy'],
      more: ['elapsed_time', 'elevation_loss', 'min_altitude', 'avg_pace', 'avg_cad'],
      zones: ['hr'],
      chart: { channels: ['alt', 'hr', 'pace', 'cad'], on: ['alt', 'hr'], x: 'dist' },
      colour: ['slope', 'hrz'],
    },
    walk: {
      ids: [12, 84],
      headline: ['distance', 'moving_time', 'avg_pace', 'avg_hr'],
      secondary: ['max_hr', 'avg_cad', 'energy', 'elevation_gain'],
      more: ['elapsed_time', 'max_speed', 'elevation_loss'],
      zones: ['hr'],
      chart: null,
      colour: [],
    },
    pool_swim: {
      ids: [6],
      headline: ['distance', 'duration', 'avg_pace_100m', 'pool_lengths'],
      secondary: ['avg_hr', 'max_hr', 'energy', 'rest_time', 'pte', 'recovery_time'],
      more: ['time_swimming', 'pool_length', 'longest_nonstop', 'strokes_per_length', 'swolf', 'water_temp'],
      zones: [],
      chart: { kind: 'lengths' },
      colour: [],
    },
    open_swim: {
      ids: [83],
      headline: ['distance', 'moving_time', 'avg_pace_100m', 'avg_hr'],
      secondary: ['max_hr', 'energy', 'pte', 'recovery_time'],
      more: ['elapsed_time', 'water_temp'],
      zones: ['hr'],
      chart: { channels: ['pace100', 'hr'], on: ['pace100', 'hr'], x: 'dist' },
      colour: [],
    },
    // On a board, and under sail or kite.
    sail: {
      ids: [13, 54, 86, 89, 91],
      headline: ['distance', 'duration', 'avg_speed', 'avg_hr'],
      secondary: ['max_speed', 'max_hr', 'energy'],
      more: ['elapsed_time'],
      zones: ['hr'],
      chart: { channels: ['knots', 'hr'], on: ['knots', 'hr'], x: 'time' },
      colour: ['speed', 'hrz'],
    },
    gym: {
      ids: [23, 10, 18, 64, 71, 79, 87, 90, 9, 67, 65, 38, 39, 95],
      headline: ['duration', 'avg_hr', 'max_hr', 'energy'],
      secondary: [],
      more: [],
      zones: ['hr'],
      chart: { channels: ['hr', 'pw', 'cad'], on: ['hr'], x: 'time' },
      colour: [],
    },
    other: {
      ids: [],
      headline: ['distance', 'moving_time', 'avg_speed', 'avg_hr'],
      secondary: ['max_hr', 'elevation_gain', 'energy'],
      more: ['elapsed_time', 'max_speed', 'elevation_loss', 'max_altitude'],
      zones: ['hr'],
      chart: { channels: ['hr', 'speed', 'alt', 'pw', 'cad'], on: ['hr', 'speed'], x: 'time' },
      colour: ['hrz'],
    },
  },
  channels: {
    hr: { label: either('Heart rate', 'Fréquence cardiaque'), unit: 'bpm', key: 'hr', color: 'hard' },
    pace: { label: either('Pace', 'Allure'), unit: '/km', key: 'v', color: 'primary', pace: 1000 },
    pace100: { label: either('Pace', 'Allure'), unit: '/100 m', key: 'v', color: 'primary', pace: 100 },
    speed: { label: either('Speed', 'Vitesse'), unit: 'km/h', key: 'v', color: 'primary', mul: 3.6 },
    knots: { label: either('Speed', 'Vitesse'), unit: 'kts', key: 'v', color: 'primary', mul: KNOTS },
    pw: { label: either('Power', 'Puissance'), unit: 'W', key: 'pw', color: 'warning' },
    cad: { label: 'Cadence', unit: '', key: 'cad', color: 'secondary', min: 20 },
    alt: { label: 'Altitude', unit: 'm', key: 'alt', color: 'accent', min_span: 60 },
  },
  colour_modes: {
    hrz: { label: either('Heart-rate zones', 'Zones cardiaques'), key: 'hr' },
    pwz: { label: either('Power zones', 'Zones de puissance'), key: 'pw' },
    pace: { label: either('Pace', 'Allure'), key: 'v', fifths: true },
    speed: { label: either('Speed', 'Vitesse'), key: 'v', fifths: true },
    slope: {
      label: either('Slope', 'Pente'),
      key: 'alt',
      cuts_pct: [3, 8, 15, 25],
      downhill_pct: -3,
      window_m: 150,
    },
  },
  palette: {
    zones_light: ['#137A4C', '#86B332', '#EFC530', '#F2851F', '#D2302E', '#8A1639', '#5E43A8'],
    zones_dark: ['#249E5A', '#97CB3D', '#FADF6A', '#FA8E30', '#EC4744', '#BE3C92', '#8C7BE0'],
    downhill_light: '#3F7FC4',
    downhill_dark: '#6FA8E8',
    casing_light: 'rgba(26,29,34,0.55)',
    casing_dark: 'rgba(0,0,0,0.75)',
  },
  compare_usual: {
    window_days: 365,
    similar_ratio: [0.75, 1.33],
    min_similar: 5,
    min_pct: 5,
    min_bpm: 5,
  },
  swim: { rest_split_s: 10 },
  // The largest values of small FIT fields: what the device did not record.
  sentinels: [255, 32767, 65535],
};
