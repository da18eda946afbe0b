import { sumOf } from '../../base/lists.ts';
import type { EventInputs } from './event.ts';
import { estimateRoute, type LegEstimate, type SpeedProfile } from './pace.ts';
import { DEFAULT_CONTROL_BASE_S, distributeStops, inWholeMinutes } from './restStops.ts';
import { roundHalfEven } from './rounding.ts';
import { type Control, controlsOnRoute, type RouteSegment, segmentRoute } from './routeLegs.ts';
import { cumulativeDistances, type RoutePoint } from './routePoints.ts';
import type { PauseAtKm, SleepAtKm, TimelineOptions } from './timelineOptions.ts';

/** All that is known of a leg before it is ridden. */
export interface PlannedLeg extends RouteSegment {
  estimate: LegEstimate;
  /** Where it ends; the finish may have none. */
  control: Control | undefined;
  /** Seconds there, the planned stops included. */
  stopS: number;
  sleepS: number;
  plannedStops: readonly PauseAtKm[];
  /** On the way there: seconds of short stops, planned stops and sleeps. */
  shortStopsOnTheWayS: number;
  plannedOnTheWay: readonly PauseAtKm[];
  sleepsOnTheWay: readonly PauseAtKm[];
}

/** Wind below this, in km/h, isn't felt. */
const LEAST_WIND_KMH = 0.05;
const SLOWEST_KMH = 4;
/** A tail wind makes a rider no faster than this. */
const MOST_TAILWIND = 1.5;

/** A planned stop so near to a control is taken there. */
const AT_CONTROL_KM = 1;
/** Where controls are farther apart, riders stop in between, too. */
const LONGEST_WITHOUT_STOP_KM = 100;

/** The legs of the ride, with all that is to happen on them. */
export function planLegs(
  points: readonly RoutePoint[],
  event: EventInputs,
  profile: SpeedProfile | null | undefined,
  options: TimelineOptions,
): PlannedLeg[] {
  const { onTheWay, finish } = controlsOnRoute(event.cutoffs, cumulativeDistances(points).totalM / 1000);
  const segments = segmentRoute(
    points,
    onTheWay.map(({ distance_km }) => distance_km),
  );
  const figures = segments.map((leg) => [leg.distance_km, leg.ascent_m, leg.descent_m] as const);
  const estimates = estimateRoute(figures, profile).legs.map((estimate, i) =>
    inWind(estimate, segments[i]!.distance_km, options.wind_speed_delta_kmh ?? 0),
  );
  const stops = shortStops(
    segments,
    estimates.map(({ moving_time_s }) => moving_time_s),
    options,
  );
  const endKm = segments.at(-1)?.end_km ?? 0;
  const planned = (options.stop_events ?? []).filter(({ km, duration_s }) => duration_s > 0 && km <= endKm);
  const sleeps = (options.sleep_windows ?? []).filter(({ duration_s }) => duration_s > 0);
  const isOnTheWay = (sleep: SleepAtKm) => sleep.isOnTheWay || segments.length === 1;
  const sleepsS = sleepByLeg(
    segments,
    sleeps.filter((sleep) => !isOnTheWay(sleep)),
  );
  const onLeg = (i: number) => (pause: PauseAtKm) => legAt(segments, pause.km) === i;
  return segments.map((segment, i) => {
    const atControl = planned.filter(({ km }) => controlNear(segments, km) === i);
    return {
      ...segment,
      estimate: estimates[i]!,
      control: onTheWay[i] ?? finish,
      stopS: stops[i]!.atControlS + sumOf(atControl.map(({ duration_s }) => duration_s)),
      sleepS: sleepsS[i]!,
      plannedStops: atControl,
      shortStopsOnTheWayS: stops[i]!.onTheWayS,
      plannedOnTheWay: planned.filter(({ km }) => controlNear(segments, km) < 0).filter(onLeg(i)),
      sleepsOnTheWay: sleeps.filter(isOnTheWay).filter(onLeg(i)),
    };
  });
}

