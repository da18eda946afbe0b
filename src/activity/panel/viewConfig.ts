/*
 * Defines the types and values that decide what each sport shows: its figures, zones, chart lines
 * and track colours. A sport refers to metrics, channels and colour modes by id, and those entries
 * hold the labels, units and stream keys. A metric may in turn name a help text. Code that needs a
 * sport's view looks it up here and then filters it by the data at hand, so being listed does not
 * mean being shown.
 */
import type { V3Palette } from '../../app/theme.tsx';
import type { ChannelKey } from '../streams/activityStreams.ts';

/**
 * The records keyed by this type must have an entry for each member, so a new sport does not
 * compile until its view is added.
 */
export type SportKey =
  'run' | 'ride' | 'indoor_ride' | 'hike' | 'walk' | 'pool_swim' | 'open_swim' | 'gym' | 'other';

/**
 * Also the key under which an activity's zones are looked up. Power zones are timed on the pw
 * stream, heart-rate zones on hr.
 */
export type ZoneKind = 'power' | 'hr';

/**
 * A new mode needs an entry in colour_modes and also a rule in availableColourModes for the
 * streams it requires; the compiler asks for both.
 */
export type ColourModeId = 'hrz' | 'pwz' | 'pace' | 'speed' | 'slope';

export interface MetricDef {
  label: string;
  /**
   * Name of a number format, not a pattern. Metrics with the same label can differ here: both
   * average paces read "Avg pace", but one is per kilometre and the other per 100 m.
   */
  fmt: string;
  /** Key of its help text. */
  info?: string;
  /** Shown only when advanced power figures are on. */
  advanced?: boolean;
}

/**
 * The lists hold ids in order. Metric and channel ids are plain strings, so a misspelt one still
 * compiles, whereas a wrong zone or colour mode does not.
 */
export interface SportView {
  /** Activity ids of the watch maker. */
  ids: number[];
  /**
   * Keys of `metrics`, as in the lists below.
   */
  headline: string[];
  secondary: string[];
  /** Takes the place of `secondary` when advanced power figures are on. */
  advanced?: string[];
  more: string[];
  /**
   * The summaries appear in this order, so rides give power before heart rate. An empty list means
   * no zone summaries.
   */
  zones: ZoneKind[];
  /**
   * Three cases: lines over distance or time, the lengths of a pool swim, or no chart. Code has to
   * test for `channels` before reading it. `on` names a part of `channels`, so a line removed from
   * one list must leave the other too.
   */
  chart: { channels: string[]; on: string[]; x: 'dist' | 'time' } | { kind: 'lengths' } | null;
  /**
   * Modes are offered in this order, after those without data are taken out. An empty list offers
   * no colours.
   */
  colour: ColourModeId[];
  /**
   * Set for indoor rides alone.
   */
  planned_workout?: boolean;
}

/**
 * One way to draw a stream. Several channels can share a stream and differ in unit and conversion,
 * as pace, pace100 and speed do with v.
 */
