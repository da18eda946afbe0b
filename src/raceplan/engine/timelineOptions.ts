import { sumOf } from '../../base/lists.ts';
import type { NoRideHours } from './noRideHours.ts';
import type { StopProfile } from './restStops.ts';
import type { Clocks } from './rideClock.ts';

export interface PauseAtKm {
  km: number;
  duration_s: number;
  label?: string;
}

/** Of all together. */
export const secondsOf = (pauses: readonly PauseAtKm[]): number =>
  sumOf(pauses.map(({ duration_s }) => duration_s));

/** Taken at the control reached at that distance or next. */
export interface SleepAtKm extends PauseAtKm {
  /** At that very distance, as all sleeps of a ride without a control on the way. */
  isOnTheWay?: boolean;
}

/** Hours of the day. */
export interface UsualSleep {
  bed_h?: number;
  wake_h?: number;
}

export interface FatigueOptions extends UsualSleep {
  enabled: boolean;
  /** "twoprocess" follows the rider's alertness; anything else slows by the hours awake. */
  model?: string;
  awake_h_at_start?: number | null;
  /** For the hours awake. */
  awake_at_start_s?: number;
}

export interface TimelineOptions extends Clocks {
  /** Seconds at each control; wins over every other stop setting. */
  stops_s?: readonly number[] | null;
  /** Seconds of all short stops together, without the planned ones of `stop_events`. */
  stop_total_s?: number | null;
  /** The total holds the planned stops, too: what those on the route leave of it is for short ones. */
  is_total_with_planned?: boolean;
  stop_profile?: StopProfile | null;
  /** A sleep after the finish. */
  sleep?: { enabled: boolean; duration_s: number } | null;
  sleep_windows?: readonly SleepAtKm[] | null;
  /** Seconds of sleep on the way for which the planner finds the best places; in place of `sleep_windows`. */
  sleep_total_s?: number | null;
  habit?: UsualSleep | null;
  /** Taken where they are. */
  stop_events?: readonly PauseAtKm[] | null;
  /** How the wind changes the speed. */
  wind_speed_delta_kmh?: number | null;
  /** Seconds at single controls, by their number from 0 on. */
  control_overrides?: Readonly<Record<string, number>> | null;
  fatigue?: FatigueOptions | null;
  no_ride?: Partial<NoRideHours> | null;
  /** All times and lengths are whole minutes, so that they add up for whoever reads them. */
  whole_minutes?: boolean;
}
