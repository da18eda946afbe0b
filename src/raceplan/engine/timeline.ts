import { either } from '../../base/language.ts';
import { sumOf } from '../../base/lists.ts';
import type { PlanRequest } from './baselinePlan.ts';
import { controlsOnRoute } from './controlsOnRoute.ts';
import {
  type AthleteInputs,
  athleteFromDict,
  bikeFromDict,
  defaultAthlete,
  type EventInputs,
  eventFromDict,
} from './event.ts';
import { type NoRideHours, noRideWindow } from './noRideHours.ts';
import { attempt, type Outcome, type Refusal, refusal } from './outcome.ts';
import type { Confidence, LegEstimate } from './pace.ts';
import type { EtaPoint } from './passings.ts';
import { planLegs } from './plannedLegs.ts';
import { suggestSleepS } from './restStops.ts';
import { type Clocks, type RideClock, rideClock } from './rideClock.ts';
import { type RiddenLeg, rideLegs, stopSecondsOnTheWay } from './rideLegs.ts';
import { roundHalfEven } from './rounding.ts';
import { cumulativeDistances, pointsOf } from './routePoints.ts';
import { sleepOnRide } from './sleepOnRide.ts';
import type { TimelineOptions } from './timelineOptions.ts';
import { addSeconds, diffSeconds, type NaiveDateTime } from './wallClock.ts';

/** The times of a whole ride, as ISO texts of local time. They have an offset if clocks change on the way. */
export interface RideTimeline extends Clocks {
  ok: true;
  distance_km: number;
  total_ascent_m: number;
  start_dt: string | null;
  finish_eta_dt: string;
  moving_time_s: number;
  stop_time_s: number;
  /** Includes rests in the no-ride hours. */
  sleep_time_s: number;
  /** The lowest alertness on the way. Null unless the options ask for it. */
  alertness: { model: 'twoprocess'; min: number; min_at: string | null } | null;
  no_ride: (NoRideHours & { rest_s: number }) | null;
  elapsed_time_s: number;
  confidence: Confidence;
  model_source: LegEstimate['model_source'];
  stop_source: string | null;
  sleep_suggested_s: number;
  /** The smallest margin of all controls with a closing time; below 0 when one is missed. */
  worst_margin_s: number | null;
  worst_margin_control: string | null;
  per_control_provisional: boolean;
  /** In route order. The last one is the finish. */
  controls: TimelineControl[];
  /** Controls that the route doesn't reach. */
  beyond: string[];
}

export interface TimelineControl {
  index: number;
  label: string | null;
  distance_km: number;
  leg_distance_km: number;
  leg_ascent_m: number;
  moving_time_s: number;
  avg_speed_kmh: number;
  fatigue_factor: number;
  arrival_dt: string;
  stop_s: number;
  /** The part of the stop that is spent waiting for the control to open. Missing without a wait. */
  wait_s?: number;
  sleep_s: number;
  /** When the sleep begins. */
  sleep_start_dt?: string;
  /** Sleeps away from controls and rests in the no-ride hours, on the way here and before riding on. */
  rests: TimelineRest[];
  /** Points with times on the way here: before and after each pause, and every few minutes. */
  passed: EtaPoint[];
  /** Planned stops, on the way here and at the control. */
  stops?: TimelineStop[];
  /** Seconds of short stops on the way here, if controls are far apart. */
  stops_on_the_way_s?: number;
  stop_overridden: boolean;
  depart_dt: string;
  cutoff_dt: string | null;
  /** From the arrival to the closing time. */
  margin_s: number | null;
  /** The rider would reach the control in time without the sleep. */
  missed_for_sleep?: boolean;
  opens_dt: string | null;
  /** From the arrival to the opening time: above 0 for a rider who has to wait. */
  early_s: number | null;
  confidence: Confidence;
}

export interface TimelineRest {
  start: string;
  end: string;
  km: number;
}

export interface TimelineStop extends TimelineRest {
  label?: string;
}

