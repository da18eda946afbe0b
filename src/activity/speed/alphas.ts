import { KNOTS } from '../../base/figures.ts';
import { NOTHING, type Statistic } from './bestSpeeds.ts';
import type { TimedPoint } from './cleaning.ts';
import { closeTest } from './headings.ts';
import { analyserVirage } from './turnShape.ts';
import { MIN_COVERAGE, preparerSegments, type SegmentTable } from './windows.ts';

interface Run {
  i: number;
  j: number;
  speed: number;
}

/**
 * The fastest run of a given length that comes back to within 50 m of its start. If the wind is known, it has to
 * include a gybe. A few starts give a speed to beat. After that, only starts that can beat it are tried, so hours of
 * standing still take almost no time.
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
  const { CD, CDop } = segments;
  const ends = endsOf(cumDist, segments, maxLen, minLen);
  const areClose = closeTest(points);

  let best: Run = { i: -1, j: -1, speed: 0 };
  for (const step of [64, 8, 1]) {
    const canBeat = startsThatReach(best.speed, points, segments, ends);
    for (let i = 0; i < points.length; i += step) if (canBeat[i]) tryFrom(i);
  }
  if (best.speed === 0) return NOTHING;
  const range = { tStart: points[best.i]!.time, tEnd: points[best.j]!.time };
  return { speed: best.speed, ranges: [range] };

  function tryFrom(i: number): void {
    for (let j = ends.first[i]!; j <= ends.last[i]!; j++) {
      const dt = (points[j]!.time - points[i]!.time) / 1000;
      const speed = ((CD[j]! - CD[i]!) / dt) * KNOTS;
      if (speed < best.speed || (speed === best.speed && i >= best.i)) continue;
      if (useDoppler && (CDop[j]! - CDop[i]!) / dt < MIN_COVERAGE) continue;
      if (!areClose(i, j)) continue;
      if (windDir !== null && !analyserVirage(points, i, j, windDir).empannage) continue;
      best = { i, j, speed };
    }
  }
}

interface Ends {
  first: Int32Array;
  last: Int32Array;
}

/**
 * For each start, the first and last point of its block at which a run of the right length can end. There is none
 * when first > last.
 */
function endsOf(cumDist: Float64Array, { blk }: SegmentTable, maxLen: number, minLen: number): Ends {
  const n = cumDist.length;
  const first = new Int32Array(n);
  const last = new Int32Array(n);
  let from = 0;
  let to = 0;
  for (let i = 0; i < n; i++) {
    from = Math.max(from, i + 1);
    while (from < n && cumDist[from]! - cumDist[i]! <= minLen) from++;
    to = Math.max(to, i);
    while (to + 1 < n && blk[to + 1] === blk[i] && cumDist[to + 1]! - cumDist[i]! <= maxLen) to++;
    first[i] = from;
    last[i] = to;
  }
  return { first, last };
}

/** Whether a run from each point can be at least as fast as `knots`, even if it doesn't come back to its start. */
function startsThatReach(
  knots: number,
  points: readonly TimedPoint[],
  { CD }: SegmentTable,
  { first, last }: Ends,
): Uint8Array {
  // The lead over a boat that always sails at this speed. A run is at least as fast if the lead grows during it.
  const startMs = points[0]?.time ?? 0;
  const lead = CD.map((metres, at) => metres * KNOTS - (knots * (points[at]!.time - startMs)) / 1000);
  const reaches = new Uint8Array(points.length);
  // Ends that may still have the greatest lead for a later start, in descending order of lead.
  const queue = new Int32Array(points.length);
  let head = 0;
  let tail = 0;
  let next = 0;
  for (let i = 0; i < points.length; i++) {
    for (next = Math.max(next, first[i]!); next <= last[i]!; next++) {
      while (tail > head && lead[queue[tail - 1]!]! <= lead[next]!) tail--;
      queue[tail++] = next;
    }
    while (head < tail && queue[head]! < first[i]!) head++;
    const isReached = head < tail && lead[queue[head]!]! - lead[i]! > -ROUNDING;
    reaches[i] = isReached ? 1 : 0;
  }
  return reaches;
}

const ROUNDING = 1e-6;