function inWind(estimate: LegEstimate, distanceKm: number, deltaKmh: number): LegEstimate {
  const calm = estimate.avg_speed_kmh;
  if (Math.abs(deltaKmh) <= LEAST_WIND_KMH || distanceKm <= 0) return estimate;
  const slowest = Math.min(SLOWEST_KMH, calm);
  const speed = Math.max(slowest, Math.min(calm + deltaKmh, MOST_TAILWIND * calm));
  return {
    ...estimate,
    avg_speed_kmh: roundHalfEven(speed, 1),
    moving_time_s: roundHalfEven((distanceKm / speed) * 3600, 1),
  };
}

/** Seconds at the end of each leg: who sleeps at a control does so at the one reached next, but never at the finish. */
function sleepByLeg(segments: readonly RouteSegment[], sleeps: readonly PauseAtKm[]): number[] {
  const seconds = segments.map(() => 0);
  const lastControl = Math.max(0, segments.length - 2);
  for (const { km, duration_s } of sleeps) {
    seconds[Math.min(legAt(segments, km), lastControl)]! += duration_s;
  }
  return seconds;
}

function legAt(segments: readonly RouteSegment[], km: number): number {
  const leg = segments.findIndex(({ end_km }) => end_km >= km - 0.01);
  return leg < 0 ? segments.length - 1 : leg;
}

/** The leg that ends at a control near that distance; -1 without one. */
const controlNear = (segments: readonly RouteSegment[], km: number): number =>
  segments.slice(0, -1).findIndex(({ end_km }) => Math.abs(end_km - km) <= AT_CONTROL_KM);

interface ShortStops {
  atControlS: number;
  onTheWayS: number;
}

/** Of each leg. */
function shortStops(
  segments: readonly RouteSegment[],
  legTimesS: readonly number[],
  { stops_s, stop_total_s, stop_profile, control_overrides, whole_minutes }: TimelineOptions,
): ShortStops[] {
  const told = whole_minutes ? inWholeMinutes : (lengthsS: number[]) => lengthsS;
  const last = segments.length - 1;
  if (stops_s)
    return segments.map((_, i) => ({ atControlS: i < last ? (stops_s[i] ?? 0) : 0, onTheWayS: 0 }));
  const ridingS = sumOf(legTimesS);
  const totalS = stop_total_s ?? 0;
  const ratio = totalS > 0 ? totalS / ridingS : Math.max(0, stop_profile?.ratio ?? 0);
  if (!last) {
    const [onTheWayS = 0] = told([totalS > 0 ? totalS : ratio * ridingS]);
    return [{ atControlS: 0, onTheWayS }];
  }
  if (!ratio) return segments.map(() => ({ atControlS: 0, onTheWayS: 0 }));

  // Each leg in parts, with a stop after each of them. The last one ends at the finish.
  const parts = segments.flatMap(({ distance_km }, leg) => {
    const count = Math.max(1, Math.ceil(distance_km / LONGEST_WITHOUT_STOP_KM));
    return Array.from({ length: count }, (_, i) => ({
      leg,
      timeS: legTimesS[leg]! / count,
      isAtControl: i === count - 1,
    }));
  });
  const fixed = new Map(
    parts.flatMap(({ leg, isAtControl }, part) => {
      const ownS = isAtControl ? control_overrides?.[leg] : undefined;
      return ownS === undefined ? [] : [[part, Number(ownS)] as const];
    }),
  );
  const stopsS = told(
    distributeStops(
      parts.length - 1,
      parts.map(({ timeS }) => timeS),
      ratio,
      totalS > 0 ? DEFAULT_CONTROL_BASE_S : stop_profile?.per_control_base_s,
      fixed,
    ),
  );
  const secondsOn = (at: number, isThere: boolean) =>
    sumOf(stopsS.filter((_, i) => parts[i]!.leg === at && parts[i]!.isAtControl === isThere));
  return segments.map((_, i) => ({ atControlS: secondsOn(i, true), onTheWayS: secondsOn(i, false) }));
}
