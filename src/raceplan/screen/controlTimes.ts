import { sumOf } from '../../base/lists.ts';
import { type BrevetLimits, brevetLimits, usualHours } from '../engine/brevetLimits.ts';
import type { GivenCutoff } from '../engine/event.ts';
import type { RideClock } from '../engine/rideClock.ts';
import { typedTime } from '../engine/roadbookValues.ts';
import { addSeconds, DAY_MIN, diffSeconds, type NaiveDateTime } from '../engine/wallClock.ts';
import type { RacePlanUi } from '../racePlanUi.ts';
import { controlName, numberIn } from './answers.ts';

/** Controls this close together may share their times. */
const ONE_PLACE_KM = 5;

/** A limit counts as wrong if the next one would fit better without it by more than this. */
const ODD_S = 4 * 3600;

/** When a control opens or closes, and how far that is from the usual time. */
interface Limit {
  km: number;
  time: NaiveDateTime;
  apartS: number;
}

/** A limit as it was typed, in minutes after midnight or after the start. */
interface TypedLimit {
  minutes: number;
  isSinceStart: boolean;
}

/**
 * "18:00" is a time of day. More than a day means hours since the start: "60:00".
 * Null for "24:00", which may be either.
 */
export function typedLimit(text: string): TypedLimit | null {
  const minutes = typedTime(text);
  return minutes === null || minutes === DAY_MIN ? null : { minutes, isSinceStart: minutes > DAY_MIN };
}

interface GivenLimit extends TypedLimit {
  km: number;
  cutoff: GivenCutoff;
}

/**
 * The controls in the order in which they were typed. Most limits are only a time of day. Their day follows from the
 * control before them on the route. Limits at the start itself say nothing about the others.
 */
export function cutoffsOf({ controls }: RacePlanUi, start: NaiveDateTime, clock: RideClock): GivenCutoff[] {
  const cutoffs = controls.flatMap((row, i) => {
    const km = numberIn(row.km);
    const cutoff: GivenCutoff = { label: controlName(row, i), distance_km: km };
    return km === null ? [] : [{ row, km, cutoff }];
  });
  const onTheWay = cutoffs.filter(({ km }) => km > 0).toSorted((a, b) => a.km - b.km);
  const limitsIn = (column: 'hours' | 'opens'): GivenLimit[] =>
    onTheWay.flatMap(({ row, km, cutoff }) => {
      const typed = typedLimit(row[column]);
      return typed ? [{ km, cutoff, ...typed }] : [];
    });
  const [closings, openings] = [limitsIn('hours'), limitsIn('opens')];
  const hasHours = [...closings, ...openings].some(({ isSinceStart }) => isSinceStart);
  for (const [key, limits] of [
    ['cutoff_dt', closings],
    ['open_dt', openings],
  ] as const) {
    const rules = brevetLimits[key];
    const times = timesOf(limits, start, rules, clock);
    const sinceStart = limits.map(({ minutes }) => addSeconds(start, minutes * 60));
    const isAllHours = hasHours && areHours(limits, { times, sinceStart }, start, rules);
    for (const [i, { cutoff }] of limits.entries())
      cutoff[key] = clock.text((isAllHours ? sinceStart : times)[i]!);
  }
  return cutoffs.map(({ cutoff }) => cutoff);
}

/** When each control opens or closes, if what looks like a time of day is one. */
function timesOf(
  limits: readonly GivenLimit[],
  start: NaiveDateTime,
  rules: BrevetLimits,
  clock: RideClock,
): NaiveDateTime[] {
  const limitOf = (before: Limit, limit: GivenLimit): Limit =>
    limit.isSinceStart
      ? { km: limit.km, time: addSeconds(start, limit.minutes * 60), apartS: 0 }
      : limitAfter(before, limit, rules, clock);
  let last: Limit = { km: 0, time: start, apartS: 0 };
  return limits.map((limit, i) => {
    const found = limitOf(last, limit);
    const next = limits[i + 1];
    const apartS = (from: Limit) => (next ? limitOf(from, next).apartS : 0);
    // A wrong limit says nothing about those after it.
    if (found.apartS + apartS(found) <= apartS(last) + ODD_S) last = found;
    return found.time;
  });
}

/**
 * Of all moments at which local clocks show that time, returns the one that fits a brevet best. Two controls may be a
 * day or more apart, and an hour comes twice in the night when the clocks go back.
 */
function limitAfter(
  last: Limit,
  { km, minutes }: { km: number; minutes: number },
  limits: BrevetLimits,
  { timesAt }: RideClock,
): Limit {
  const isOnePlace = km - last.km < ONE_PLACE_KM;
  const usualS = isOnePlace ? 0 : (usualHours(km, limits) - usualHours(last.km, limits)) * 3600;
  const usual = addSeconds(last.time, usualS);
  const apart = (time: NaiveDateTime) => Math.abs(diffSeconds(time, usual));
  const isTooSoon = (time: NaiveDateTime) =>
    limits.fastestKmh !== null && (km - last.km) / limits.fastestKmh > diffSeconds(time, last.time) / 3600;
  const time = timesAt(minutes / 60, usual)
    .filter((time) => isOnePlace || !isTooSoon(time))
    .reduce((a, b) => (apart(b) < apart(a) ? b : a));
  return { km, time, apartS: apart(time) };
}

/**
 * Whether "10:00" means hours since the start, too, as in an organiser's list that ends with "40:00". The hours then
 * rise from control to control, and suit the ride's own pace better than times of day.
 */
function areHours(
  limits: readonly GivenLimit[],
  { times, sinceStart }: Record<'times' | 'sinceStart', readonly NaiveDateTime[]>,
  start: NaiveDateTime,
  rules: BrevetLimits,
): boolean {
  const sure = limits.findLast(({ isSinceStart }) => isSinceStart);
  const pace = sure ? sure.minutes / 60 / usualHours(sure.km, rules) : 1;
  const apartS = (moments: readonly NaiveDateTime[]) =>
    sumOf(
      moments.map((time, i) =>
        Math.abs(diffSeconds(time, start) - usualHours(limits[i]!.km, rules) * pace * 3600),
      ),
    );
  const isRising = limits.every(({ minutes }, i) => minutes >= (limits[i - 1]?.minutes ?? 0));
  return isRising && apartS(sinceStart) < apartS(times);
}
