/*
 * Finds the fastest stretches of a given duration or distance. The searches list all candidate
 * windows, and `fastest` picks one that passes the filters for the kind of speed used. Searches
 * without a ceiling return an empty statistic when nothing counts, while those under a ceiling
 * return null, so that the caller can choose a substitute. The last part averages several windows,
 * and extends each chosen one to its whole run so that no run counts twice. Times are in
 * milliseconds and have to be in ascending order.
 */
import { angleDiff, bearing } from '../../base/geodesy.ts';
import type { SpeedPoint } from '../../library/formats/speedPoints.ts';
import { BLOCK_GAP_S, isSpike, type TimedPoint } from './cleaning.ts';
import {
  couvertureOk,
  filtresPositionnels,
  hasSteadyHeading,
  listerFenetresDistance,
  listerFenetresDuree,
  preparerSegments,
  type SpeedWindow,
  type TimeRange,
} from './windows.ts';

/** A best speed in knots and when it was achieved. When there is none, it is 0 and has no ranges. */
export interface Statistic {
  speed: number;
  ranges: TimeRange[];
}

/**
 * One object shared by all results without a speed, so nobody may add to its ranges.
 */
export const NOTHING: Statistic = { speed: 0, ranges: [] };

/** A speed may exceed a ceiling by this much. */
export const TOLERANCE_KTS = 0.01;
const NEIGHBOUR_MS = 5000;

/**
 * Copies just the two times, so that results don't carry the other fields of a window.
 */
const rangeOf = ({ tStart, tEnd }: TimeRange): TimeRange => ({ tStart, tEnd });

/** The fastest window that counts. If several are equally fast, the earliest. */
function fastest(
  windows: Iterable<SpeedWindow>,
  counts: (window: SpeedWindow, at: number) => boolean,
): SpeedWindow | null {
  let best: SpeedWindow | null = null;
  let at = 0;
  for (const window of windows) {
    // The speed is compared first, so the filter runs only for windows that would take the lead.
    // The strict comparison keeps the earlier of two equals and refuses a speed of 0: from 20, 22,
    // 22 and 21 the first 22 is chosen.
    if (window.speed > (best?.speed ?? 0) && counts(window, at)) best = window;
    // Windows that were passed over count too, so `at` is the position in the whole list.
    // `speedsNear` relies on this.
    at++;
  }
  return best;
}

const statisticOf = (window: SpeedWindow | null): Statistic =>
  window ? { speed: window.speed, ranges: [rangeOf(window)] } : NOTHING;

export function getBestSpeedWindow(
  points: readonly SpeedPoint[],
  seconds: number,
  useDoppler: boolean,
): Statistic {
  const windows = listerFenetresDuree(points, preparerSegments(points, useDoppler), seconds);
  // Device speeds are judged by how much of the window they cover, and positions by the filters
  // made for them.
  const counts = (window: SpeedWindow) =>
    useDoppler ? couvertureOk(window, true) : filtresPositionnels(points, window);
  return statisticOf(fastest(windows, counts));
}

export function getBestSpeedDistance(
  points: readonly SpeedPoint[],
  metres: number,
  useDoppler: boolean,
): Statistic {
  const windows = listerFenetresDistance(points, preparerSegments(points, useDoppler), metres);
  return statisticOf(fastest(windows, (window) => couvertureOk(window, useDoppler)));
}

/**
 * A result under a ceiling: like a statistic, but with exactly one range, and null instead of 0
 * when there is none.
 */
interface Found {
  speed: number;
  range: TimeRange;
}

const foundOf = (window: SpeedWindow | null): Found | null =>
  window && { speed: window.speed, range: rangeOf(window) };

const fastestUnder = (windows: Iterable<SpeedWindow>, cap: number, useDoppler: boolean): Found | null =>
  foundOf(
    fastest(windows, (window) => window.speed <= cap + TOLERANCE_KTS && couvertureOk(window, useDoppler)),
  );

export const chercherFenetreDureeSousPlafond = (
  points: readonly SpeedPoint[],
  seconds: number,
  cap: number,
  useDoppler: boolean,
): Found | null =>
  fastestUnder(listerFenetresDuree(points, preparerSegments(points, useDoppler), seconds), cap, useDoppler);

export const chercherFenetreDistanceSousPlafond = (
  points: readonly SpeedPoint[],
  metres: number,
  cap: number,
  useDoppler: boolean,
): Found | null =>
  fastestUnder(listerFenetresDistance(points, preparerSegments(points, useDoppler), metres), cap, useDoppler);

/** The best ten seconds calculated from positions, at most `cap` if it is given. */
export function chercherFenetre10sPositionnelle(
  points: readonly SpeedPoint[],
  cap: number | null,
  spikeFilter: boolean,
): Found | null {
  // Kept as an array, since the spike test looks up neighbours by index. Windows that fail the
  // positional filters are gone by then and don't count as neighbours.
  const steady = listerFenetresDuree(points, preparerSegments(points, false), 10).filter((window) =>
    filtresPositionnels(points, window),
  );
  // The ceiling is exact here, without the tolerance that `fastestUnder` allows.
  const fits = ({ speed }: SpeedWindow) => cap === null || speed <= cap;
  if (!spikeFilter) return foundOf(fastest(steady, fits));
  // The neighbours include windows above the ceiling. If calm windows exist but none of them fits,
  // the result is null and no spike is taken in their place.
  const isCalm = (window: SpeedWindow, at: number) => !isSpike(window.speed, speedsNear(steady, at));
  const found = fastest(steady, (window, at) => fits(window) && isCalm(window, at));
  // If all are spikes, they count after all.
  return foundOf(found || steady.some(isCalm) ? found : fastest(steady, fits));
}

