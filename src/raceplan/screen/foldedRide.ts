import { wholeNumber } from '../../base/figures.ts';
import type { RaceWeather } from '../engine/controlWeather.ts';
import type { SleepPlan } from '../engine/nightSleep.ts';
import type { RideTimeline } from '../engine/timeline.ts';
import type { PauseAtKm } from '../engine/timelineOptions.ts';
import type { PlanBody } from '../raceApi.ts';

/** How the rider's sleep and the wind get into the ride. */

/** Without planned windows, the rider sleeps after this part of the way. */
const SLEEP_AT = 0.6;
const HEADWIND_SLOWS = 0.5;
const TAILWIND_HELPS = 0.3;
/** Wind that changes the speed by less, in km/h, isn't felt. */
const LEAST_WIND_KMH = 0.05;

interface SleepAndWind {
  timeline: RideTimeline;
  /** What the rider wants to sleep, in all. */
  sleepS: number;
  sleepPlan: SleepPlan | null;
  /** None when it shall not count. */
  wind: RaceWeather | null;
}

export const foldedRide = (
  request: PlanBody,
  { timeline, sleepS, sleepPlan, wind }: SleepAndWind,
): PlanBody => ({
  ...request,
  sleep_windows: sleepS > 0 ? sharedSleep(atControls(sleepPlan, timeline), sleepS, timeline.distance_km) : [],
  wind_speed_delta_kmh: windDelta(wind?.summary.net_head_kmh ?? 0),
});

/** Whether sleep or wind change anything about the ride. */
export const isFolded = ({ sleep_windows, wind_speed_delta_kmh }: PlanBody): boolean =>
  !!sleep_windows?.length || Math.abs(wind_speed_delta_kmh ?? 0) > LEAST_WIND_KMH;

/**
 * Riders sleep at controls: each window moves to the nearest one. Left where it is, it would wait for the next control,
 * which on a long leg comes in the morning.
 */
function atControls(sleepPlan: SleepPlan | null, { controls }: RideTimeline): PauseAtKm[] {
  const kms = controls.slice(0, -1).map(({ distance_km }) => distance_km);
  return (sleepPlan?.windows ?? []).map(({ km, duration_s }) => ({
    km: kms.reduce(
      (near, other) => (Math.abs(other - km) < Math.abs(near - km) ? other : near),
      kms[0] ?? km,
    ),
    duration_s,
  }));
}

/** The windows made longer or shorter, each in proportion, to so much sleep together. */
export function sharedSleep(windows: readonly PauseAtKm[], sleepS: number, distanceKm: number): PauseAtKm[] {
  if (!windows.length) return distanceKm > 0 ? [{ km: SLEEP_AT * distanceKm, duration_s: sleepS }] : [];
  const plannedS = windows.reduce((sum, { duration_s }) => sum + duration_s, 0);
  const scale = plannedS ? sleepS / plannedS : 1;
  return windows.map(({ km, duration_s }) => ({ km, duration_s: wholeNumber(duration_s * scale) }));
}

const windDelta = (headKmh: number) => headKmh * -(headKmh > 0 ? HEADWIND_SLOWS : TAILWIND_HELPS);
