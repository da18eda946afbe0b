import { wholeNumber } from '../../base/figures.ts';
import {
  MIN_AFTER_START_S,
  MIN_BEFORE_FINISH_S,
  NEARLY_HOME_S,
  type SleepPlan,
  type SleepWindow,
} from './nightSleep.ts';
import { atHour } from './noRideHours.ts';
import { kmAtTime, knotsOf } from './passings.ts';
import type { RideTimeline, TimelineControl } from './timeline.ts';
import { type SleepAtKm, secondsOf } from './timelineOptions.ts';
import { addSeconds, diffSeconds, type NaiveDateTime, parseIso } from './wallClock.ts';

/** Where the rider's sleep gets into the ride: near the hours that are hardest to ride, and so that no control is missed. */

const SLEEPIEST_H = 3.5;
/** Nobody needs a night's sleep so soon after the start. */
const AWAKE_FOR_S = 8 * 3600;
/** But who leaves in the evening and has no other night sleeps in this one. */
const AWAKE_ALL_EVENING_S = 5 * 3600;
/** Riders would rather sleep at a control so far from the best hours than on the way. */
const ON_THE_WAY_COSTS_S = 4 * 3600;
/** The same for a night in which they would rather ride on. */
const OTHER_NIGHT_COSTS_S = 5 * 3600;
/** And so many seconds farther from the best hours than one second in daylight. */
const LIGHT_COSTS = 4;
/** When there is no other place that leaves all controls in time, they ride on until one does. */
const LATEST_BED_S = 8 * 3600;
/** To be left at the tightest control, where that can be had. */
const RESERVE_S = 1800;
/** For each second that lacks of it, riders would rather sleep so many seconds farther from the best hours. */
const HURRY_COSTS = 4;
/** The same for each second that a night is shorter than its part. */
const SHORT_COSTS = 2;
const SHORTEST_S = 1800;
const QUARTER_S = 900;

/** Nobody lies down right after the start or before the finish, unless all other places cost a control. */
const UNUSUAL_COSTS_S = 7 * 24 * 3600;

/** A place to sleep at. */
interface Bed {
  km: number;
  isOnTheWay?: true;
  isUnusual: boolean;
  /** When the rider gets there without any sleep, and is ready for it. */
  time: NaiveDateTime;
  /** What all sleep up to here may last without a control being missed afterwards. */
  spareS: number;
}

/** The best hours for sleep are around the middle. */
interface Night {
  middle: NaiveDateTime;
  /** Where it gets dark. */
  dark?: readonly [dusk: NaiveDateTime, dawn: NaiveDateTime];
  isOther?: true;
}

/**
 * `timeline` is the ride without any sleep. Each night gets its part; what a night has no time for, the next ones get. The
 * last one gets all that is left, even when that costs a control.
 */
export function sleepPlaces(
  { windows, others = [] }: Pick<SleepPlan, 'windows' | 'others'>,
  sleepS: number,
  timeline: RideTimeline,
): SleepAtKm[] {
  if (!(sleepS > 0)) return [];
  const nights = nightsFor(windows, sleepS, timeline);
  const otherNights = others.map((window): Night => ({ ...nightOf(window), isOther: true }));
  const beds = bedsOn(timeline);
  const places: SleepAtKm[] = [];
  let sleptS = 0;
  nights.forEach((night, i) => {
    const isLast = i === nights.length - 1;
    const wantedS = wholeMinutes((sleepS - sleptS) / (nights.length - i));
    const choices = beds
      .filter(({ km }) => km >= (places.at(-1)?.km ?? 0))
      .flatMap((bed) =>
        (isLast ? [night, ...otherNights] : [night]).map((at) =>
          choiceOf(bed, at, { sleptS, wantedS, isLast }),
        ),
      );
    const near = choices.filter(({ costS, apartS }) => apartS <= LATEST_BED_S && costS < UNUSUAL_COSTS_S);
    const inTime = (isLast ? choices : near).filter(
      ({ leftS, place }) => leftS >= 0 && (isLast || place.duration_s >= SHORTEST_S),
    );
    // What costs a control anyway costs as few as can be.
    const lateAnyway = isLast ? (near.length ? near : choices) : [];
    const mostLeftS = Math.max(...lateAnyway.map(({ leftS }) => leftS));
    const best = least(inTime) ?? least(lateAnyway.filter(({ leftS }) => leftS === mostLeftS));
    if (!best) return;
    sleptS += best.place.duration_s;
    places.push(best.place);
  });
  return places;
}