export interface ChannelDef {
  label: string;
  /**
   * Empty for cadence, because its unit depends on whether the sport is done on foot;
   * chartChannels fills it in.
   */
  unit: string;
  /**
   * The stream to read, which is not always the channel's own id: pw matches, but pace reads v.
   * User choices go by id, while the check for useful data goes by this key.
   */
  key: ChannelKey;
  /** Role of the theme's palette. */
  color: keyof V3Palette;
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
 * Describes how a stream is split into colours. Heart-rate and power modes carry only a label and
 * a key, because their bands come from the activity's zones.
 */
export interface ColourModeDef {
  label: string;
  /**
   * Also used to pick the chart line that gets the focus, by matching it with the key of an
   * enabled channel.
   */
  key: ChannelKey;
  fifths?: boolean;
  /**
   * Rising slope limits in percent; four limits part the range into five bands.
   */
  cuts_pct?: number[];
  /**
   * Negative, since it is a slope: -3 means three metres down for each hundred forward.
   */
  downhill_pct?: number;
  /**
   * A distance in metres, not a number of stream points.
   */
  window_m?: number;
}

/** What the activity screen shows for each sport. Plain data: the chart page gets it as JSON. */
export interface ViewConfig {
  version: number;
  metrics: Record<string, MetricDef>;
  /**
   * Help texts by the key in a metric's `info`. The key can differ from the metric's id: intensity
   * points to "if".
   */
  info: Record<string, string>;
  /** A sport that comes first wins. */
  sports: Record<SportKey, SportView>;
  /**
   * The ids used in a sport's chart lists. An id without an entry here is skipped by chartChannels
   * instead of failing.
   */
  channels: Record<string, ChannelDef>;
  colour_modes: Record<ColourModeId, ColourModeDef>;
  /**
   * Each colour exists for light and dark themes, and usePanelColours picks one set.
   */
  palette: {
    /**
     * Ordered from zone 1 upwards. Moving a colour changes the zone it stands for, and both lists
     * need the same length for each zone to have a colour in either theme.
     */
    zones_light: string[];
    zones_dark: string[];
    downhill_light: string;
    downhill_dark: string;
    /**
     * Partly transparent, unlike the solid zone colours.
     */
    casing_light: string;
    casing_dark: string;
  };
  /**
   * Settings for comparing an activity with the user's usual ones. The whole configuration is
   * passed to compareUsual, so the limits are changed here and not in the callers.
   */
  compare_usual: {
    window_days: number;
    /**
     * Lower and upper limit as factors. The two values are about each other's reciprocal, so the
     * range reaches equally far both ways: for 10 km, 0.75 and 1.33 correspond to 7.5 and 13.3 km.
     */
    similar_ratio: [number, number];
    min_similar: number;
    min_pct: number;
    min_bpm: number;
  };
  /**
   * In seconds, as the suffix says.
   */
  swim: { rest_split_s: number };
  sentinels: number[];
}

/**
 * Values must survive JSON, so functions, dates or undefined do not belong here. In the channels,
 * a speed of 5 m/s times `mul` 3.6 is 18 km/h. With `pace` 1000, 4 m/s is 1000 / 4 = 250 s, or
 * 4:10 per kilometre; with `pace` 100, 1.25 m/s is 80 s, or 1:20 per 100 m. No activity id appears
 * under two sports, and `other` lists none.
 */
export const ActivityViewConfig: ViewConfig = {
  version: 1,
  metrics: {
    distance: { label: 'Distance', fmt: 'distance' },
    moving_time: { label: 'Moving time', fmt: 'duration' },
    duration: { label: 'Duration', fmt: 'duration' },
    elapsed_time: { label: 'Elapsed time', fmt: 'duration' },
    avg_pace: { label: 'Avg pace', fmt: 'pace_km' },
    max_pace: { label: 'Best pace', fmt: 'pace_km' },
    avg_pace_100m: { label: 'Avg pace', fmt: 'pace_100m' },
    avg_speed: { label: 'Avg speed', fmt: 'speed' },
    max_speed: { label: 'Max speed', fmt: 'speed' },
    avg_hr: { label: 'Avg heart rate', fmt: 'bpm' },
    max_hr: { label: 'Max heart rate', fmt: 'bpm' },
    avg_cad: { label: 'Avg cadence', fmt: 'cadence', info: 'cadence_foot' },
    max_cad: { label: 'Max cadence', fmt: 'cadence' },
    avg_power: { label: 'Avg power', fmt: 'watts' },
    max_power: { label: 'Max power', fmt: 'watts' },
    np: { label: 'Normalized power', fmt: 'watts', info: 'np', advanced: true },
    tss: { label: 'Training load (TSS)', fmt: 'int', info: 'tss', advanced: true },
    intensity: { label: 'Intensity factor', fmt: 'dec2', info: 'if', advanced: true },
    work: { label: 'Work', fmt: 'kj', advanced: true },
    elevation_gain: { label: 'Elevation gain', fmt: 'elev_up' },
    elevation_loss: { label: 'Elevation loss', fmt: 'elev_down' },
    max_altitude: { label: 'Max altitude', fmt: 'meters' },
    min_altitude: { label: 'Lowest point', fmt: 'meters' },
    climb_rate: { label: 'Climb rate', fmt: 'm_per_h', info: 'climb_rate' },
    energy: { label: 'Energy', fmt: 'kcal' },
    pte: { label: 'Peak Training Effect', fmt: 'dec1', info: 'pte' },
    recovery_time: { label: 'Recovery time', fmt: 'hours_min', info: 'recovery' },
    pool_lengths: { label: 'Pool lengths', fmt: 'int' },
    pool_length: { label: 'Pool length', fmt: 'meters' },
    strokes_per_length: { label: 'Strokes per length', fmt: 'int' },
    swolf: { label: 'SWOLF', fmt: 'int', info: 'swolf' },
    rest_time: { label: 'Rest at the wall', fmt: 'duration' },
    time_swimming: { label: 'Time swimming', fmt: 'duration' },
    longest_nonstop: { label: 'Longest non-stop', fmt: 'meters', info: 'longest_nonstop' },
    water_temp: { label: 'Water temperature (approx.)', fmt: 'temp_range', info: 'water_temp' },
  },
  info: {
    cadence_foot:
      'Cadence is given in steps per minute. The file holds the strides of one foot, so its figure is doubled here.',
    np: 'The steady power that would have cost your body as much as the changing power of this ride.',
    tss: 'Training stress score: how hard the activity was as a whole. One hour at your FTP scores 100.',
    if: 'Normalized power divided by your FTP.',
    climb_rate: 'The elevation gain divided by the moving time.',
    pte: "The watch's score from 1 to 5 for how much this activity trains your aerobic fitness.",
    recovery: 'The rest that the watch recommends before your next hard effort.',
    swolf:
      'Seconds plus strokes for one pool length; lower is more efficient. Compare it only with your own swims in the same pool.',
    longest_nonstop:
      'The longest distance you swam without resting at the wall. If you are new to swimming, this is the figure that grows first.',
    water_temp:
      "The watch's temperature sensor sits in the water while you swim, so it roughly follows the water temperature.",
  },
  sports: {
    run: {
      ids: [3, 82, 93, 75, 81],
      headline: ['distance', 'moving_time', 'avg_pace', 'avg_hr'],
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
      headline: ['distance', 'duration', 'avg_pace', 'avg_hr'],
      secondary: ['max_hr', 'avg_cad', 'energy', 'elevation_gain'],
      more: ['max_speed', 'elevation_loss'],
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
      headline: ['distance', 'duration', 'avg_pace_100m', 'avg_hr'],
      secondary: ['max_hr', 'energy', 'pte', 'recovery_time'],
      more: ['water_temp'],
      zones: ['hr'],
      chart: { channels: ['pace100', 'hr'], on: ['pace100', 'hr'], x: 'dist' },
      colour: [],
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
      headline: ['distance', 'duration', 'avg_speed', 'avg_hr'],
      secondary: ['max_hr', 'elevation_gain', 'energy'],
      more: ['max_speed', 'elevation_loss', 'max_altitude'],
      zones: ['hr'],
      chart: { channels: ['hr', 'speed', 'alt', 'pw', 'cad'], on: ['hr', 'speed'], x: 'time' },
      colour: ['hrz'],
    },
  },
  channels: {
    hr: { label: 'Heart rate', unit: 'bpm', key: 'hr', color: 'hard' },
    pace: { label: 'Pace', unit: '/km', key: 'v', color: 'primary', pace: 1000 },
    pace100: { label: 'Pace', unit: '/100 m', key: 'v', color: 'primary', pace: 100 },
    speed: { label: 'Speed', unit: 'km/h', key: 'v', color: 'primary', mul: 3.6 },
    pw: { label: 'Power', unit: 'W', key: 'pw', color: 'warning' },
    cad: { label: 'Cadence', unit: '', key: 'cad', color: 'secondary', min: 20 },
    alt: { label: 'Altitude', unit: 'm', key: 'alt', color: 'accent', min_span: 60 },
  },
  colour_modes: {
    hrz: { label: 'Heart-rate zones', key: 'hr' },
    pwz: { label: 'Power zones', key: 'pw' },
    pace: { label: 'Pace', key: 'v', fifths: true },
    speed: { label: 'Speed', key: 'v', fifths: true },
    slope: { label: 'Slope', key: 'alt', cuts_pct: [3, 8, 15, 25], downhill_pct: -3, window_m: 150 },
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
