import { wholeNumber } from '../../base/figures.ts';
import { type Answer, asRecord, numberOr0, records } from '../../phone/answers.ts';

/** Heart rates of intervals.icu, as the watch would call them: it knows another maximum than the athlete's record. */

/** Beats a minute; a value that nobody knows is left out. */
export interface HrBand {
  start: number;
  end: number;
  /** The start is the watch's own resting heart rate, and needs no change of scale. */
  startIsWatchRest: boolean;
}

export interface AthleteHeart {
  /** The upper bound of each zone, the lowest first. */
  zones: readonly number[];
  lthr?: number;
  maxHr?: number;
}

const RUNS = ['Run', 'VirtualRun', 'TrailRun'];

/** From the athlete's settings for the sport, or the first ones that tell zones. */
export function heartFor(sport: string | undefined, sportSettings: unknown): AthleteHeart {
  const groups = records(sportSettings).filter(
    ({ hr_zones }) => Array.isArray(hr_zones) && hr_zones.length > 0,
  );
  const types = sport ? [sport] : RUNS;
  const fits = (group: Answer) =>
    Array.isArray(group.types) && group.types.some((type) => types.includes(type));
  const group = groups.find(fits) ?? groups[0];
  return {
    zones: ((group?.hr_zones ?? []) as unknown[]).map(numberOr0),
    lthr: numberOr0(group?.lthr) || undefined,
    maxHr: numberOr0(group?.max_hr) || undefined,
  };
}

/** None when the athlete has no zones. */
export function resolveZoneBand(
  zone: number | undefined,
  { zones, lthr, maxHr }: AthleteHeart,
  watchRest?: number,
): HrBand | null {
  if (!zones.length) return null;
  const number = Math.min(Math.max(Math.trunc(zone ?? 1), 1), zones.length);
  const end = Math.trunc(zones[number - 1]!);
  if (number > 1) return { start: Math.trunc(zones[number - 2]!) + 1, end, startIsWatchRest: false };
  if (watchRest) return { start: watchRest, end, startIsWatchRest: true };
  const lowest = lthr ? lthr * 0.68 : maxHr ? maxHr * 0.6 : Math.max(0, end - 30);
  return { start: wholeNumber(lowest), end, startIsWatchRest: false };
}

/** The steps, in repeats too, with a band in beats for each that names a zone. */
export function resolveZonesIntoHr(
  steps: readonly Answer[],
  heart: AthleteHeart,
  watchRest?: number,
): Answer[] {
  return steps.map((step) => {
    const hr = asRecord(step.hr);
    const isZone = hr.units === 'hr_zone' && !step._hr;
    const resolved = isZone ? resolveZoneBand(numberOr0(hr.value ?? 1), heart, watchRest) : null;
    return {
      ...step,
      ...(resolved && { _hr: resolved }),
      ...(Array.isArray(step.steps) && { steps: resolveZonesIntoHr(records(step.steps), heart, watchRest) }),
    };
  });
}

/** The same share of the way from rest to maximum, on the watch's scale. */
export function karvonenRescale(hr: number, sourceMax: number, watchMax: number, rest: number): number {
  const reserve = sourceMax - rest;
  return wholeNumber(reserve > 0 ? rest + ((hr - rest) / reserve) * (watchMax - rest) : hr);
}
