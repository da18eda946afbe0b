import { roundTo, wholeNumber } from '../../base/figures.ts';
import { extremes } from '../../base/lists.ts';
import type { Histogram, Series } from './activityStreams.ts';

/** The samples of one channel; NaN marks a missing one. */
export type Samples = Float64Array;

/** Fills gaps of at most `maxGap` seconds between known samples, in place. */
export function interp(t: Samples, values: Samples, maxGap: number | null): void {
  let known = -1;
  for (let i = 0; i < values.length; i++) {
    const value = values[i]!;
    if (Number.isNaN(value)) continue;
    const span = t[i]! - t[known]!;
    if (known >= 0 && i - known > 1 && span > 0 && (maxGap === null || span <= maxGap)) {
      const from = values[known]!;
      for (let gap = known + 1; gap < i; gap++) {
        values[gap] = from + ((value - from) * (t[gap]! - t[known]!)) / span;
      }
    }
    known = i;
  }
}

/**
 * Fills the gaps in distances, in km. A track starts at 0, unless its first known distance is larger, and ends with
 * its last one.
 */
export function fillDistance(t: Samples, values: Samples): void {
  const first = values.findIndex((value) => !Number.isNaN(value));
  if (first < 0) return;
  interp(t, values, null);
  if (values[first]! < 0.05) values.fill(0, 0, first);
  const last = values.findLastIndex((value) => !Number.isNaN(value));
  values.fill(values[last]!, last + 1);
}

/** The mean of each run of `size` samples, rounded to three decimals. */
export function bucketMeans(values: Samples, size: number): Series {
  const means: Series = [];
  for (let start = 0; start < values.length; start += size) {
    let total = 0;
    let count = 0;
    const end = Math.min(values.length, start + size);
    for (let i = start; i < end; i++) {
      const value = values[i]!;
      if (Number.isNaN(value)) continue;
      total += value;
      count++;
    }
    means.push(count ? roundTo(total / count, 3) : null);
  }
  return means;
}

/** The first sample of each run. A mean of several positions could be off the track. */
export function bucketFirsts(values: Samples, size: number): Series {
  const firsts: Series = [];
  for (let start = 0; start < values.length; start += size) {
    const end = Math.min(values.length, start + size);
    let i = start;
    while (i < end && Number.isNaN(values[i]!)) i++;
    firsts.push(i < end ? roundTo(values[i]!, 6) : null);
  }
  return firsts;
}

/** The longest time for which a sample counts when the next one is late. */
const HOLD_S = 10;

/** A damaged file may contain any number, but real heart rates and power values stay below this. */
const HIGHEST_BIN = 65_535;

export function histogram(t: Samples, values: Samples): Histogram {
  const seconds = new Float64Array(Math.floor(Math.min(HIGHEST_BIN, extremes(values)?.[1] ?? 0)) + 1);
  for (let i = 0; i + 1 < values.length; i++) {
    const value = values[i]!;
    const step = t[i + 1]! - t[i]!;
    if (value >= 0 && step > 0 && step <= HOLD_S) seconds[Math.floor(value)]! += step;
  }
  const bins: Histogram = [];
  for (let value = 0; value < seconds.length; value++) {
    if (seconds[value]) bins.push([value, roundTo(seconds[value]!, 1)]);
  }
  return bins;
}

const WINDOW_S = 30;

/**
 * The steady power that would have been as hard: the fourth root of the mean fourth power of all 30-second windows,
 * without pauses. Null when there is too little data or no power.
 */
export function normalizedPower(t: Samples, power: Samples): number | null {
  const bySecond = wattsBySecond(t, power);
  const windows = bySecond.length + 1 - WINDOW_S;
  if (windows < 1) return null;
  let sum = 0;
  let total = 0;
  for (let second = 0; second < bySecond.length; second++) {
    sum += bySecond[second]! - (bySecond[second - WINDOW_S] ?? 0);
    if (second + 1 >= WINDOW_S) total += (sum / WINDOW_S) ** 4;
  }
  return wholeNumber((total / windows) ** 0.25) || null;
}

/** One value for each second. When the next sample is late, the time in between counts as a pause. */
function wattsBySecond(t: Samples, power: Samples): number[] {
  const watts: number[] = [];
  let timerS = 0;
  for (let at = nextKnown(power, 0), next = at; at < power.length; at = next) {
    next = nextKnown(power, at + 1);
    const step = (t[next] ?? Number.POSITIVE_INFINITY) - t[at]!;
    timerS += step <= HOLD_S ? step : 1;
    while (watts.length < timerS) watts.push(power[at]!);
  }
  return watts;
}

function nextKnown(values: Samples, from: number): number {
  let i = from;
  while (i < values.length && Number.isNaN(values[i]!)) i++;
  return i;
}
