import { KNOTS } from '../../base/figures.ts';
import { distGeo } from '../../base/geodesy.ts';
import type { SpeedPoint } from '../../library/formats/speedPoints.ts';

/** After this many seconds without a fix, nothing is measured across the gap. */
export const BLOCK_GAP_S = 30;
export const DEFAULT_CAP_KTS = 40;

const MAX_ACCELERATION = 1.8;
const HIGH_RATE = 2;
const SPEED_BASE_MS = 1000;
const MAX_INTERVALS = 5000;
const FEWEST_SATELLITES = 5;
const LARGEST_HDOP = 4;

/** A point with its speed: in m/s during cleaning, in knots during the analysis. */
export interface TimedPoint extends SpeedPoint {
  speed?: number | null;
}

const SPIKE = 1.2;

/** Whether a speed is so far above those around it that only a bad fix can explain it. */
export function isSpike(speed: number, neighbours: number[]): boolean {
  if (neighbours.length < 3) return false;
  const median = upperMedian(neighbours);
  return median > 0 && speed > SPIKE * median;
}

interface QualityResult<P> {
  points: P[];
  rawCount: number;
  retires: number;
  applique: boolean;
  disponible: boolean;
}

/** The median of the values. For an even count, the upper one of the two in the middle. */
export function upperMedian(values: number[]): number {
  values.sort((a, b) => a - b);
  return values[values.length >> 1] ?? 0;
}

/** Removes fixes of poor quality, unless too few fixes state their quality or too many would be removed. */
export function filtrerQualiteGPS<P extends SpeedPoint>(points: readonly P[]): QualityResult<P> {
  const n = points.length;
  const isUsed = (value: 'sat' | 'hdop') =>
    points.filter((point) => Number.isFinite(point[value])).length >= n * 0.5;
  const usesSat = isUsed('sat');
  const usesHdop = isUsed('hdop');
  const untouched = { points: [...points], rawCount: n, retires: 0, applique: false };
  if (n === 0 || !(usesSat || usesHdop)) return { ...untouched, disponible: false };
  const good = points.filter(
    ({ sat, hdop }) =>
      !(usesSat && sat !== null && sat < FEWEST_SATELLITES) &&
      !(usesHdop && hdop !== null && hdop > LARGEST_HDOP),
  );
  const retires = n - good.length;
  if (retires > n * 0.1) return { ...untouched, disponible: true };
  return { points: good, rawCount: n, retires, applique: true, disponible: true };
}

/** Fixes per second, from the usual interval. */
function samplingRate(points: readonly SpeedPoint[]): number {
  const intervals: number[] = [];
  for (let i = 1; i < points.length && intervals.length < MAX_INTERVALS; i++) {
    const interval = points[i]!.time - points[i - 1]!.time;
    if (interval > 0) intervals.push(interval);
  }
  return intervals.length ? Math.round(1000 / upperMedian(intervals)) : 0;
}

/**
 * Drops fixes that imply more speed than the ceiling or, if requested, more acceleration than a board can have. At a
 * high rate, the speed is checked over at least a second, because a small error would otherwise look like a jump.
 */
function sift<P extends SpeedPoint>(
  points: readonly P[],
  capKts: number | null,
  testsAcceleration: boolean,
): { kept: P[]; speeds: number[] } {
  const first = points[0];
  if (!first) return { kept: [], speeds: [] };
  const cap = capKts === null ? Number.POSITIVE_INFINITY : capKts / KNOTS;
  const isHighRate = samplingRate(points) >= HIGH_RATE;
  const kept = [first];
  const speeds = [0];
  const judged = [0];
  let blockStart = 0;
  for (const point of points.slice(1)) {
    const lastAt = kept.length - 1;
    const last = kept[lastAt]!;
    const dt = (point.time - last.time) / 1000;
    if (!(dt > 0)) continue;
    if (dt > BLOCK_GAP_S) {
      blockStart = kept.length;
      kept.push(point);
      speeds.push(0);
      judged.push(0);
      continue;
    }
    let at = lastAt;
    while (isHighRate && at > blockStart && point.time - kept[at]!.time < SPEED_BASE_MS) at--;
    const reference = kept[at]!;
    const base = (point.time - reference.time) / 1000;
    const speed = distGeo(reference, point) / base;
    if (speed > cap) continue;
    const acceleration = Math.abs(speed - judged[at]!) / base;
    if (testsAcceleration && at !== blockStart && acceleration > MAX_ACCELERATION) continue;
    kept.push(point);
    speeds.push(at === lastAt ? speed : distGeo(last, point) / dt);
    judged.push(speed);
  }
  return { kept, speeds };
}

/** Removes impossible fixes, and sets the speed of the others in m/s. */
export function nettoyerPoints(
  points: readonly TimedPoint[],
  capKts: number | null = DEFAULT_CAP_KTS,
): { points: TimedPoint[]; keptCount: number; rawCount: number } {
  const { kept, speeds } = sift(points, capKts, true);
  kept.forEach((point, i) => {
    point.speed = speeds[i];
  });
  return { points: kept, keptCount: kept.length, rawCount: points.length };
}

/** The fixes for long distances and alphas. When speeds come from positions, only impossible fixes are left out. */
export function pointsPourAlphas(
  points: readonly TimedPoint[],
  useDoppler: boolean,
  rawPoints: readonly SpeedPoint[],
  capKts: number | null = DEFAULT_CAP_KTS,
): readonly TimedPoint[] {
  if (useDoppler) return points;
  return sift(filtrerQualiteGPS(rawPoints).points, capKts, false).kept;
}