/** Whether the rider arrives before the control opens. A few minutes don't count. */
export const isEarly = ({ early_s }: Pick<TimelineControl, 'early_s'>): boolean => (early_s ?? 0) > 600;

export type TimelineRequest = PlanRequest & TimelineOptions;

export const timelineFromBody = (body: TimelineRequest): Outcome<{ timeline: RideTimeline }> =>
  attempt(() => {
    const event = eventFromDict(body.event ?? {}, rideClock(body).time);
    const athlete = body.athlete ? athleteFromDict(body.athlete) : defaultAthlete;
    // The bike doesn't change the times, but an incomplete record is refused here, too.
    if (body.bike) bikeFromDict(body.bike);
    const timeline = buildTimeline(event, athlete, body);
    return timeline.ok ? { ok: true, timeline } : timeline;
  });

export function buildTimeline(
  event: EventInputs,
  athlete: AthleteInputs,
  { sleep_total_s: sleepS, ...options }: TimelineOptions,
): RideTimeline | Refusal {
  const rideWith = (changes: TimelineOptions = {}) =>
    timelineWith(event, athlete, { ...options, ...changes });
  const awake = rideWith();
  if (!awake.ok || !((sleepS ?? 0) > 0)) return awake;
  const { habit, fatigue } = options;
  const places = (ride: RideTimeline) => sleepOnRide(ride, { sleepS: sleepS!, habit });
  // Sleep makes a rider faster, so the search for places starts from a ride that already has about as much sleep.
  const fresh = fatigue?.enabled ? rideWith({ fatigue: null }) : awake;
  const similar = fresh.ok && fresh !== awake ? rideWith({ sleep_windows: places(fresh) }) : awake;
  const slept = similar.ok ? rideWith({ sleep_windows: places(similar) }) : similar;
  if (!slept.ok) return slept;
  const isMissed = ({ margin_s }: TimelineControl) => (margin_s ?? 0) < 0;
  const controls = slept.controls.map((control, i) =>
    isMissed(control) && !isMissed(awake.controls[i]!) ? { ...control, missed_for_sleep: true } : control,
  );
  return { ...slept, controls };
}

function timelineWith(
  event: EventInputs,
  athlete: AthleteInputs,
  options: TimelineOptions,
): RideTimeline | Refusal {
  const points = pointsOf(event);
  const { totalM } = cumulativeDistances(points);
  if (totalM <= 0)
    return refusal(either('this file has no route', 'ce fichier ne contient pas d’itinéraire'));
  const legs = planLegs(points, event, athlete.speed_profile, options);
  const start = event.start_dt ?? 0;
  const window = noRideWindow(options.no_ride, rideClock(options));
  const { fatigue, whole_minutes: isWhole } = options;
  const { ridden, model } = rideLegs(legs, { start, window, fatigue, isWhole });

  const sleepS = sumOf(legs.map((leg) => leg.sleepS));
  const restS = sumOf(ridden.flatMap(({ rests }) => rests.map(({ start, end }) => diffSeconds(end, start))));
  const afterFinishS = options.sleep?.enabled ? Math.max(0, options.sleep.duration_s) : 0;
  const atFinish = ridden.at(-1)!.departure;
  const finish = addSeconds(atFinish, afterFinishS);
  const worst = ridden.reduce((low, next) => (marginOf(next) < marginOf(low) ? next : low));
  const worstS = marginOf(worst);
  const { confidence, model_source } = legs[0]!;
  const limits = legs.flatMap(({ control }) => [control?.cutoff_dt ?? 0, control?.open_dt ?? 0]);
  const latestTime = Math.max(finish, ...limits);
  const { clocks, text } = rideClock(options, latestTime);
  return {
    ok: true,
    ...clocks,
    distance_km: roundHalfEven(totalM / 1000, 2),
    total_ascent_m: roundHalfEven(sumOf(legs.map((leg) => leg.ascent_m)), 1),
    start_dt: text(event.start_dt),
    finish_eta_dt: text(finish),
    moving_time_s: roundHalfEven(sumOf(ridden.map(({ ridingS }) => ridingS)), 1),
    stop_time_s: roundHalfEven(
      sumOf(ridden.map(({ leg, waitS }) => leg.stopS + waitS + stopSecondsOnTheWay(leg))),
      1,
    ),
    sleep_time_s: roundHalfEven(sleepS + afterFinishS + restS, 1),
    alertness: model && {
      model: 'twoprocess',
      min: roundHalfEven(model.minAlertness, 1),
      min_at: text(model.minAt),
    },
    no_ride: window && { ...window.hours, rest_s: roundHalfEven(restS, 1) },
    elapsed_time_s: roundHalfEven(diffSeconds(finish, start), 1),
    confidence,
    model_source,
    stop_source: options.stops_s ? 'manual' : (options.stop_profile?.source ?? null),
    sleep_suggested_s: suggestSleepS(diffSeconds(atFinish, start) - sleepS - restS),
    worst_margin_s: Number.isFinite(worstS) ? roundHalfEven(worstS, 1) : null,
    worst_margin_control: Number.isFinite(worstS) ? (worst.leg.control?.label ?? null) : null,
    per_control_provisional: legs.length > 1,
    controls: ridden.map((leg, index) => controlOf(leg, index, index === legs.length - 1, options, text)),
    beyond: controlsOnRoute(event.cutoffs, totalM / 1000, event.start_dt).beyond.map(
      ({ label }) => label ?? '',
    ),
  };
}

