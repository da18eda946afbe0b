/*
 * Finds the turns in a session and the lowest speed in each. The course is calculated once: where
 * the recording breaks off, the distance covered, and a smoothed heading. One pass over the
 * headings then yields the turns, and the wind direction sorts them into gybes and tacks. Each
 * sorted turn is measured over a stretch of path on both sides, and turns that don't qualify count
 * in the totals but not in the speeds.
 */
import { angleDiff, bearing, degrees360, distGeo } from '../../base/geodesy.ts';
import { extremes, mean } from '../../base/lists.ts';
import { BLOCK_GAP_S, type TimedPoint, upperMedian } from './cleaning.ts';

/**
 * `jib` and `tack` count the turns of each kind, `nJibe` and `nTack` only those with a usable
 * lowest speed. Without a wind direction, only `tot` is filled.
 */
export interface TurnStats {
  tot: number;
  jib: number;
  tack: number;
  nJibe: number;
  nTack: number;
  /**
   * The best turn: the highest of the lowest speeds, in knots.
   */
  vminJibe: number | null;
  vminTack: number | null;
  moyJibe: number | null;
  moyTack: number | null;
}

export const NO_TURNS: TurnStats = {
  tot: 0,
  jib: 0,
  tack: 0,
  nJibe: 0,
  nTack: 0,
  vminJibe: null,
  vminTack: null,
  moyJibe: null,
  moyTack: null,
};

const STILL_KTS = 2;
/**
 * Metres of path that are measured on each side of a turn.
 */
const MEASURED_M = 50;
/**
 * The two ends of the measured stretch may be at most this far apart in a straight line. Sailing
 * straight on would put them about 100 m apart.
 */
const MOUTH_M = 95;
const ENTRY_KTS = 5.14;
/**
 * Metres of path between one counted turn and the next.
 */
const APART_M = 40;

/** The course of a session. */
interface Course {
  /**
   * Tells whether the leg that ends at a point is unusable. The first point has no leg and counts
   * as a break.
   */
  isBreak: boolean[];
  /**
   * Metres covered up to each point. It doesn't grow across a break.
   */
  path: Float64Array;
  /** Smoothed over about two seconds on each side. */
  heading: Float64Array;
  /** Smoothed speed at a point. */
  speedAt(k: number): number;
}

/** Counts the turns, and measures how much speed is kept through gybes and tacks. */
export function statsSession(
  points: readonly TimedPoint[],
  windDir: number | null,
  useDoppler: boolean,
): TurnStats {
  const intervals: number[] = [];
  for (let k = 1; k < points.length; k++) {
    const seconds = (points[k]!.time - points[k - 1]!.time) / 1000;
    if (seconds > 0 && seconds <= BLOCK_GAP_S) intervals.push(seconds);
  }
  if (points.length < 5 || !intervals.length) return NO_TURNS;
  // Converts two seconds to a number of points: 2 with a fix each second, 10 with five fixes a
  // second, and at least 1.
  const course = courseOf(points, Math.max(1, Math.round(2 / upperMedian(intervals))), useDoppler);

  let total = 0;
  const gybes: (number | null)[] = [];
  const tacks: (number | null)[] = [];
  for (const { at, midHeading } of turnsOf(points, course)) {
    total++;
    if (windDir === null) continue;
    // Judged by the heading halfway through. With wind from 0°, a turn through 170° is a gybe and
    // one through 20° a tack.
    const kind = angleDiff(midHeading, windDir) > 90 ? gybes : tacks;
    kind.push(lowestSpeedThrough(points, course, at));
  }
  const jibes = summary(gybes);
  const tack = summary(tacks);
  return {
    tot: total,
    jib: gybes.length,
    tack: tacks.length,
    nJibe: jibes.count,
    nTack: tack.count,
    vminJibe: jibes.highest,
    vminTack: tack.highest,
    moyJibe: jibes.mean,
    moyTack: tack.mean,
  };
}

function summary(minima: readonly (number | null)[]) {
  const speeds = minima.filter((speed) => speed !== null);
  return { count: speeds.length, highest: extremes(speeds)?.[1] ?? null, mean: mean(speeds) };
}

