import { type BrevetLimits, brevetLimits, usualHours } from '../engine/brevetLimits.ts';
import { type ClockChange, onTheWall, timesShown } from '../engine/clockChange.ts';
import type { GivenCutoff } from '../engine/event.ts';
import { addSeconds, iso, minuteOfDay, type NaiveDateTime } from '../engine/wallClock.ts';
import type { RacePlanUi } from '../racePlanUi.ts';
import { controlName, numberIn } from './answers.ts';

const HOUR_US = 3_600_000_000;
const DAY_US = 24 * HOUR_US;
const MINUTE_US = 60_000_000;

/** Controls so near to each other may well share their times. */
const ONE_PLACE_KM = 5;

/**
 * The controls in the order in which they were typed. Only their clock times are known: along the way, each comes after
 * the one before. Those of the start lie around the start and say nothing about the others.
 */
export function cutoffsOf(
  { controls }: RacePlanUi,
  start: NaiveDateTime,
  change: ClockChange | null,
): GivenCutoff[] {
  const cutoffs = controls.map((row, i) => ({
    row,
    km: numberIn(row.km),
    cutoff: { label: controlName(row, i) } as GivenCutoff,
  }));
  const last = { cutoff_dt: { km: 0, time: start }, open_dt: { km: 0, time: start } };
  for (const { row, km, cutoff } of cutoffs.toSorted((a, b) => (a.km ?? 0) - (b.km ?? 0))) {
    if (km === null) continue;
    cutoff.distance_km = km;
    if (km <= 0) continue;
    for (const [key, text] of [
      ['cutoff_dt', row.hours],
      ['open_dt', row.opens],
    ] as const) {
      const minutes = minuteOfDay(text);
      if (minutes === null) continue;
      const time = timeThere(minutes, km, last[key], brevetLimits[key], change);
      last[key] = { km, time };
      cutoff[key] = iso(time);
    }
  }
  return cutoffs.flatMap(({ km, cutoff }) => (km === null ? [] : [cutoff]));
}

/** What was typed for a control and yet counts for nothing: "C2 (9h25)". */
export const notUnderstood = ({ controls }: RacePlanUi): string[] =>
  controls.flatMap((control, i) => {
    const { label, km, opens, hours } = control;
    const times = [opens, hours].filter((text) => text.trim());
    const wrong =
      numberIn(km) !== null
        ? times.filter((text) => minuteOfDay(text) === null)
        : label || km || times.length
          ? [km || 'km ?']
          : [];
    return wrong.length ? [`${controlName(control, i)} (${wrong.join(', ')})`] : [];
  });

/**
 * Of all moments at which the clock on the wall shows that time, the one that suits a brevet best: a whole day or more may
 * lie between two controls, and in the night in which the clocks go back an hour comes twice.
 */
function timeThere(
  minutes: number,
  km: number,
  last: { km: number; time: NaiveDateTime },
  limits: BrevetLimits,
  change: ClockChange | null,
): NaiveDateTime {
  const isOnePlace = km - last.km < ONE_PLACE_KM;
  const usualS = isOnePlace ? 0 : (usualHours(km, limits) - usualHours(last.km, limits)) * 3600;
  const usual = addSeconds(last.time, usualS);
  const midnight = Math.floor(onTheWall(usual, change) / DAY_US) * DAY_US;
  const times = [-1, 0, 1, 2]
    .flatMap((day) => timesShown(midnight + day * DAY_US + minutes * MINUTE_US, change))
    .filter((time) => isOnePlace || (km - last.km) / limits.fastestKmh <= (time - last.time) / HOUR_US);
  return times.reduce((a, b) => (Math.abs(b - usual) < Math.abs(a - usual) ? b : a));
}
