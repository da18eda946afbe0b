import { KNOTS, type TimedPoint } from './cleaning.ts';
import { areClose } from './geodesy.ts';
import { analyserVirage } from './turnShape.ts';
import { NOTHING, preparerSegments, type SegmentTable, type Statistic } from './windows.ts';

const MIN_COVERAGE = 0.8;

interface Run {
  i: number;
  j: number;
  speed: number;
}

/**
 * The fastest run of a given length that comes back within 50 m of its start, through a gybe when the
 * wind is known. Starts are tried by the speed that is possible from them, so that hours of standing
 * still cost nothing.
 */
export function getAlphaExclu(
  points: readonly TimedPoint[],
  cumDist: Float64Array,
  maxLen: number,
  minLen: number,
  useDoppler: boolean,
  windDir: number | null,
): Statistic {
  const segments = preparerSegments(points, useDoppler);
  const { last, fastestLeg } = reachOf(points, cumDist, segments, maxLen);
  const starts = Array.from(points.keys()).sort((a, b) => fastestLeg[b]! - fastestLeg[a]! || a - b);

  let best: Run = { i: -1, j: -1, speed: 0 };
  for (const i of starts) {
    if (fastestLeg[i]! < best.speed || fastestLeg[i] === 0) break;
    const run = bestRunFrom(i, last[i]!, best);
    if (run) best = run;
  }
  if (best.speed === 0) return NOTHING;
  const range = { tStart: points[best.i]!.time, tEnd: points[best.j]!.time };
  return { speed: best.speed, ranges: [range] };

  function bestRunFrom(i: number, end: number, soFar: Run): Run | null {
    const { CD, CDop } = segments;
    const reach = (CD[end]! - CD[i]!) * KNOTS;
    let found: Run | null = null;
    for (let j = firstBeyond(cumDist, i, end, minLen); j <= end; j++) {
      const dt = (points[j]!.time - points[i]!.time) / 1000;
      const record: Run = found ?? soFar;
      // No later end can be faster than the whole reach in this time.
      if (reach / dt < record.speed) break;
      const speed = ((CD[j]! - CD[i]!) / dt) * KNOTS;
      if (speed < record.speed || (speed === record.speed && i >= record.i)) continue;
      if (useDoppler && (CDop[j]! - CDop[i]!) / dt < MIN_COVERAGE) continue;
      if (!areClose(points, i, j)) continue;
      if (windDir !== null && !analyserVirage(points, i, j, windDir).empannage) continue;
      found = { i, j, speed };
    }
    return found;
  }
}

/** The first point after `i` whose path from there is longer than `metres`; behind `end` when none is. */
function firstBeyond(cumDist: Float64Array, i: number, end: number, metres: number): number {
  let low = i + 1;
  let high = end + 1;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (cumDist[middle]! - cumDist[i]! > metres) high = middle;
    else low = middle + 1;
  }
  return low;
}

/**
 * For each point the last one of its block within `maxLen` of path, and the speed in knots of the fastest
 * leg up to there, which no run from the point can exceed.
 */
function reachOf(
  points: readonly TimedPoint[],
  cumDist: Float64Array,
  { CD, blk }: SegmentTable,
  maxLen: number,
): { last: Int32Array; fastestLeg: Float64Array } {
  const last = new Int32Array(points.length);
  const fastestLeg = new Float64Array(points.length);
  const legSpeed = (j: number): number => {
    const dt = (points[j]!.time - points[j - 1]!.time) / 1000;
    return dt > 0 ? ((CD[j]! - CD[j - 1]!) / dt) * KNOTS : 0;
  };
  // Legs that may still be the fastest of a later start, by falling speed.
  const legs: { j: number; speed: number }[] = [];
  let head = 0;
  let end = 0;
  for (let i = 0; i < points.length; i++) {
    end = Math.max(end, i);
    while (end + 1 < points.length && blk[end + 1] === blk[i] && cumDist[end + 1]! - cumDist[i]! <= maxLen) {
      end++;
      const speed = legSpeed(end);
      while (legs.length > head && legs.at(-1)!.speed <= speed) legs.pop();
      legs.push({ j: end, speed });
    }
    while (head < legs.length && legs[head]!.j <= i) head++;
    last[i] = end;
    fastestLeg[i] = legs[head]?.speed ?? 0;
  }
  return { last, fastestLeg };
}
