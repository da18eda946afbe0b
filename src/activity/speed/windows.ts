import { KNOTS } from '../../base/figures.ts';
import { distGeo } from '../../base/geodesy.ts';
import { oncePer } from '../../base/oncePer.ts';
import type { SpeedPoint } from '../../library/formats/speedPoints.ts';
import { BLOCK_GAP_S } from './cleaning.ts';
import { capsStats } from './headings.ts';

export interface TimeRange {
  tStart: number;
  tEnd: number;
}

/** Running sums, with which the values of any window are simple differences. */
export interface SegmentTable {
  /** Metres since the start, without those across gaps. */
  CD: Float64Array;
  /** Total seconds since the start that are covered by Doppler speeds. */
  CDop: Float64Array;
  /** The number of the block without gaps. No window may span two blocks. */
  blk: Int32Array;
}

export interface SpeedWindow extends TimeRange {
  i: number;
  j: number;
  dt: number;
  d: number;
  /** The share of time that is covered by Doppler speeds. */
  cov: number;
  speed: number;
}

export const MIN_COVERAGE = 0.8;
const STEADY_DEGREES = 15;

const byDoppler = oncePer((points: readonly SpeedPoint[]) => makeSegments(points, true));
const byPositions = oncePer((points: readonly SpeedPoint[]) => makeSegments(points, false));

export const preparerSegments = (points: readonly SpeedPoint[], useDoppler: boolean): SegmentTable =>
  useDoppler ? byDoppler(points) : byPositions(points);

function makeSegments(points: readonly SpeedPoint[], useDoppler: boolean): SegmentTable {
  const CD = new Float64Array(points.length);
  const CDop = new Float64Array(points.length);
  const blk = new Int32Array(points.length);
  for (let i = 1; i < points.length; i++) {
    const from = points[i - 1]!;
    const to = points[i]!;
    const dt = (to.time - from.time) / 1000;
    const isGap = !(dt > 0 && dt <= BLOCK_GAP_S);
    const covered = useDoppler && !isGap && from.dopplerSpeed !== null;
    const step = isGap ? 0 : useDoppler ? (from.dopplerSpeed ?? 0) * dt : distGeo(from, to);
    CD[i] = CD[i - 1]! + step;
    CDop[i] = CDop[i - 1]! + (covered ? dt : 0);
    blk[i] = blk[i - 1]! + (isGap ? 1 : 0);
  }
  return { CD, CDop, blk };
}

/** For each start, the shortest window that is long enough according to `reaches`. Both ends only move forwards. */
function* eachWindow(
  points: readonly SpeedPoint[],
  { CD, CDop, blk }: SegmentTable,
  reaches: (i: number, j: number) => boolean,
): Generator<SpeedWindow> {
  let j = 0;
  for (let i = 0; i < points.length; i++) {
    j = Math.max(j, i + 1);
    while (j < points.length && !reaches(i, j)) j++;
    if (j >= points.length) break;
    if (blk[i] !== blk[j]) continue;
    const tStart = points[i]!.time;
    const tEnd = points[j]!.time;
    const dt = (tEnd - tStart) / 1000;
    const d = CD[j]! - CD[i]!;
    if (!(dt > 0)) continue;
    yield { i, j, tStart, tEnd, dt, d, cov: (CDop[j]! - CDop[i]!) / dt, speed: (d / dt) * KNOTS };
  }
}

const durationWindows = oncePer((_: SegmentTable) => new Map<number, SpeedWindow[]>());

/** Several searches use the same windows, so they are listed only once. */
export function listerFenetresDuree(
  points: readonly SpeedPoint[],
  segments: SegmentTable,
  seconds: number,
): readonly SpeedWindow[] {
  const known = durationWindows(segments);
  let windows = known.get(seconds);
  if (!windows) {
    const ms = seconds * 1000;
    windows = [...eachWindow(points, segments, (i, j) => points[j]!.time - points[i]!.time >= ms)];
    known.set(seconds, windows);
  }
  return windows;
}

export const listerFenetresDistance = (
  points: readonly SpeedPoint[],
  segments: SegmentTable,
  metres: number,
): Iterable<SpeedWindow> =>
  eachWindow(points, segments, (i, j) => segments.CD[j]! - segments.CD[i]! >= metres);

export const couvertureOk = (window: SpeedWindow, useDoppler: boolean): boolean =>
  !useDoppler || window.cov >= MIN_COVERAGE;

export function hasSteadyHeading(points: readonly SpeedPoint[], { i, j }: SpeedWindow): boolean {
  const { n, std } = capsStats(points, i, j);
  return n >= 3 && std <= STEADY_DEGREES;
}

/**
 * Whether positions alone are reliable in this window: there are enough of them, without a gap, and the heading is
 * steady.
 */
export function filtresPositionnels(points: readonly SpeedPoint[], window: SpeedWindow): boolean {
  if (window.j - window.i + 1 < 5 || !hasSteadyHeading(points, window)) return false;
  for (let k = window.i + 1; k <= window.j; k++) {
    if (points[k]!.time - points[k - 1]!.time > 5000) return false;
  }
  return true;
}
