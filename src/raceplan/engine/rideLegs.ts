import { sumOf } from '../../base/lists.ts';
import { Alertness } from './alertness.ts';
import type { NoRideWindow } from './noRideHours.ts';
import type { Passing } from './passings.ts';
import type { PlannedLeg } from './plannedLegs.ts';
import { roundHalfEven } from './rounding.ts';
import { createFatigue } from './simpleFatigue.ts';
import { type FatigueOptions, type PauseAtKm, secondsOf } from './timelineOptions.ts';
import { type PlannedPause, type Progress, type StopOnTheWay, walkRiding } from './walkRiding.ts';
import { addSeconds, diffSeconds, type NaiveDateTime } from './wallClock.ts';

/** How a leg went. */
export interface RiddenLeg {
  leg: PlannedLeg;
  arrival: NaiveDateTime;
  departure: NaiveDateTime;
  /** Waiting time at the control until it opens. */
  waitS: number;
  /** Riding time, and the fraction of full speed that the rider reached. */
  ridingS: number;
  speedFactor: number;
  /** Sleeps on the way and rests in the no-ride hours, including a rest at the control before riding on. */
  rests: { start: NaiveDateTime; end: NaiveDateTime; km: number }[];
  /** Where the rider was on the way, and when. */
  passed: Passing[];
  /** On the way and at the control. */
  plannedStops: PlannedPause[];
}

interface RideOptions {
  start: NaiveDateTime;
  window: NoRideWindow | null;
  fatigue?: FatigueOptions | null;
  isWhole?: boolean;
}

/** Stop time on the way is divided into stops of about this length. */
const STOP_EVERY_S = 1500;
const NOTED_EVERY_S = 600;

/** Rides leg after leg. `model` is null unless the options ask for the rider's alertness. */
export function rideLegs(
  legs: readonly PlannedLeg[],
  { start, window, fatigue, isWhole }: RideOptions,
): { ridden: RiddenLeg[]; model: Alertness | null } {
  const followsAlertness = fatigue?.enabled && fatigue.model === 'twoprocess';
  const model = followsAlertness
    ? new Alertness(fatigue.bed_h, fatigue.wake_h, fatigue.awake_h_at_start)
    : null;
  const hoursAwake = fatigue?.enabled && !model ? createFatigue(fatigue.awake_at_start_s) : null;

  let now = start;
  const ridden = legs.map((leg, i): RiddenLeg => {
    const factor = hoursAwake?.factor(leg.moving_time_s) ?? 1;
    const fullSpeedS = leg.moving_time_s / factor;
    const kmAfter = (seconds: number) => leg.kmAfter(fullSpeedS ? seconds / fullSpeedS : 0);
    const stops = stopsOn(leg, fullSpeedS);
    const isFirstLeg = i === 0;
    const walk = walkRiding(now, fullSpeedS, { window, isFirstLeg, stops, model, isWhole });
    const restedS = sumOf(walk.rests.map(({ start, end }) => diffSeconds(end, start)));
    const ridingS = diffSeconds(walk.arrival, now) - restedS - stopSecondsOnTheWay(leg);
    const rests = walk.rests.map(({ start, end, afterS }) => ({ start, end, km: kmAfter(afterS) }));

    const isFinish = i === legs.length - 1;
    const waitS = isFinish ? 0 : waitAfter(addSeconds(walk.arrival, leg.stopS + leg.sleepS), leg);
    model?.awake(leg.stopS + waitS);
    model?.sleep(leg.sleepS);
    const ready = addSeconds(walk.arrival, leg.stopS + waitS + leg.sleepS);
    now = ready;
    const restEnd = isFinish ? null : window?.restUntil(ready);
    if (restEnd) {
      now = restEnd;
      rests.push({ start: ready, end: now, km: leg.end_km });
      model?.sleep(diffSeconds(now, ready));
    }

    hoursAwake?.awake(fullSpeedS + leg.stopS + waitS + stopSecondsOnTheWay(leg));
    hoursAwake?.sleep(leg.sleepS);
    for (const { start, end } of rests) hoursAwake?.sleep(diffSeconds(end, start));
    const isSlowed = model && walk.riddenS > 0;
    return {
      leg,
      arrival: walk.arrival,
      departure: now,
      waitS,
      ridingS,
      speedFactor: isSlowed ? fullSpeedS / walk.riddenS : factor,
      rests,
      passed: often(walk.progress).map(({ time, afterS }) => ({ km: kmAfter(afterS), time })),
      plannedStops: [...walk.planned, ...plannedAt(leg, walk.arrival)],
    };
  });
  return { ridden, model };
}

/**
 * The seconds until the control opens, because nobody rides on without its stamp. A control that opens after it
 * closes has wrong hours, which don't count.
 */
function waitAfter(ready: NaiveDateTime, { control }: PlannedLeg): number {
  const { open_dt = null, cutoff_dt = null } = control ?? {};
  const isOpening = open_dt !== null && (cutoff_dt === null || open_dt < cutoff_dt);
  return isOpening ? Math.max(0, diffSeconds(open_dt, ready)) : 0;
}

/** Adds points every few minutes in between, because a rider gets less far in them on a climb than on the flat. */
const often = (progress: readonly Progress[]): Progress[] =>
  progress.flatMap((from, i) => {
    const to = progress[i + 1];
    if (!to || to.afterS === from.afterS) return [from];
    const lengthS = diffSeconds(to.time, from.time);
    const count = Math.max(1, Math.ceil(lengthS / NOTED_EVERY_S));
    return Array.from({ length: count }, (_, part) => ({
      time: addSeconds(from.time, (lengthS * part) / count),
      afterS: from.afterS + ((to.afterS - from.afterS) * part) / count,
    }));
  });

export const stopSecondsOnTheWay = ({ shortStopsOnTheWayS, plannedOnTheWay }: PlannedLeg): number =>
  shortStopsOnTheWayS + secondsOf(plannedOnTheWay);

/** Everything that holds the rider up on the way, in order. */
function stopsOn(leg: PlannedLeg, ridingS: number): StopOnTheWay[] {
  const at = ({ km, duration_s }: PauseAtKm): StopOnTheWay => ({
    afterS: ridingS * leg.partTo(km),
    lengthS: duration_s,
  });
  return [
    ...spreadStops(leg.shortStopsOnTheWayS, ridingS),
    ...leg.plannedOnTheWay.map((planned) => ({ ...at(planned), planned })),
    ...leg.sleepsOnTheWay.map((sleep) => ({ ...at(sleep), isSleep: true })),
  ].sort((a, b) => a.afterS - b.afterS);
}

/** Spreads the stop time evenly along the leg. */
function spreadStops(totalS: number, ridingS: number): StopOnTheWay[] {
  if (totalS <= 0) return [];
  const count = Math.max(1, roundHalfEven(totalS / STOP_EVERY_S));
  return Array.from({ length: count }, (_, i) => ({
    afterS: ((i + 1) * ridingS) / (count + 1),
    lengthS: totalS / count,
  }));
}

/** The planned stops at the control, one after the other from the arrival on. */
function plannedAt({ plannedStops, end_km }: PlannedLeg, arrival: NaiveDateTime): PlannedPause[] {
  let start = arrival;
  return plannedStops.map((stop) => {
    const planned = { ...stop, km: end_km, start };
    start = addSeconds(start, stop.duration_s);
    return planned;
  });
}
