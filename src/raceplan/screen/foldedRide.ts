import { wholeNumber } from '../../base/figures.ts';
import type { RaceWeather } from '../engine/controlWeather.ts';
import type { SleepPlan, SleepWindow } from '../engine/nightSleep.ts';
import type { RideTimeline, TimelineControl } from '../engine/timeline.ts';
import type { SleepAtKm } from '../engine/timelineOptions.ts';
import { addSeconds, diffSeconds, parseIso } from '../engine/wallClock.ts';
import type { PlanBody } from '../raceApi.ts';

/** How the rider's sleep and the wind get into the ride. */

/** Without planned windows, the rider sleeps after this part of the way. */
const SLEEP_AT = 0.6;
/** With no control so near to the best hours for sleep, riders sleep where they are. */
const FARTHEST_BED_S = 6 * 3600;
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
  sleep_windows: sleepS > 0 ? sleepAtControls(sleepPlan?.windows ?? [], sleepS, timeline) : [],
  wind_speed_delta_kmh: windDelta(wind?.summary.net_head_kmh ?? 0),
});

/** Whether sleep or wind change anything about the ride. */
export const isFolded = ({ sleep_windows, wind_speed_delta_kmh }: PlanBody): boolean =>
  !!sleep_windows?.length || Math.abs(wind_speed_delta_kmh ?? 0) > LEAST_WIND_KMH;

/**
 * Riders sleep at controls if there is one in the night: at the nearest one that leaves the others in time. Each sleep makes
 * them later at the next ones. A window that stayed at its own distance would wait for the control after it, which on a long
 * leg comes in the morning.
 */
function sleepAtControls(
  windows: readonly SleepWindow[],
  sleepS: number,
  { controls, distance_km, elapsed_time_s }: RideTimeline,
): SleepAtKm[] {
  const beds = controls.slice(0, -1);
  let sleptS = 0;
  return sharedSleep(windows, sleepS, distance_km).map(({ km, duration_s }, i) => {
    const window = windows[i];
    if (!window) return { km, duration_s };
    // The middle of the sleep belongs into the middle of the window.
    const earlierS = sleptS + (duration_s - window.duration_s) / 2;
    const bedtime = addSeconds(parseIso(window.start_dt), -earlierS);
    sleptS += duration_s;
    const apartS = ({ depart_dt }: TimelineControl) => Math.abs(diffSeconds(parseIso(depart_dt), bedtime));
    const near = beds.filter((bed) => apartS(bed) <= FARTHEST_BED_S).sort((a, b) => apartS(a) - apartS(b));
    const bed = near.find(({ index }) => leastMargin(controls.slice(index + 1)) >= sleptS) ?? near[0];
    return bed
      ? { km: bed.distance_km, duration_s }
      : { km: km - (distance_km * earlierS) / elapsed_time_s, duration_s, isOnTheWay: true };
  });
}

const leastMargin = (controls: readonly TimelineControl[]) =>
  Math.min(...controls.map(({ margin_s }) => margin_s ?? Number.POSITIVE_INFINITY));

/** The windows made longer or shorter, each in proportion, to so much sleep together. */
export function sharedSleep(windows: readonly SleepAtKm[], sleepS: number, distanceKm: number): SleepAtKm[] {
  if (!windows.length) return distanceKm > 0 ? [{ km: SLEEP_AT * distanceKm, duration_s: sleepS }] : [];
  const plannedS = windows.reduce((sum, { duration_s }) => sum + duration_s, 0);
  const scale = plannedS ? sleepS / plannedS : 1;
  return windows.map(({ km, duration_s, isOnTheWay }) => ({
    km,
    duration_s: wholeNumber(duration_s * scale),
    ...(isOnTheWay && { isOnTheWay }),
  }));
}

const windDelta = (headKmh: number) => headKmh * -(headKmh > 0 ? HEADWIND_SLOWS : TAILWIND_HELPS);
