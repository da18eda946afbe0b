import { angleDiff } from '../../base/geodesy.ts';

export type WindRelation = 'headwind' | 'crosswind' | 'tailwind';

/** How a wind from that direction meets a rider with that heading. */
export function windRelation(windDirDeg: number, headingDeg: number): WindRelation {
  const apart = angleDiff(windDirDeg, headingDeg);
  return apart < 60 ? 'headwind' : apart > 120 ? 'tailwind' : 'crosswind';
}

export const WIND_COLOURS: Readonly<Record<WindRelation, string>> = {
  headwind: '#d6453f',
  crosswind: '#e0912f',
  tailwind: '#2e9e6b',
};

const HEADWIND_SLOWS = 0.5;
const TAILWIND_HELPS = 0.3;
/**
 * The largest share of the speed that wind costs. Near the road it is weaker than in
 * the forecast, and riders bend down.
 */
const MOST_SLOWED = 0.4;
/** A change of speed below this, in km/h, isn't felt. */
const LEAST_WIND_KMH = 0.05;
const SLOWEST_KMH = 4;
/** The largest factor by which a tailwind makes a rider faster. */
const MOST_TAILWIND = 1.5;

/** How much a headwind changes a speed on the flat. `headKmh` is below 0 for a tailwind. */
export function windDeltaKmh(headKmh: number, flatKmh: number): number {
  const delta =
    headKmh > 0 ? -Math.min(HEADWIND_SLOWS * headKmh, MOST_SLOWED * flatKmh) : -TAILWIND_HELPS * headKmh;
  return Math.abs(delta) > LEAST_WIND_KMH ? delta : 0;
}

/** Applies that change to a speed without wind. */
export const speedInWind = (calmKmh: number, deltaKmh: number): number =>
  Math.abs(deltaKmh) > LEAST_WIND_KMH
    ? Math.max(Math.min(SLOWEST_KMH, calmKmh), Math.min(calmKmh + deltaKmh, MOST_TAILWIND * calmKmh))
    : calmKmh;
