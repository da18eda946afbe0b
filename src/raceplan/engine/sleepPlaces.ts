import { wholeNumber } from '../../base/figures.ts';
import { MIN_BEFORE_FINISH_S, type SleepWindow } from './nightSleep.ts';
import { atHour } from './noRideHours.ts';
import { kmAtTime, knotsOf } from './passings.ts';
import type { RideTimeline, TimelineControl } from './timeline.ts';
import { type SleepAtKm, secondsOf } from './timelineOptions.ts';
import { addSeconds, diffSeconds, type NaiveDateTime, parseIso } from './wallClock.ts';

/** Where the rider's sleep gets into the ride: near the hours that are hardest to ride, and so that no control is missed. */

/** Without a night to sleep in, riders sleep after this part of the ride: in the evening before its last hours. */
const SLEEP_AFTER = 0.75;
const SLEEPIEST_H = 3.5;
/** Nobody needs a night's sleep so soon after the start. */
const AWAKE_FOR_S = 8 * 3600;
/** But who leaves in the evening and has no other night sleeps in this one. */
const AWAKE_ALL_EVENING_S = 5 * 3600;
/** Who has slept in another night rides on from here. */
const NEARLY_HOME_S = 5 * 3600;
/** With no control so near to the best hours for sleep, riders sleep where they are. */
const FARTHEST_BED_S = 4 * 3600;
/** When there is no other place that leaves all controls in time, they ride on until one does. */
const LATEST_BED_S = 8 * 3600;
/** To be left at the tightest control, where that can be had. */
const RESERVE_S = 1800;
/** For each second that lacks of it, riders would rather sleep so many seconds farther from the best hours. */
const HURRY_COSTS = 4;
const SHORTEST_S = 1800;
const QUARTER_S = 900;

/** A place to sleep at. */
interface Bed {
  km: number;
  isOnTheWay?: true;
  /** How far it is from the best hours for sleep. */
  apartS: number;
  /** What all sleep up to here may last without a control being missed afterwards. */
  spareS: number;
}

/**
 * `timeline` is the ride without any sleep. Each night gets its part; what a night has no time for, the next ones get. The
 * last one gets all that is left, even when that costs a control.
 */
export function sleepPlaces(
  windows: readonly SleepWindow[],
  sleepS: number,
  timeline: RideTimeline,
): SleepAtKm[] {
  if (!(sleepS > 0)) return [];
  const home = addSeconds(parseIso(timeline.controls.at(-1)!.arrival_dt), sleepS);
  const middles = windows.map(middleOf);
  const early = middles.filter((middle) => diffSeconds(home, middle) >= NEARLY_HOME_S);
  const sleepyHours = [AWAKE_FOR_S, AWAKE_ALL_EVENING_S].map((awakeS) =>
    sleepiestHours(timeline, awakeS, sleepS),
  );
  const nights = [early, middles, ...sleepyHours].find(({ length }) => length) ?? [
    afterPart(timeline, SLEEP_AFTER),
  ];
  const places: SleepAtKm[] = [];
  let sleptS = 0;
  nights.forEach((middle, i) => {
    const wantedS = wholeMinutes((sleepS - sleptS) / (nights.length - i));
    const bedtime = addSeconds(middle, -sleptS - wantedS / 2);
    const isLast = i === nights.length - 1;
    const { near, far } = bedsFor(bedtime, timeline);
    const leftS = (bed: Bed) => bed.spareS - sleptS - wantedS;
    const costS = (bed: Bed) => bed.apartS + HURRY_COSTS * Math.max(0, RESERVE_S - leftS(bed));
    const bestOf = (beds: readonly Bed[]) =>
      beds.filter((bed) => leftS(bed) >= 0).sort((a, b) => costS(a) - costS(b))[0];
    const bed =
      bestOf(near) ??
      // Better by day than too late.
      (isLast ? bestOf(far) : undefined) ??
      near.reduce((a, b) => (b.spareS > a.spareS ? b : a));
    const roomS = bed.spareS - sleptS - RESERVE_S;
    const duration_s = isLast || roomS >= wantedS ? wantedS : Math.floor(roomS / QUARTER_S) * QUARTER_S;
    if (duration_s < SHORTEST_S && !isLast) return;
    sleptS += duration_s;
    places.push({ km: bed.km, duration_s, ...(bed.isOnTheWay && { isOnTheWay: true }) });
  });
  return places;
}

const wholeMinutes = (seconds: number) => wholeNumber(seconds / 60) * 60;

const middleOf = ({ start_dt, duration_s }: SleepWindow): NaiveDateTime =>
  addSeconds(parseIso(start_dt), duration_s / 2);

/** Where it doesn't get dark, or is so from the start on, the body wants to sleep all the same. */
function sleepiestHours(
  { start_dt, controls }: RideTimeline,
  awakeS: number,
  sleepS: number,
): NaiveDateTime[] {
  const from = addSeconds(parseIso(start_dt ?? ''), awakeS);
  const until = addSeconds(parseIso(controls.at(-1)!.arrival_dt), sleepS - NEARLY_HOME_S);
  const nights: NaiveDateTime[] = [];
  for (let time = atHour(from, SLEEPIEST_H); time <= until; time = addSeconds(time, 86_400))
    nights.push(time);
  return nights;
}

const afterPart = ({ start_dt, elapsed_time_s }: RideTimeline, part: number): NaiveDateTime =>
  addSeconds(parseIso(start_dt ?? ''), elapsed_time_s * part);

/** The controls and the place on the way where the rider is then, the nearest to that time first. */
function bedsFor(bedtime: NaiveDateTime, timeline: RideTimeline): { near: Bed[]; far: Bed[] } {
  const { controls } = timeline;
  const finish = parseIso(controls.at(-1)!.arrival_dt);
  const spareAfter = (km: number) =>
    Math.min(
      ...controls
        .filter(({ distance_km }) => distance_km > km)
        .map(({ margin_s }) => margin_s ?? Number.POSITIVE_INFINITY)
        // What is missed anyway keeps nobody awake.
        .filter((marginS) => marginS >= 0),
    );
  const atControls = controls.slice(0, -1).map(({ distance_km: km, depart_dt }) => {
    const apartS = Math.abs(diffSeconds(parseIso(depart_dt), bedtime));
    const isNear = apartS <= LATEST_BED_S && diffSeconds(finish, parseIso(depart_dt)) >= MIN_BEFORE_FINISH_S;
    return { km, apartS, isNear, spareS: spareAfter(km) };
  });
  const km = kmAtTime(knotsOf(timeline), bedtime);
  const here = {
    km,
    isOnTheWay: true,
    apartS: FARTHEST_BED_S,
    isNear: true,
    spareS: spareAfter(km),
  } as const;
  const beds = [...atControls, here].sort((a, b) => a.apartS - b.apartS);
  return { near: beds.filter(({ isNear }) => isNear), far: beds.filter(({ isNear }) => !isNear) };
}

/** Controls that only the sleep makes the rider miss. */
export const missedForSleep = (slept: RideTimeline, awake: RideTimeline): TimelineControl[] =>
  slept.controls.filter(({ margin_s }, i) => (margin_s ?? 0) < 0 && (awake.controls[i]?.margin_s ?? -1) >= 0);

/** The sleeps made longer or shorter, each in proportion, to so much together. */
export function longerSleep(places: readonly SleepAtKm[], sleepS: number): SleepAtKm[] {
  const nowS = secondsOf(places);
  return places.map((place) => ({ ...place, duration_s: wholeMinutes((place.duration_s * sleepS) / nowS) }));
}
