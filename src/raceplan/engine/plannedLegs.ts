import { ascentDescentM } from './climbing.ts';
import { type Control, controlsOnRoute } from './controlsOnRoute.ts';
import type { EventInputs } from './event.ts';
import { estimateLeg, type LegEstimate, paceOn, type SpeedProfile } from './pace.ts';
import { inSteps } from './rounding.ts';
import { type RouteSegment, segmentRoute } from './routeLegs.ts';
import { cumulativeDistances, type RoutePoint } from './routePoints.ts';
import { shortStops } from './shortStops.ts';
import { type PauseAtKm, type SleepAtKm, secondsOf, type TimelineOptions } from './timelineOptions.ts';
import { wayTimes } from './wayTimes.ts';

/** Everything that is known about a leg before it is ridden. */
export interface PlannedLeg extends RouteSegment, LegEstimate {
  /** The fraction of the riding time that has passed at a point on the leg, and the point after such a fraction. */
  partTo(km: number): number;
  kmAfter(part: number): number;
  /** The control at the end of the leg; the finish may have none. */
  control: Control | undefined;
  /** Seconds of stops at the control, including planned ones. */
  stopS: number;
  sleepS: number;
  plannedStops: readonly PauseAtKm[];
  /** On the way there: seconds of short stops, then planned stops and sleeps. */
  shortStopsOnTheWayS: number;
  plannedOnTheWay: readonly PauseAtKm[];
  sleepsOnTheWay: readonly PauseAtKm[];
}

/** A planned stop this close to a control takes place there. */
const AT_CONTROL_KM = 1;

/** The legs of the ride, with everything planned on them. */
export function planLegs(
  points: readonly RoutePoint[],
  event: EventInputs,
  profile: SpeedProfile | null | undefined,
  options: TimelineOptions,
): PlannedLeg[] {
  const routeKm = cumulativeDistances(points).totalM / 1000;
  const { onTheWay, finish } = controlsOnRoute(event.cutoffs, routeKm, event.start_dt);
  const segments = segmentRoute(
    points,
    onTheWay.map(({ distance_km }) => distance_km),
  );
  const whole = [routeKm, ...ascentDescentM(points)] as const;
  const { confidence, model_source } = estimateLeg(whole, profile);
  const way = wayTimes(points, paceOn(whole, profile, options.wind_speed_delta_kmh ?? 0));
  const times = segments.map(
    ({ start_km, end_km }) => [way.secondsTo(start_km), way.secondsTo(end_km)] as const,
  );
  const exactS = times.map(([from, to]) => to - from);
  const ridingS = inSteps(options.whole_minutes ? 60 : 0.1, exactS);
  const planned = (options.stop_events ?? []).filter(({ km, duration_s }) => duration_s > 0 && km <= routeKm);
  const stops = shortStops(segments, ridingS, withoutPlanned(options, secondsOf(planned)));
  const sleeps = (options.sleep_windows ?? []).filter(({ duration_s }) => duration_s > 0);
  const isOnTheWay = (sleep: SleepAtKm) => sleep.isOnTheWay || segments.length === 1;
  const sleepsS = sleepByLeg(
    segments,
    sleeps.filter((sleep) => !isOnTheWay(sleep)),
  );
  const onLeg = (i: number) => (pause: PauseAtKm) => legAt(segments, pause.km) === i;
  return segments.map((segment, i) => {
    const atControl = planned.filter(({ km }) => controlNear(segments, km) === i);
    const [fromS, toS] = times[i]!;
    return {
      ...segment,
      moving_time_s: ridingS[i]!,
      avg_speed_kmh: (segment.distance_km / exactS[i]!) * 3600,
      confidence,
      model_source,
      partTo: (km) => (way.secondsTo(km) - fromS) / (toS - fromS),
      kmAfter: (part) => way.kmAfter(fromS + part * (toS - fromS)),
      control: onTheWay[i] ?? finish,
      stopS: stops[i]!.atControlS + secondsOf(atControl),
      sleepS: sleepsS[i]!,
      plannedStops: atControl,
      shortStopsOnTheWayS: stops[i]!.onTheWayS,
      plannedOnTheWay: planned.filter(({ km }) => controlNear(segments, km) < 0).filter(onLeg(i)),
      sleepsOnTheWay: sleeps.filter(isOnTheWay).filter(onLeg(i)),
    };
  });
}

const withoutPlanned = (options: TimelineOptions, plannedS: number): TimelineOptions =>
  options.is_total_with_planned
    ? { ...options, stop_total_s: Math.max(0, (options.stop_total_s ?? 0) - plannedS) }
    : options;

/** Seconds of sleep at the end of each leg. A sleep takes place at the next control, but never at the finish. */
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
