import type { SpeedPoint } from '../../library/formats/speedPoints.ts';
import {
  chercherFenetre10sPositionnelle,
  chercherFenetreDistanceSousPlafond,
  type Statistic,
  TOLERANCE_KTS,
} from './bestSpeeds.ts';
import { isSpike, type TimedPoint } from './cleaning.ts';

/** From this V100m, a session is fast enough for the V100m to limit the best ten seconds. */
export const FAST_KTS = 19.44;
/** The top speed may exceed the best ten seconds by this much. */
export const VMAX_MARGIN_KTS = 2.45;

interface Bounded {
  result: Statistic;
  corrected: boolean;
}

/** Limits the best ten seconds calculated from positions to what the best 100 m and the speeds around them allow. */
export function recadrerV10sPositionnelle(
  result: Statistic,
  v100m: Statistic,
  points: readonly SpeedPoint[],
): Bounded {
  const s10 = result.speed;
  const s100 = v100m.speed;
  if (s10 <= 0 || s100 <= 0) return { result, corrected: false };
  const isSlow = s100 < FAST_KTS;
  const ceiling = isSlow ? s10 + VMAX_MARGIN_KTS : Math.min(s100, s10 + VMAX_MARGIN_KTS);
  const found = chercherFenetre10sPositionnelle(points, ceiling, true);
  const replacement = found && { speed: found.speed, ranges: [found.range] };
  if (!isSlow && s10 > s100) {
    return { result: replacement ?? { speed: ceiling, ranges: result.ranges }, corrected: true };
  }
  return replacement && replacement.speed < s10 - TOLERANCE_KTS
    ? { result: replacement, corrected: true }
    : { result, corrected: false };
}

/** A longer distance can't be faster than a shorter one. If it is, this returns the best section that isn't. */
export function recadrerDistance(
  result: Statistic,
  metres: number,
  cap: number,
  points: readonly SpeedPoint[],
  useDoppler: boolean,
): Bounded & { plafonne: boolean } {
  if (result.speed <= 0 || cap <= 0 || result.speed <= cap + TOLERANCE_KTS) {
    return { result, corrected: false, plafonne: false };
  }
  const found = chercherFenetreDistanceSousPlafond(points, metres, cap, useDoppler);
  return found
    ? { result: { speed: found.speed, ranges: [found.range] }, corrected: true, plafonne: false }
    : { result: { speed: cap, ranges: result.ranges }, corrected: true, plafonne: true };
}

export interface VmaxResult {
  vmax: number;
  vmaxPoint: TimedPoint | null;
  vmaxBrute: number;
  filtered: boolean;
  plafond?: number;
}

/** The top speed. If it is far above the best ten seconds, the fastest point that isn't a spike replaces it. */
export function getVmaxFiltree(points: readonly TimedPoint[], v10s: number, margin: number): VmaxResult {
  let top: TimedPoint | null = null;
  for (const point of points) if ((point.speed || 0) > (top?.speed ?? 0)) top = point;
  const vmaxBrute = top?.speed ?? 0;
  const raw: VmaxResult = { vmax: vmaxBrute, vmaxPoint: top, vmaxBrute, filtered: false };
  const plafond = v10s + margin;
  if (vmaxBrute === 0 || v10s <= 0 || vmaxBrute <= plafond) return raw;

  let best: TimedPoint | null = null;
  points.forEach((point, at) => {
    const speed = point.speed || 0;
    if (speed <= plafond && speed > (best?.speed ?? 0) && !isSpike(speed, speedsAround(points, at))) {
      best = point;
    }
  });
  const calm = best as TimedPoint | null;
  return calm ? { vmax: calm.speed ?? 0, vmaxPoint: calm, vmaxBrute, filtered: true, plafond } : raw;
}

/** The speeds at the three points on each side. */
function speedsAround(points: readonly TimedPoint[], at: number): number[] {
  const speeds: number[] = [];
  for (let k = Math.max(0, at - 3); k <= Math.min(points.length - 1, at + 3); k++) {
    const value = points[k]!.speed;
    if (k !== at && value !== null && value !== undefined) speeds.push(value);
  }
  return speeds;
}
