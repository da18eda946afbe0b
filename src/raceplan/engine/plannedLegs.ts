import { sumOf } from '../../base/lists.ts';
import type { EventInputs } from './event.ts';
import { estimateRoute, type LegEstimate, type SpeedProfile } from './pace.ts';
import { DEFAULT_CONTROL_BASE_S, distributeStops } from './restStops.ts';
import { roundHalfEven } from './rounding.ts';
import { type Control, controlsOnRoute, type RouteSegment, segmentRoute } from './routeLegs.ts';
import { cumulativeDistances, type RoutePoint } from './routePoints.ts';
import type { PauseAtKm, SleepAtKm, TimelineOptions } from './timelineOptions.ts';

/** All that is known of a leg before it is ridden. */
export interface PlannedLeg extends RouteSegment {
  estimate: LegEstimate;
  /** Where it ends; the finish may have none. */
  control: Control | undefined;
  /** Seconds there. */
  stopS: number;
  sleepS: number;
  sleepsOnTheWay: readonly PauseAtKm[];
}

/** Wind below this, in km/h, isn't felt. */
const LEAST_WIND_KMH = 0.05;
const SLOWEST_KMH = 4;
/** A tail wind makes a rider no faster than this. */
const MOST_TAILWIND = 1.5;

/** The legs of the ride. `spreadStopS` is stop time for which there is no control, to be spread along the way. */
export function planLegs(
  points: readonly RoutePoint[],
  event: EventInputs,
  profile: SpeedProfile | null | undefined,
  options: TimelineOptions,
): { legs: PlannedLeg[]; spreadStopS: number } {
  const { onTheWay, finish } = controlsOnRoute(event.cutoffs, cumulativeDistances(points).totalM / 1000);
  const segments = segmentRoute(
    points,
    onTheWay.map(({ distance_km }) => distance_km),
  );
  const figures = segments.map((leg) => [leg.distance_km, leg.ascent_m, leg.descent_m] as const);
  const estimates = estimateRoute(figures, profile).legs.map((estimate, i) =>
    inWind(estimate, segments[i]!.distance_km, options.wind_speed_delta_kmh ?? 0),
  );
  const legTimesS = estimates.map(({ moving_time_s }) => moving_time_s);
  const plannedS = pausesByLeg(segments, options.stop_events);
  const sleeps = (options.sleep_windows ?? []).filter(({ duration_s }) => duration_s > 0);
  const isOnTheWay = (sleep: SleepAtKm) => sleep.isOnTheWay || segments.length === 1;
  const sleepsS = pausesByLeg(
    segments,
    sleeps.filter((sleep) => !isOnTheWay(sleep)),
  );
  const sleepsOnTheWay = sleeps.filter(isOnTheWay);
  const { atControlsS, spreadStopS } = stopTimes(legTimesS, sumOf(plannedS), options);
  const legs = segments.map((segment, i) => ({
    ...segment,
    estimate: estimates[i]!,
    control: onTheWay[i] ?? finish,
    stopS: i === segments.length - 1 ? 0 : (atControlsS[i] ?? 0) + plannedS[i]!,
    sleepS: sleepsS[i]!,
    sleepsOnTheWay: sleepsOnTheWay.filter(({ km }) => legAt(segments, km) === i),
  }));
  return { legs, spreadStopS };
}

function inWind(estimate: LegEstimate, distanceKm: number, deltaKmh: number): LegEstimate {
  const calm = estimate.avg_speed_kmh;
  if (Math.abs(deltaKmh) <= LEAST_WIND_KMH || distanceKm <= 0) return estimate;
  const speed = Math.max(SLOWEST_KMH, Math.min(calm + deltaKmh, MOST_TAILWIND * calm));
  return {
    ...estimate,
    avg_speed_kmh: roundHalfEven(speed, 1),
    moving_time_s: roundHalfEven((distanceKm / speed) * 3600, 1),
  };
}

/** Seconds at the end of each leg: a pause is taken at the control reached next, but never at the finish. */
function pausesByLeg(segments: readonly RouteSegment[], pauses: readonly PauseAtKm[] | null = []): number[] {
  const seconds = segments.map(() => 0);
  const lastControl = Math.max(0, segments.length - 2);
  for (const { km, duration_s } of pauses ?? []) {
    if (!(duration_s > 0)) continue;
    seconds[Math.min(legAt(segments, km), lastControl)]! += duration_s;
  }
  return seconds;
}

function legAt(segments: readonly RouteSegment[], km: number): number {
  const leg = segments.findIndex(({ end_km }) => end_km >= km - 0.01);
  return leg < 0 ? segments.length - 1 : leg;
}

function stopTimes(
  legTimesS: readonly number[],
  plannedS: number,
  { stops_s, stop_total_s, stop_profile, control_overrides }: TimelineOptions,
): { atControlsS: readonly number[]; spreadStopS: number } {
  if (stops_s) return { atControlsS: stops_s, spreadStopS: 0 };
  const controls = legTimesS.length - 1;
  const ridingS = sumOf(legTimesS);
  const hasTotal = typeof stop_total_s === 'number';
  const totalS = hasTotal ? stop_total_s + (controls ? 0 : plannedS) : 0;
  const ratio = totalS > 0 ? totalS / ridingS : (stop_profile?.ratio ?? 0);
  if (!(ratio > 0)) return { atControlsS: [], spreadStopS: 0 };
  if (!controls) return { atControlsS: [], spreadStopS: totalS > 0 ? totalS : ratio * ridingS };
  const baseS = totalS > 0 ? DEFAULT_CONTROL_BASE_S : stop_profile?.per_control_base_s;
  const fixed = Object.entries(control_overrides ?? {}).map(
    ([control, seconds]) => [Number.parseInt(control, 10), Number(seconds)] as const,
  );
  return { atControlsS: distributeStops(controls, legTimesS, ratio, baseS, new Map(fixed)), spreadStopS: 0 };
}
