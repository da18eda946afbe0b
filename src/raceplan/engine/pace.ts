import { roundHalfEven } from './rounding.ts';
import { speedInWind } from './wind.ts';

/** A rider's place on the pace curve. */
export interface SpeedProfile {
  /** On a flat road. */
  base_speed_kmh: number;
  confidence: Confidence;
  model_source: 'personal' | 'generic' | 'physics';
  n_recent_rides: number;
}

export type Confidence = 'low' | 'medium' | 'high';

/** What the rider has to cover, usually from one control to the next. */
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
/** Walkers need an extra hour for this many metres of ascent. */
const WALKED_UP_M = 600;

/** Metres of ascent in 100 km. */
export const climbDensity = (distanceKm: number, ascentM: number | null | undefined): number =>
  distanceKm > 0 ? ((ascentM ?? 0) / distanceKm) * 100 : 0;

/** How much slower than on a flat road a ride with little climbing is, in km/h. */
const climbLossKmh = (density: number): number => (density / CURVE_DIVISOR) ** CURVE_EXPONENT;

/** The extra hours that a kilometre takes when its ascent is walked. */
const walkedUpH = (density: number): number => density / 100 / WALKED_UP_M;

/** The loss reduces the speed proportionally, and nobody climbs a mountain more slowly than on foot. */
export const curveSpeedKmh = (baseKmh: number, density: number): number =>
  Math.max(baseKmh * Math.exp(-climbLossKmh(density) / baseKmh), 1 / (1 / baseKmh + walkedUpH(density)));

/** The speed on a flat road of somebody who rides at that average: the inverse of `curveSpeedKmh`. */
export function flatSpeedKmh(averageKmh: number, density: number): number {
  const lossKmh = climbLossKmh(density);
  let baseKmh = averageKmh + lossKmh;
  for (let i = 0; i < 10; i++)
    baseKmh *= (lossKmh + averageKmh * Math.exp(lossKmh / baseKmh)) / (lossKmh + baseKmh);
  // A path may be too steep to walk at that speed.
  const flatH = Math.max(0, 1 / averageKmh - walkedUpH(density));
  return Math.min(baseKmh, 1 / flatH);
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

/** How a whole route is ridden: seconds for each km, and extra seconds for each metre up. */
export interface Pace {
  perKmS: number;
  perMetreUpS: number;
}

/**
 * The curve is made for whole rides: it gives the time for the route, but not for a single climb.
 * The extra time compared with a flat road is spread over the metres up, so that each part takes the
 * same time however the route is divided.
 */
const perMetreUpS = ([distanceKm, ascentM]: LegFigures, averageKmh: number, flatKmh: number): number =>
  ascentM > 0 ? (3600 * distanceKm * (1 / averageKmh - 1 / flatKmh)) / ascentM : 0;

/** The wind only changes the speed on the flat. */
export function paceOn(route: LegFigures, profile?: SpeedProfile | null, windDeltaKmh = 0): Pace {
  const baseKmh = profile?.base_speed_kmh;
  const flatKmh = baseKmh || PLACEHOLDER_KMH;
  const calmKmh = baseKmh ? curveSpeedKmh(flatKmh, climbDensity(route[0], route[1])) : PLACEHOLDER_KMH;
  return {
    perKmS: 3600 / speedInWind(flatKmh, windDeltaKmh),
    perMetreUpS: perMetreUpS(route, calmKmh, flatKmh),
  };
}

/** The pace on a route that somebody rides at a known average speed. */
export function paceAtAverage(route: LegFigures, averageKmh: number): Pace {
  const flatKmh = flatSpeedKmh(averageKmh, climbDensity(route[0], route[1]));
  return { perKmS: 3600 / flatKmh, perMetreUpS: perMetreUpS(route, averageKmh, flatKmh) };
}
