import { type BrevetLimits, brevetLimits, usualHours } from '../engine/brevetLimits.ts';
import type { GivenCutoff } from '../engine/event.ts';
import type { RideClock } from '../engine/rideClock.ts';
import { addSeconds, DAY_MIN, diffSeconds, minuteOfDay, type NaiveDateTime } from '../engine/wallClock.ts';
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

/** "18:00" is a time of day. More than a day means hours since the start: "60:00". Null for "24:00", which may be either. */
export function typedLimit(text: string): TypedLimit | null {
  const clock = minuteOfDay(text);
  if (clock !== null) return { minutes: clock, isSinceStart: false };
  const [, hours, rest] = /^(\d{2,3}):([0-5]\d)$/.exec(text.trim()) ?? [];
  const minutes = Number(hours) * 60 + Number(rest);
  return minutes > DAY_MIN ? { minutes, isSinceStart: true } : null;
}

/**
 * The controls in the order in which they were typed. Most limits are only a time of day. Their day follows from the control
 * before them on the route. Limits at the start itself say nothing about the others.
 */
export function cutoffsOf({ controls }: RacePlanUi, start: NaiveDateTime, clock: RideClock): GivenCutoff[] {
  const cutoffs = controls.flatMap((row, i) => {
    const km = numberIn(row.km);
    const cutoff: GivenCutoff = { label: controlName(row, i), distance_km: km };
    return km === null ? [] : [{ row, km, cutoff }];
  });
  const onTheWay = cutoffs.filter(({ km }) => km > 0).toSorted((a, b) => a.km - b.km);
  for (const [key, column] of [
    ['cutoff_dt', 'hours'],
    ['open_dt', 'opens'],
  ] as const) {
    const limits = onTheWay.flatMap(({ row, km, cutoff }) => {
      const typed = typedLimit(row[column]);
      return typed ? [{ km, cutoff, ...typed }] : [];
    });
    const limitOf = (before: Limit, limit: TypedLimit & { km: number }): Limit =>
      limit.isSinceStart
        ? { km: limit.km, time: addSeconds(start, limit.minutes * 60), apartS: 0 }
        : limitAfter(before, limit, brevetLimits[key], clock);
    let last: Limit = { km: 0, time: start, apartS: 0 };
    for (const [i, limit] of limits.entries()) {
      const found = limitOf(last, limit);
      limit.cutoff[key] = clock.text(found.time);
      const next = limits[i + 1];
      const apartS = (from: Limit) => (next ? limitOf(from, next).apartS : 0);
      // A wrong limit says nothing about those after it.
      if (found.apartS + apartS(found) <= apartS(last) + ODD_S) last = found;
    }
  }
  return cutoffs.map(({ cutoff }) => cutoff);
}

/** What was typed for a control but can't be used: "C2 (9h25)". */
export const notUnderstood = ({ controls }: RacePlanUi): string[] =>
  controls.flatMap((control, i) => {
    const { label, km, opens, hours } = control;
    const times = [opens, hours].filter((text) => text.trim());
    const wrong =
      numberIn(km) !== null
        ? times.filter((text) => !typedLimit(text))
        : label || km || times.length
          ? [km || 'km ?']
          : [];
    return wrong.length ? [`${controlName(control, i)} (${wrong.join(', ')})`] : [];
  });

/**
 * Of all moments at which local clocks show that time, returns the one that fits a brevet best. Two controls may be a day or
 * more apart, and an hour comes twice in the night when the clocks go back.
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
