import { roundHalfEven } from './rounding.ts';
import { speedInWind } from './wind.ts';

/** Where a rider stands on the pace curve. */
export interface SpeedProfile {
  /** On a flat road. */
  base_speed_kmh: number;
  confidence: Confidence;
  model_source: 'personal' | 'generic' | 'physics';
  n_recent_rides: number;
}

export type Confidence = 'low' | 'medium' | 'high';

/** What a route asks of the rider between two controls. */
export type LegFigures = readonly [distanceKm: number, ascentM: number, descentM: number];

export interface LegEstimate {
  moving_time_s: number;
  avg_speed_kmh: number;
  confidence: Confidence;
  model_source: SpeedProfile['model_source'] | 'placeholder';
}

const CURVE_DIVISOR = 300;
const CURVE_EXPONENT = 1.2;
const PLACEHOLDER_KMH = 15;
/** Nobody rides so slowly. Walkers need an hour more for so many metres of ascent. */
const FASTEST_WALK_KMH = 8;
const WALKED_UP_M = 600;
/** On a path too steep for that speed, this part of the time is the climb's. */
const MOST_CLIMBING = 0.9;

/** Metres of ascent in 100 km. */
export const climbDensity = (distanceKm: number, ascentM: number | null | undefined): number =>
  distanceKm > 0 ? ((ascentM ?? 0) / distanceKm) * 100 : 0;

/** How much slower than on a flat road a ride of little climbing is, in km/h. */
const climbLossKmh = (density: number): number => (density / CURVE_DIVISOR) ** CURVE_EXPONENT;

/** The loss is taken off in proportion, so that a rider gets up any mountain. */
export const curveSpeedKmh = (baseKmh: number, density: number): number =>
  baseKmh > FASTEST_WALK_KMH
    ? baseKmh * Math.exp(-climbLossKmh(density) / baseKmh)
    : 100 / (100 / baseKmh + density / WALKED_UP_M);

/** The speed on a flat road of somebody who rides at that average: the curve the other way round. */
export function flatSpeedKmh(averageKmh: number, density: number): number {
  const lossKmh = climbLossKmh(density);
  let baseKmh = averageKmh + lossKmh;
  for (let i = 0; i < 10; i++)
    baseKmh *= (lossKmh + averageKmh * Math.exp(lossKmh / baseKmh)) / (lossKmh + baseKmh);
  return baseKmh;
}

export function estimateLeg([distanceKm, ascentM]: LegFigures, profile?: SpeedProfile | null): LegEstimate {
  const base = profile?.base_speed_kmh;
  const speed = base ? curveSpeedKmh(base, climbDensity(distanceKm, ascentM)) : PLACEHOLDER_KMH;
  return {
    moving_time_s: roundHalfEven((distanceKm / speed) * 3600, 1),
    avg_speed_kmh: roundHalfEven(speed, 1),
    confidence: base ? (profile.confidence ?? 'medium') : 'low',
    model_source: base ? (profile.model_source ?? 'personal') : 'placeholder',
  };
}

/** How a whole route is ridden: so many seconds for each km, and as many more for each metre up. */
export interface Pace {
  perKmS: number;
  perMetreUpS: number;
}

/**
 * The curve knows whole rides: it tells how long the route takes, never how long a climb of it does. What that is more
 * than on a flat road is shared by the metres up, so that each part of the way takes as long however the route is cut.
 * The wind changes the speed on the flat.
 */
export function paceOn(
  [distanceKm, ascentM]: LegFigures,
  profile?: SpeedProfile | null,
  windDeltaKmh = 0,
): Pace {
  const flatKmh = profile?.base_speed_kmh || PLACEHOLDER_KMH;
  const calmKmh = profile?.base_speed_kmh
    ? curveSpeedKmh(flatKmh, climbDensity(distanceKm, ascentM))
    : PLACEHOLDER_KMH;
  return {
    perKmS: 3600 / speedInWind(flatKmh, windDeltaKmh),
    perMetreUpS: ascentM > 0 ? (3600 * distanceKm * (1 / calmKmh - 1 / flatKmh)) / ascentM : 0,
  };
}

/** The same of a route that somebody rides at a known average speed. */
export function paceAtAverage([distanceKm, ascentM]: LegFigures, averageKmh: number): Pace {
  const density = climbDensity(distanceKm, ascentM);
  const climbingH =
    averageKmh > FASTEST_WALK_KMH
      ? 1 / averageKmh - 1 / flatSpeedKmh(averageKmh, density)
      : Math.min(density / WALKED_UP_M / 100, MOST_CLIMBING / averageKmh);
  return {
    perKmS: 3600 * (1 / averageKmh - climbingH),
    perMetreUpS: ascentM > 0 ? (3600 * distanceKm * climbingH) / ascentM : 0,
  };
}
