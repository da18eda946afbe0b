/*
 * Divides a ride into days at its long rests and puts the result into words. `analyzeDays` first
 * picks the rests that are long enough for a night, in route order, and finds beds near each. The
 * days are the gaps between those nights, and the number of days gives the places where equally
 * long ones would end. The text comes last, as it compares each night with its even place. Beds
 * are the shelters of a resupply analysis; without one, the nights are still listed, with no beds
 * and no warning about them.
 */
import { written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { counted } from '../../base/plurals.ts';
import { fmtDur } from './durationText.ts';
import { attempt, type Outcome, refusal } from './outcome.ts';
import type { ResupplyAnalysis, ResupplyPoi } from './resupply.ts';
import { rideClock, secondsBetween } from './rideClock.ts';
import { roundHalfEven } from './rounding.ts';
import { type Sleep, sleepsOf } from './sleeps.ts';
import type { RideTimeline } from './timeline.ts';
import { diffSeconds, fields, hhmm, parseIso19, weekdayName } from './wallClock.ts';

/** A long ride, divided into days by its rests. */
export interface DaysReport {
  nights: NightRest[];
  /** One more than the nights. */
  days: DayLeg[];
  /** Where the days would end if all were equally long. */
  even_km: number[];
  /**
   * Lines about beds start with three spaces, as they belong to the night above them.
   */
  lines: string[];
  /** The lines that say that something is missing. */
  warnings: string[];
}

export interface NightRest {
  n: number;
  km: number;
  start: string;
  end: string;
  hours: number;
  source: string;
  /** The nearest beds, up to three. */
  sleep_at: BedOption[];
  n_beds: number;
  /** Beds are known, but none within reach. */
  no_bed: boolean;
}

export interface BedOption {
  name: string | null;
  km: number;
  /** Distance after the rest; below 0 when the bed comes before it. */
  offset_km: number;
  kind: string | null;
}

/**
 * A leg starts when the rest before it ends, and ends when the next rest starts, so the rests
 * themselves belong to no day.
 */
export interface DayLeg {
  day: number;
  from_km: number;
  to_km: number;
  km: number;
  start: string | null;
  end: string;
}

export interface DaysRequest {
  timeline?: RideTimeline;
  pois?: ResupplyAnalysis | null;
  /** How far from a rest a bed may be, along the route. */
  reach_km?: number;
}

const REACH_KM = 20;
/** A smaller difference from equally long days isn't mentioned. */
const NEARLY_EVEN_KM = 5;
/** A shorter rest isn't a night. */
const LEAST_NIGHT_S = 7200;

/**
 * A reach of 0 falls back to the default, like a missing one.
 */
export const daysFromBody = ({ timeline, pois, reach_km }: DaysRequest): Outcome<DaysReport> =>
  attempt(() => (timeline ? analyzeDays(timeline, pois, reach_km || REACH_KM) : refusal("'timeline'")));

export function analyzeDays(
  timeline: RideTimeline,
  pois?: ResupplyAnalysis | null,
  reachKm = REACH_KM,
): Outcome<DaysReport> {
  const { distance_km, start_dt, finish_eta_dt } = timeline;
  if (!timeline.controls.length || !(distance_km > 0)) return refusal('no timeline');
  const { text } = rideClock(timeline);
  const beds = pois?.categories.shelter?.pois ?? [];
  const nights = nightRests(timeline).map((rest, i): NightRest => {
    const near = bedsNear(beds, rest.km, reachKm);
    return {
      n: i + 1,
      km: roundHalfEven(rest.km, 1),
      start: text(rest.start),
      end: text(rest.end),
      hours: roundHalfEven(diffSeconds(rest.end, rest.start) / 3600, 1),
      source: rest.control === undefined ? 'no-ride hours' : `planned sleep at ${rest.control}`,
      sleep_at: near.slice(0, 3),
      n_beds: near.length,
      no_bed: beds.length > 0 && !near.length,
    };
  });
  const days = Array.from({ length: nights.length + 1 }, (_, i): DayLeg => {
    // There is no night before the first day or after the last, so the start and the finish of the
    // ride stand in. One night at km 300 of 600 gives days from 0 to 300 and from 300 to 600.
    const [before, after] = [nights[i - 1], nights[i]];
    const [from, to] = [before?.km ?? 0, after?.km ?? distance_km];
    return {
      day: i + 1,
      from_km: roundHalfEven(from, 1),
      to_km: roundHalfEven(to, 1),
      km: roundHalfEven(to - from, 1),
      start: before?.end ?? start_dt,
      end: after?.start ?? finish_eta_dt,
    };
  });
  // Two nights make three days, so 600 km would be split at km 200 and 400.
  const even_km = nights.map((_, i) => roundHalfEven((distance_km * (i + 1)) / days.length, 1));
  const warnings: string[] = [];
  const lines = nights.flatMap((night, i) => {
    const [bed] = night.sleep_at;
    const nowhere = night.no_bed ? [noBedLine(night, reachKm)] : [];
    // The same line goes into both lists, so a caller can show the warnings alone.
    warnings.push(...nowhere);
    return [nightLine(night, even_km[i]!), ...nowhere, ...(bed ? [bedLine(bed, night.n_beds, reachKm)] : [])];
  });
  // Without a night, nothing is said about short sleep, even if the ride usually needs some.
  const short = nights.length ? shortSleep(timeline) : [];
  return {
    ok: true,
    nights,
    days,
    even_km,
    lines: [...lines, ...short],
    warnings: [...warnings, ...short],
  };
}

/** In route order. */
const nightRests = (timeline: RideTimeline): Sleep[] =>
  sleepsOf(timeline)
    .filter(({ start, end }) => diffSeconds(end, start) >= LEAST_NIGHT_S)
    .sort((a, b) => a.km - b.km);

/** A place is listed once for each time that the route passes it. */
const isSamePlace = (a: ResupplyPoi, b: ResupplyPoi): boolean =>
  a === b || (a.name === b.name && a.lat === b.lat && a.lon === b.lon);

/**
 * Sorting comes before dropping repeats, so the pass nearest to the rest is the one that stays:
 * for a rest at km 300, a hotel passed at km 285 and 318 is listed at 285. The first filter makes
 * a new array, so the sort leaves the order of the caller's list alone.
 */
function bedsNear(beds: readonly ResupplyPoi[], km: number, reachKm: number): BedOption[] {
  const apart = (bed: { km: number }) => Math.abs(bed.km - km);
  return beds
    .filter((bed) => apart(bed) <= reachKm)
    .sort((a, b) => apart(a) - apart(b))
    .filter((bed, i, sorted) => sorted.findIndex((other) => isSamePlace(bed, other)) === i)
    .map((bed) => ({
      name: bed.name || null,
      km: bed.km,
      offset_km: roundHalfEven(bed.km - km, 1),
      kind: bed.kind || bed.subtype || null,
    }));
}

/**
 * The weekday is that of the start of the rest. With an even place at km 300, a rest at km 304
 * gets no second sentence, but one at km 305 does.
 */
function nightLine({ km, start, end }: NightRest, evenKm: number): string {
  const [from = 0, to = 0] = [start, end].map(parseIso19);
  const length = fmtDur(secondsBetween(start, end));
  const clock = `${weekdayName(fields(from).weekday)} ${hhmm(from)}–${hhmm(to)} (${length})`;
  const [at, even] = [written(km), written(evenKm)];
  return (
    either(`Sleep ${clock} at km ${at}.`, `Sommeil ${clock} au km ${at}.`) +
    (Math.abs(km - evenKm) < NEARLY_EVEN_KM
      ? ''
      : either(
          ` For equally long days, it would be at km ${even}.`,
          ` Avec des étapes de même longueur, ce serait au km ${even}.`,
        ))
  );
}

const noBedLine = ({ km }: NightRest, reachKm: number): string =>
  either(
    `   No bed on the route within ${written(reachKm)} km of km ${written(km)}: plan to sleep outdoors, or elsewhere.`,
    `   Aucun hébergement sur l’itinéraire à moins de ${written(reachKm)} km du km ${written(km)} : prévoyez de dormir dehors, ou ailleurs.`,
  );

function bedLine({ name, kind, km, offset_km }: BedOption, inAll: number, reachKm: number): string {
  const awayKm = written(Math.abs(offset_km));
  // This compares the written text, so a distance that is written as 0 reads "right there" and not
  // "0 km before".
  const where =
    awayKm === '0'
      ? either('right there', 'sur place')
      : offset_km > 0
        ? either(`${awayKm} km farther on`, `${awayKm} km plus loin`)
        : either(`${awayKm} km before`, `${awayKm} km avant`);
  const bed = [name ?? kind, where].filter(Boolean).join(', ');
  const all = counted(inAll, 'bed', 'hébergement');
  const reach = either(
    ` ${all} within ${written(reachKm)} km.`,
    ` ${all} à moins de ${written(reachKm)} km.`,
  );
  // With a single bed, the count would only repeat what the line already says.
  return (
    either(
      `   Nearest bed: ${bed} (km ${written(km)}).`,
      `   Hébergement le plus proche : ${bed} (km ${written(km)}).`,
    ) + (inAll > 1 ? reach : '')
  );
}

/** Compares all sleep with the usual amount, including sleeps that are too short to be a night. */
function shortSleep({ sleep_time_s: sleptS, sleep_suggested_s: usualS }: RideTimeline): string[] {
  // Of a usual 5 hours, 3.75 are enough: 3 hours of sleep give a line, 4 don't. A usual amount of
  // 0 gives none.
  if (sleptS >= 0.75 * usualS) return [];
  const [slept, usual] = [fmtDur(sleptS), fmtDur(usualS)];
  return [
    either(
      `${slept} of sleep is less than the ~${usual} that a ride this long usually needs.`,
      `${slept} de sommeil, c’est moins que les ~${usual} habituelles sur un itinéraire aussi long.`,
    ),
  ];
}