/** The speeds of the other windows whose centres are within five seconds of this one's. */
function speedsNear(windows: readonly SpeedWindow[], at: number): number[] {
  const centre = (k: number) => (windows[k]!.tStart + windows[k]!.tEnd) / 2;
  const speeds: number[] = [];
  // The windows are in order of time, so each loop can stop at the first centre that is too far
  // away.
  for (let k = at - 1; k >= 0 && centre(at) - centre(k) <= NEIGHBOUR_MS; k--) speeds.push(windows[k]!.speed);
  for (let k = at + 1; k < windows.length && centre(k) - centre(at) <= NEIGHBOUR_MS; k++) {
    speeds.push(windows[k]!.speed);
  }
  return speeds;
}

/**
 * Ranges that only touch don't overlap, so 0 to 10 s and 10 to 20 s can both be taken.
 */
const overlaps = (a: TimeRange, b: TimeRange): boolean => a.tEnd > b.tStart && a.tStart < b.tEnd;

/** The mean of the `n` fastest windows, each from a different run. */
export function getTopNAvgSpeedWindowSingleHeading(
  points: readonly TimedPoint[],
  seconds: number,
  n: number,
  useDoppler: boolean,
  capSpeed: number | null,
  capRange: TimeRange | null,
): Statistic {
  // The ceiling applies only to speeds from positions. Null and 0 both mean that there is none.
  const cap = useDoppler || !capSpeed || capSpeed <= 0 ? null : capSpeed;
  const candidates: (TimeRange & { speed: number })[] = listerFenetresDuree(
    points,
    preparerSegments(points, useDoppler),
    seconds,
  ).filter(
    (window) =>
      window.speed > 0 &&
      couvertureOk(window, useDoppler) &&
      (cap === null || window.speed <= cap + TOLERANCE_KTS) &&
      hasSteadyHeading(points, window),
  );
  // The best ten seconds must take part even if the filters above refused them. If the same window
  // is already listed, to within a millisecond, only its speed is replaced, since adding it again
  // would make a duplicate.
  if (cap !== null && capRange) {
    const same = candidates.find(
      ({ tStart, tEnd }) => Math.abs(tStart - capRange.tStart) < 1 && Math.abs(tEnd - capRange.tEnd) < 1,
    );
    if (same) candidates[candidates.indexOf(same)] = { ...same, speed: cap };
    else candidates.push({ speed: cap, ...rangeOf(capRange) });
  }
  // The loop below takes the first candidates that fit, so it depends on this order. Sorting is
  // stable, and equal speeds stay in their earlier order.
  candidates.sort((a, b) => b.speed - a.speed);

  const taken: typeof candidates = [];
  const runs: TimeRange[] = [];
  for (const candidate of candidates) {
    if (taken.length === n) break;
    // Checks the runs as well as the windows, so a second window from a run already used is passed
    // over, even if it is faster than the best of the next run.
    if ([...taken, ...runs].some((range) => overlaps(candidate, range))) continue;
    taken.push(candidate);
    const start = indexParTemps(points, candidate.tStart);
    runs.push(etendueDuBord(points, start, indexParTemps(points, candidate.tEnd)));
  }
  if (!taken.length) return NOTHING;
  const total = taken.reduce((sum, { speed }) => sum + speed, 0);
  // Divides by the number found, not by `n`. If only three runs give 24, 23 and 22, the mean is
  // 23.
  return { speed: total / taken.length, ranges: taken.map(rangeOf) };
}

/** The last point at or before the time, or the first point. */
function indexParTemps(points: readonly SpeedPoint[], time: number): number {
  let low = 0;
  let high = points.length - 1;
  while (low < high) {
    // Rounds up, because `low` may be set to `middle`. With `low` 0 and `high` 1, rounding down
    // would give 0 again and the loop would never end.
    const middle = (low + high + 1) >> 1;
    if (points[middle]!.time <= time) low = middle;
    else high = middle - 1;
  }
  return low;
}

const RUN_SPEED_KTS = 8;
const RUN_DEGREES = 100;

/**
 * The whole run that contains a window. It extends in both directions while the speed stays high and the heading
 * similar.
 */
function etendueDuBord(points: readonly TimedPoint[], iStart: number, iEnd: number): TimeRange {
  // `added` is the point that would join the run, and its speed decides. A point without a speed
  // counts as 0 and ends the run, as does a long gap in time.
  const goesOn = (from: number, to: number, added: number, heading: number): boolean => {
    const a = points[from]!;
    const b = points[to]!;
    return (
      b.time - a.time <= BLOCK_GAP_S * 1000 &&
      (points[added]!.speed || 0) >= RUN_SPEED_KTS &&
      angleDiff(bearing(a, b), heading) <= RUN_DEGREES
    );
  };
  const last = points.length - 1;
  // The heading at the edge of the window stays the reference for every step, so a gradual turn
  // ends the run too. At 20° a step, the first five steps reach 100° and still belong to it, and
  // the sixth doesn't. The limit on the index keeps it in range when the window ends at the first
  // point.
  const headingOut = bearing(points[Math.max(iEnd - 1, 0)]!, points[iEnd]!);
  let end = iEnd;
  while (end < last && goesOn(end, end + 1, end + 1, headingOut)) end++;
  const headingIn = bearing(points[iStart]!, points[Math.min(iStart + 1, last)]!);
  let start = iStart;
  // Going backwards, the earlier point is the one added, but the bearing is still taken in the
  // direction of travel.
  while (start > 0 && goesOn(start - 1, start, start - 1, headingIn)) start--;
  return { tStart: points[start]!.time, tEnd: points[end]!.time };
}