function courseOf(points: readonly TimedPoint[], halfWidth: number, useDoppler: boolean): Course {
  const n = points.length;
  const isBreak = points.map((point, k) => {
    const dt = k === 0 ? 0 : point.time - points[k - 1]!.time;
    // Written as a negation so that a repeated, backward or invalid time is a break too.
    return !(dt > 0 && dt <= BLOCK_GAP_S * 1000);
  });
  const path = new Float64Array(n);
  // Running sums of the legs as vectors, without those across a break.
  const east = new Float64Array(n);
  const north = new Float64Array(n);
  let heading = 0;
  for (let k = 1; k < n; k++) {
    const length = isBreak[k] ? 0 : distGeo(points[k - 1]!, points[k]!);
    // Two fixes at almost the same place have no meaningful bearing, so the last heading is kept.
    if (length > 0.01) heading = (bearing(points[k - 1]!, points[k]!) * Math.PI) / 180;
    path[k] = path[k - 1]! + length;
    east[k] = east[k - 1]! + Math.sin(heading) * length;
    north[k] = north[k - 1]! + Math.cos(heading) * length;
  }
  const smooth = new Float64Array(n);
  for (let k = 0; k < n; k++) {
    // One point further back, because the sums at a point include the leg that ends there. For k =
    // 10 and a half width of 2, the sums at 12 and 7 differ by legs 8 to 12.
    const from = Math.max(0, k - halfWidth - 1);
    const to = Math.min(n - 1, k + halfWidth);
    const x = east[to]! - east[from]!;
    const y = north[to]! - north[from]!;
    smooth[k] = x === 0 && y === 0 ? 0 : degrees360((Math.atan2(x, y) * 180) / Math.PI);
  }
  // Speeds derived from positions get a median against outliers; measured ones are used as they
  // are.
  const speedAt = (k: number) =>
    useDoppler || isBreak[k] ? (points[k]!.speed ?? 0) : medianSpeed(points, isBreak, k);
  return { isBreak, path, heading: smooth, speedAt };
}

/** The median speed within 1.5 seconds on each side, without crossing a break. */
function medianSpeed(points: readonly TimedPoint[], isBreak: readonly boolean[], k: number): number {
  const { time } = points[k]!;
  const speeds = [points[k]!.speed ?? 0];
  // Going back, the leg to check ends at the next point, hence `at + 1`; going forward, it ends at
  // `at` itself.
  for (let at = k - 1; at >= 0 && !isBreak[at + 1] && time - points[at]!.time <= 1500; at--) {
    speeds.push(points[at]!.speed ?? 0);
  }
  for (let at = k + 1; at < points.length && !isBreak[at] && points[at]!.time - time <= 1500; at++) {
    speeds.push(points[at]!.speed ?? 0);
  }
  return upperMedian(speeds);
}

/**
 * `run` is the heading before the turn and stays until the course differs by more than 150°, so
 * slow turns are found too. With headings 90, 100, 190 and 250, `mid` becomes 190 (100° off), and
 * 250 (160° off) completes the turn.
 */
function* turnsOf(
  points: readonly TimedPoint[],
  { isBreak, heading, path }: Course,
): Generator<{ at: number; midHeading: number }> {
  let run: number | null = null;
  let mid: number | null = null;
  let lastTurnPath = Number.NEGATIVE_INFINITY;
  for (let k = 0; k < points.length; k++) {
    if (isBreak[k]) {
      run = null;
      mid = null;
      continue;
    }
    // Points at a standstill are skipped without resetting `run`, so a turn with a stop in it
    // still counts.
    if ((points[k]!.speed ?? 0) < STILL_KTS) continue;
    const now = heading[k]!;
    if (run === null) {
      run = now;
      continue;
    }
    const change = angleDiff(now, run);
    if (mid === null && change > 90) mid = now;
    if (change <= 150) continue;
    const midHeading = mid ?? now;
    // Set even if the turn is too close to the last one to count, so that the next is measured
    // from the new heading.
    run = now;
    mid = null;
    if (path[k]! - lastTurnPath < APART_M) continue;
    lastTurnPath = path[k]!;
    yield { at: k, midHeading };
  }
}

/** The lowest speed during a turn; null if it was entered slowly, came to a standstill or didn't lead back. */
function lowestSpeedThrough(points: readonly TimedPoint[], course: Course, at: number): number | null {
  const { isBreak, path, speedAt } = course;
  let back = at;
  // Both walks end early at a break, so the stretch can be shorter than 50 m on either side.
  while (back > 0 && !isBreak[back] && path[at]! - path[back]! < MEASURED_M) back--;
  let forward = at;
  while (forward + 1 < points.length && !isBreak[forward + 1] && path[forward]! - path[at]! < MEASURED_M) {
    forward++;
  }
  if (distGeo(points[back]!, points[forward]!) > MOUTH_M) return null;
  let entry = 0;
  let lowest = Number.POSITIVE_INFINITY;
  for (let k = back; k <= forward; k++) {
    // Only the first point of the stretch can be a break. Its speed is left out.
    if (isBreak[k]) continue;
    // The entry speed is the highest one up to the point where the turn was detected.
    if (k <= at) entry = Math.max(entry, points[k]!.speed ?? 0);
    lowest = Math.min(lowest, speedAt(k));
  }
  return entry >= ENTRY_KTS && lowest >= STILL_KTS && Number.isFinite(lowest) ? lowest : null;
}
