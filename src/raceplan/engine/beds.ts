import { MIN_AFTER_START_S, MIN_BEFORE_FINISH_S } from './nightSleep.ts';
import { kmAtTime, knotsOf } from './passings.ts';
import type { RideTimeline } from './timeline.ts';
import type { SleepAtKm } from './timelineOptions.ts';
import { addSeconds, diffSeconds, type NaiveDateTime, parseIso } from './wallClock.ts';

/** Where a rider can sleep, and what speaks against it. */

/** Riders would rather sleep at a control so far from the best hours than on the way. */
const ON_THE_WAY_COSTS_S = 4 * 3600;
/** The same for a night in which they would rather ride on. */
const OTHER_NIGHT_COSTS_S = 5 * 3600;
/** And so many seconds farther from the best hours than one second in daylight. */
const LIGHT_COSTS = 4;
/** To be left at the tightest control, where that can be had. */
const RESERVE_S = 1800;
/** For each second that lacks of it, riders would rather sleep so many seconds farther from the best hours. */
const HURRY_COSTS = 4;
/** The same for each second that a night is shorter than its part. */
const SHORT_COSTS = 2;
const QUARTER_S = 900;
/** Nobody lies down right after the start or before the finish, unless all other places cost a control. */
const UNUSUAL_COSTS_S = 7 * 24 * 3600;

/** A place to sleep at. */
export interface Bed {
  km: number;
  isOnTheWay?: true;
  isUnusual: boolean;
  /** When the rider gets there without any sleep, and is ready for it. */
  time: NaiveDateTime;
  /** What all sleep up to here may last without a control being missed afterwards. */
  spareS: number;
}

/** The best hours for sleep are around the middle. */
export interface Night {
  middle: NaiveDateTime;
  /** Where it gets dark. */
  dark?: readonly [dusk: NaiveDateTime, dawn: NaiveDateTime];
  isOther?: true;
}

/** A sleep at one place in one night. */
export interface Choice {
  place: SleepAtKm;
  /** Without any sleep, the rider is there at that time. */
  time: NaiveDateTime;
  isUnusual: boolean;
  /** From the best hours. */
  apartS: number;
  lightS: number;
  /** Until a control is missed; below 0 when one is. */
  leftS: number;
  costS: number;
}

interface Sleeper {
  /** So far. */
  sleptS: number;
  wantedS: number;
  /** Also where it costs a control; otherwise no longer than the limits allow. */
  isWhole: boolean;
}

export function choiceOf(bed: Bed, night: Night, { sleptS, wantedS, isWhole }: Sleeper): Choice {
  const { km, isOnTheWay, isUnusual, time, spareS } = bed;
  const roomS = spareS - sleptS - RESERVE_S;
  const duration_s = isWhole || roomS >= wantedS ? wantedS : Math.floor(roomS / QUARTER_S) * QUARTER_S;
  const place: SleepAtKm = { km, duration_s, ...(isOnTheWay && { isOnTheWay }) };
  const from = addSeconds(time, sleptS);
  const apartS = Math.abs(diffSeconds(addSeconds(from, duration_s / 2), night.middle));
  const leftS = spareS - sleptS - duration_s;
  const lightS = daylightS(from, duration_s, night);
  const costS =
    apartS +
    (isOnTheWay ? ON_THE_WAY_COSTS_S : 0) +
    (isUnusual ? UNUSUAL_COSTS_S : 0) +
    (night.isOther ? OTHER_NIGHT_COSTS_S : 0) +
    LIGHT_COSTS * lightS +
    HURRY_COSTS * Math.max(0, RESERVE_S - leftS) +
    SHORT_COSTS * (wantedS - duration_s);
  return { place, time, isUnusual, apartS, lightS, leftS, costS };
}

export const least = (choices: readonly Choice[]): Choice | undefined =>
  choices.length ? choices.reduce((a, b) => (b.costS < a.costS ? b : a)) : undefined;

/** How much of a sleep is in daylight. */
function daylightS(from: NaiveDateTime, lengthS: number, { dark }: Night): number {
  if (!dark) return 0;
  const to = addSeconds(from, lengthS);
  return lengthS - Math.max(0, diffSeconds(Math.min(to, dark[1]), Math.max(from, dark[0])));
}

/** The controls, and places on the way every quarter of an hour. */
export function bedsOn(timeline: RideTimeline): Bed[] {
  const { controls } = timeline;
  const knots = knotsOf(timeline);
  const [start, finish] = [knots[0]!.time, knots.at(-1)!.time];
  const rideS = diffSeconds(finish, start);
  const bed = (km: number, time: NaiveDateTime): Bed => {
    const margins = controls
      .filter(({ distance_km, margin_s }) => distance_km > km && margin_s !== null)
      // What is missed anyway keeps nobody awake.
      .flatMap(({ margin_s }) => (margin_s! >= 0 ? [margin_s!] : []));
    const isUnusual =
      diffSeconds(time, start) < Math.min(MIN_AFTER_START_S, rideS / 2) ||
      diffSeconds(finish, time) < Math.min(MIN_BEFORE_FINISH_S, rideS / 3);
    return { km, time, isUnusual, spareS: Math.min(...margins) };
  };
  const quarters = Math.ceil(rideS / QUARTER_S);
  return [
    ...controls.slice(0, -1).map(({ distance_km, depart_dt }) => bed(distance_km, parseIso(depart_dt))),
    ...Array.from({ length: quarters }, (_, i): Bed => {
      const time = addSeconds(start, i * QUARTER_S);
      return { ...bed(kmAtTime(knots, time), time), isOnTheWay: true };
    }),
  ];
}
