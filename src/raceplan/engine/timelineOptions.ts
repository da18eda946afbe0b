import { sumOf } from '../../base/lists.ts';
import type { NoRideHours } from './noRideHours.ts';
import type { StopProfile } from './restStops.ts';
import type { Clocks } from './rideClock.ts';

export interface PauseAtKm {
  km: number;
  duration_s: number;
  label?: string;
}

/** The total of all pauses. */
export const secondsOf = (pauses: readonly PauseAtKm[]): number =>
  sumOf(pauses.map(({ duration_s }) => duration_s));

/** A sleep at the control at that distance, or else at the next one. */
export interface SleepAtKm extends PauseAtKm {
  /** The sleep is exactly at that distance, as all sleeps are on a ride without controls on the way. */
  isOnTheWay?: boolean;
}

/** Hours of the day. */
export interface UsualSleep {
  bed_h?: number;
  wake_h?: number;
}

export interface FatigueOptions extends UsualSleep {
  enabled: boolean;
  /** "twoprocess" follows the rider's alertness. Anything else only counts the hours awake. */
  model?: string;
  awake_h_at_start?: number | null;
  /** Only used when the hours awake are counted. */
  awake_at_start_s?: number;
}

export interface TimelineOptions extends Clocks {
  /** Seconds at each control; wins over every other stop setting. */
  stops_s?: readonly number[] | null;
  /** Seconds of all short stops together, without the planned ones of `stop_events`. */
  stop_total_s?: number | null;
  /** The total includes the planned stops. What remains after those on the route is for short stops. */
  is_total_with_planned?: boolean;
  stop_profile?: StopProfile | null;
  /** A sleep after the finish. */
  sleep?: { enabled: boolean; duration_s: number } | null;
  sleep_windows?: readonly SleepAtKm[] | null;
  /** Seconds of sleep on the way, for which the planner finds the best places. Replaces `sleep_windows`. */
  sleep_total_s?: number | null;
  habit?: UsualSleep | null;
  /** Planned stops, each at its own distance. */
  stop_events?: readonly PauseAtKm[] | null;
  /** How the wind changes the speed. */
  wind_speed_delta_kmh?: number | null;
  /** Stop time at single controls in seconds, by the control's index. */
  control_overrides?: Readonly<Record<string, number>> | null;
  fatigue?: FatigueOptions | null;
  no_ride?: Partial<NoRideHours> | null;
  /** All times and durations are whole minutes, so that the figures on the screen add up. */
  whole_minutes?: boolean;
}
