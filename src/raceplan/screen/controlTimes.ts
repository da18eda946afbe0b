import { byStartClock, type ClockChange } from '../engine/clockChange.ts';
import type { GivenCutoff } from '../engine/event.ts';
import { iso, minuteOfDay, type NaiveDateTime } from '../engine/wallClock.ts';
import type { RacePlanUi } from '../racePlanUi.ts';
import { controlName, numberIn } from './answers.ts';

const HOUR_US = 3_600_000_000;
const DAY_US = 24 * HOUR_US;
const MINUTE_US = 60_000_000;

/** How fast riders have to be from one control to the next, in km/h: as usual, and at the very most. */
const PACES = {
  cutoff_dt: { usual: 13.3, fastest: 25 },
  open_dt: { usual: 28, fastest: 40 },
} as const;

/** Controls so near to each other may well share their times. */
const ONE_PLACE_KM = 5;

/**
 * The checkpoints in the order in which they were typed. Only their clock times are known: along the way, each comes after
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
      const time = nextAt(minutes, last[key].time, km - last[key].km, PACES[key]);
      last[key] = { km, time };
      cutoff[key] = iso(byStartClock(time, change));
    }
  }
  return cutoffs.flatMap(({ km, cutoff }) => (km === null ? [] : [cutoff]));
}

/** What was typed for a checkpoint and yet counts for nothing: "C2 (9h25)". */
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
 * The first moment at that time of day after another one, unless nobody could ride so far until then: a whole day or more
 * may lie between two controls.
 */
function nextAt(
  minutes: number,
  after: NaiveDateTime,
  km: number,
  { usual, fastest }: { usual: number; fastest: number },
): NaiveDateTime {
  const sameDay = Math.floor(after / DAY_US) * DAY_US + minutes * MINUTE_US;
  if (km < ONE_PLACE_KM) return sameDay + Math.round((after - sameDay) / DAY_US) * DAY_US;
  const next = sameDay > after ? sameDay : sameDay + DAY_US;
  const hours = (next - after) / HOUR_US;
  if (km / hours <= fastest) return next;
  return next + Math.max(0, Math.round((km / usual - hours) / 24)) * DAY_US;
}