/** What it means to spend that night there. Only the last one may cost a control. */
function choiceOf(
  { km, isOnTheWay, isUnusual, time, spareS }: Bed,
  night: Night,
  { sleptS, wantedS, isLast }: { sleptS: number; wantedS: number; isLast: boolean },
) {
  const roomS = spareS - sleptS - RESERVE_S;
  const duration_s = isLast || roomS >= wantedS ? wantedS : Math.floor(roomS / QUARTER_S) * QUARTER_S;
  const place: SleepAtKm = { km, duration_s, ...(isOnTheWay && { isOnTheWay }) };
  const from = addSeconds(time, sleptS);
  const apartS = Math.abs(diffSeconds(addSeconds(from, duration_s / 2), night.middle));
  const leftS = spareS - sleptS - duration_s;
  const costS =
    apartS +
    (isOnTheWay ? ON_THE_WAY_COSTS_S : 0) +
    (isUnusual ? UNUSUAL_COSTS_S : 0) +
    (night.isOther ? OTHER_NIGHT_COSTS_S : 0) +
    LIGHT_COSTS * lightS(from, duration_s, night) +
    HURRY_COSTS * Math.max(0, RESERVE_S - leftS) +
    SHORT_COSTS * (wantedS - duration_s);
  return { place, apartS, leftS, costS };
}

const least = <Choice extends { costS: number }>(choices: readonly Choice[]): Choice | undefined =>
  choices.length ? choices.reduce((a, b) => (b.costS < a.costS ? b : a)) : undefined;

const wholeMinutes = (seconds: number) => wholeNumber(seconds / 60) * 60;

/** How much of a sleep is in daylight. */
function lightS(from: NaiveDateTime, lengthS: number, { dark }: Night): number {
  if (!dark) return 0;
  const to = addSeconds(from, lengthS);
  return lengthS - Math.max(0, diffSeconds(Math.min(to, dark[1]), Math.max(from, dark[0])));
}

const nightOf = ({ start_dt, duration_s, dusk_dt, dawn_dt }: SleepWindow): Night => ({
  middle: addSeconds(parseIso(start_dt), duration_s / 2),
  dark: [parseIso(dusk_dt), parseIso(dawn_dt)],
});

function nightsFor(windows: readonly SleepWindow[], sleepS: number, timeline: RideTimeline): Night[] {
  const home = addSeconds(parseIso(timeline.controls.at(-1)!.arrival_dt), sleepS);
  // Where it doesn't get dark, or is so from the start on, the body wants to sleep all the same.
  const sleepy = [AWAKE_FOR_S, AWAKE_ALL_EVENING_S].map((awakeS) => sleepiestHours(timeline, awakeS, home));
  return (
    [windows.map(nightOf), ...sleepy].find(({ length }) => length) ?? [
      // The night begins after the ride: as late as can be.
      { middle: atHour(home, SLEEPIEST_H) },
    ]
  );
}

function sleepiestHours({ start_dt }: RideTimeline, awakeS: number, home: NaiveDateTime): Night[] {
  const from = addSeconds(parseIso(start_dt ?? ''), awakeS);
  const until = addSeconds(home, -NEARLY_HOME_S);
  const nights: Night[] = [];
  for (let middle = atHour(from, SLEEPIEST_H); middle <= until; middle = addSeconds(middle, 86_400))
    nights.push({ middle });
  return nights;
}

/** The controls, and places on the way every quarter of an hour. */
function bedsOn(timeline: RideTimeline): Bed[] {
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

/** Controls that only the sleep makes the rider miss. */
export const missedForSleep = (slept: RideTimeline, awake: RideTimeline): TimelineControl[] =>
  slept.controls.filter(({ margin_s }, i) => (margin_s ?? 0) < 0 && (awake.controls[i]?.margin_s ?? -1) >= 0);

/** The sleeps made longer or shorter, each in proportion, to so much together. */
export function longerSleep(places: readonly SleepAtKm[], sleepS: number): SleepAtKm[] {
  const nowS = secondsOf(places);
  return places.map((place) => ({ ...place, duration_s: wholeMinutes((place.duration_s * sleepS) / nowS) }));
}
