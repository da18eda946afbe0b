import { roundHalfEven } from './rounding.ts';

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

export interface RouteEstimate extends LegEstimate {
  distance_km: number;
  legs: LegEstimate[];
}

const CURVE_DIVISOR = 300;
const CURVE_EXPONENT = 1.2;
const CURVE_FLOOR_KMH = 4;
const PLACEHOLDER_KMH = 15;
/** Nobody rides so slowly. Walkers need an hour more for so many metres of ascent. */
const FASTEST_WALK_KMH = 8;
const WALKED_UP_M = 600;

/** Metres of ascent in 100 km. */
export const climbDensity = (distanceKm: number, ascentM: number | null | undefined): number =>
  distanceKm > 0 ? ((ascentM ?? 0) / distanceKm) * 100 : 0;

/** How much slower than on a flat road a ride of that density is, in km/h. */
export const climbLossKmh = (density: number): number => (density / CURVE_DIVISOR) ** CURVE_EXPONENT;

export const curveSpeedKmh = (baseKmh: number, density: number): number =>
  baseKmh > FASTEST_WALK_KMH
    ? Math.max(baseKmh - climbLossKmh(density), CURVE_FLOOR_KMH)
    : 100 / (100 / baseKmh + density / WALKED_UP_M);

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

export function estimateRoute(legs: readonly LegFigures[], profile?: SpeedProfile | null): RouteEstimate {
  const estimates = legs.map((leg) => estimateLeg(leg, profile));
  const movingS = estimates.reduce((sum, leg) => sum + leg.moving_time_s, 0);
  const distanceKm = legs.reduce((sum, [km]) => sum + km, 0);
  const [first] = estimates;
  return {
    moving_time_s: roundHalfEven(movingS, 1),
    distance_km: roundHalfEven(distanceKm, 2),
    avg_speed_kmh: movingS ? roundHalfEven(distanceKm / (movingS / 3600), 1) : 0,
    // All legs come from one profile and are equally sure.
    confidence: first?.confidence ?? 'low',
    model_source: first?.model_source ?? 'placeholder',
    legs: estimates,
  };
}