/** Seconds from the arrival until the control closes; infinite if it doesn't close. */
function marginOf({ leg, arrival }: RiddenLeg): number {
  const closes = leg.control?.cutoff_dt ?? null;
  return closes === null ? Number.POSITIVE_INFINITY : diffSeconds(closes, arrival);
}

function controlOf(
  { leg, arrival, departure, waitS, ridingS, speedFactor, rests, passed, plannedStops }: RiddenLeg,
  index: number,
  isFinish: boolean,
  { control_overrides }: TimelineOptions,
  text: RideClock['text'],
): TimelineControl {
  const { cutoff_dt = null, open_dt = null } = leg.control ?? {};
  const after = (time: NaiveDateTime | null) =>
    time === null ? null : roundHalfEven(diffSeconds(time, arrival), 1);
  return {
    index,
    label: leg.control ? leg.control.label : either('Finish', 'Arrivée'),
    distance_km: roundHalfEven(leg.end_km, 2),
    leg_distance_km: roundHalfEven(leg.distance_km, 3),
    leg_ascent_m: roundHalfEven(leg.ascent_m, 1),
    moving_time_s: roundHalfEven(ridingS, 1),
    avg_speed_kmh: roundHalfEven(leg.avg_speed_kmh * speedFactor, 1),
    fatigue_factor: roundHalfEven(speedFactor, 3),
    arrival_dt: text(arrival),
    stop_s: roundHalfEven(leg.stopS + waitS, 1),
    wait_s: roundHalfEven(waitS, 1) || undefined,
    sleep_s: roundHalfEven(leg.sleepS, 1),
    sleep_start_dt: leg.sleepS > 0 ? text(addSeconds(arrival, leg.stopS + waitS)) : undefined,
    rests: rests.map(({ start, end, km }) => ({
      start: text(start),
      end: text(end),
      km: roundHalfEven(km, 1),
    })),
    passed: passed.map(({ km, time }) => ({ km: roundHalfEven(km, 2), dt: text(time) })),
    stops: plannedStops.length
      ? plannedStops.map(({ label, km, start, duration_s }) => ({
          label,
          start: text(start),
          end: text(addSeconds(start, duration_s)),
          km: roundHalfEven(km, 1),
        }))
      : undefined,
    stops_on_the_way_s: roundHalfEven(leg.shortStopsOnTheWayS, 1) || undefined,
    stop_overridden: !isFinish && control_overrides?.[index] !== undefined,
    depart_dt: text(departure),
    cutoff_dt: text(cutoff_dt),
    margin_s: after(cutoff_dt),
    opens_dt: text(open_dt),
    early_s: after(open_dt),
    confidence: leg.confidence,
  };
}
