import type { Pause } from '../../library/formats/fitSessions.ts';

/** The contents of an activity's FIT file, reduced for drawing. */
export interface ActivityStreams {
  ok: true;
  workout_steps: WorkoutStepStart[];
  laps_kind: LapsKind;
  /** FIT numbers of sport and sub-sport. */
  sport: { sport: number | null; sub_sport: number | null };
  /** Unix seconds. */
  start_utc: number | null;
  manufacturer: number | null;
  product: number | null;
  /** The number of timed records in the file, before they were reduced. */
  records: number;
  /** The channels that have values. */
  channels: ChannelKey[];
  streams: StreamTable;
  summary: StreamsSummary;
  hist: { hr?: Histogram; pw?: Histogram };
  /** Also empty for a file that doesn't record them. */
  pauses: Pause[];
  laps: StreamsLap[];
  lengths: SwimLength[];
  sets: SwimSet[];
  longest_nonstop_m: number | null;
}

export const CHANNEL_KEYS = ['dist', 'hr', 'pw', 'cad', 'v', 'alt', 'lat', 'lon', 'temp'] as const;

/** dist in km, hr in bpm, pw in W, cad per minute, v in m/s, alt in m, temp in °C. */
export type ChannelKey = (typeof CHANNEL_KEYS)[number];

/** One value per point and channel; null marks a gap. */
export type Series = (number | null)[];

/** `t` is in seconds from the activity's start. */
export type StreamTable = { t: number[] } & Partial<Record<ChannelKey, Series>>;

/** Pairs of value and seconds, sorted by value. */
export type Histogram = [value: number, seconds: number][];

/** "pressed" means that the laps were made by hand. */
export type LapsKind = 'pressed' | 'auto' | null;

export interface StreamsSummary {
  elapsed_s: number | null;
  timer_s: number | null;
  dist_m: number | null;
  kcal: number | null;
  avg_hr: number | null;
  max_hr: number | null;
  avg_cad: number | null;
  max_cad: number | null;
  avg_pw: number | null;
  max_pw: number | null;
  ascent_m: number | null;
  descent_m: number | null;
  avg_speed: number | null;
  max_speed: number | null;
  pool_length_m: number | null;
  avg_temp: number | null;
  max_temp: number | null;
  min_temp?: number;
  np_w?: number | null;
}

export interface StreamsLap {
  start_s: number | null;
  timer_s: number | null;
  elapsed_s: number | null;
  dist_m: number | null;
  avg_hr: number | null;
  max_hr: number | null;
  avg_speed: number | null;
  avg_cad: number | null;
  avg_pw: number | null;
  trigger: string | null;
}

export interface SwimLength {
  n: number;
  start_s: number | null;
  swim_s: number | null;
  rest_s: number;
  strokes: number | null;
  stroke: string | null;
  active: boolean;
  avg_hr: number | null;
}

/** Lengths that were swum without a rest at the wall. */
export interface SwimSet {
  n: number;
  lengths: number;
  dist_m: number;
  swim_s: number;
  rest_after_s: number;
  stroke: string | null;
  strokes_per_length: number | null;
  avg_hr: number | null;
}

/** The start of a step in a guided workout. */
export interface WorkoutStepStart {
  workout: number;
  start_s: number;
  intensity: string | null;
  ends_on: string | null;
  /** Seconds or metres, depending on `ends_on`. */
  value: number | null;
}
