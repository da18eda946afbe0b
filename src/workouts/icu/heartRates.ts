import { clamp, wholeNumber } from '../../base/figures.ts';
import { type Answer, asRecord, numberOr0, records } from '../../phone/answers.ts';

/** The athlete's heart rates according to intervals.icu, in beats per minute. */

export interface HrBand {
  start: number;
  end: number;
}

/** Unknown values are left out. */
export interface AthleteHeart {
  /** The upper bound of each zone, with the lowest first. */
  zones: readonly number[];
  lthr?: number;
  maxHr?: number;
}

const RUNS = ['Run', 'VirtualRun', 'TrailRun'];

/** Takes the athlete's settings for the sport, or the first ones that have zones. */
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

/** Returns null when the athlete has no zones. */
export function resolveZoneBand(zone: number | undefined, zones: readonly number[]): HrBand | null {
  if (!zones.length) return null;
  const number = clamp(Math.trunc(zone ?? 1), 1, zones.length);
  const start = number > 1 ? Math.trunc(zones[number - 2]!) + 1 : 0;
  return { start, end: Math.trunc(zones[number - 1]!) };
}

/** Returns the steps, including those in repeats. Each step with a zone also gets a band in beats per minute. */
export function resolveZonesIntoHr(steps: readonly Answer[], zones: readonly number[]): Answer[] {
  return steps.map((step) => {
    const hr = asRecord(step.hr);
    const isZone = hr.units === 'hr_zone' && !step._hr;
    const resolved = isZone ? resolveZoneBand(numberOr0(hr.value ?? 1), zones) : null;
    return {
      ...step,
      ...(resolved && { _hr: resolved }),
      ...(Array.isArray(step.steps) && { steps: resolveZonesIntoHr(records(step.steps), zones) }),
    };
  });
}

/** Converts a heart rate to another maximum, so that it keeps its share of the range from rest to maximum. */
export function karvonenRescale(hr: number, sourceMax: number, watchMax: number, rest: number): number {
  const reserve = sourceMax - rest;
  return wholeNumber(reserve > 0 ? rest + ((hr - rest) / reserve) * (watchMax - rest) : hr);
}
