import { roundTo, wholeNumber } from '../../base/figures.ts';
import { readHeartMeasurement } from '../../base/heartMeasurement.ts';
import { deviationOf, middleOf, sumOf } from '../../base/lists.ts';

/** Measures how much the time between beats ("RR", in ms) varies. */

/** These limits correspond to 200 and 30 beats per minute. */
export const RR_MIN_MS = 300;
const RR_MAX_MS = 2000;
/** How far an interval may differ from the usual one around it, as a share of that. */
const ECTOPIC_RATIO = 0.2;
/**
 * The number of beats on either side that define what is normal. It is high enough that a strap that loses contact for
 * a few seconds can't outvote them.
 */
const NEIGHBOURS = 30;
const PNN_THRESHOLD_MS = 50;

export interface RrCleaningReport {
  nRaw: number;
  nOutOfRange: number;
  nEctopic: number;
  nUsed: number;
  removedPct: number;
}

export interface HrvSummary {
  nBeats: number;
  durationS: number;
  rmssdMs: number | null;
  sdnnMs: number | null;
  pnn50Pct: number | null;
  meanHrBpm: number | null;
  lnRmssd: number | null;
  /** Null when the intervals weren't cleaned. */
  correction: RrCleaningReport | null;
}

/**
 * Drops intervals that can't come from normal beats, because they differ too much from the median of those around them.
 */
export function cleanRr(
  rrMs: readonly number[],
  minMs = RR_MIN_MS,
  maxMs = RR_MAX_MS,
  ectopicRatio = ECTOPIC_RATIO,
): { cleaned: number[]; report: RrCleaningReport } {
  const inRange = rrMs.map(wholeNumber).filter((rr) => rr >= minMs && rr <= maxMs);
  const usual = middlesAround(inRange, NEIGHBOURS);
  const cleaned = inRange.filter((rr, i) => Math.abs(rr - usual[i]!) <= ectopicRatio * usual[i]!);
  const nRaw = rrMs.length;
  const nUsed = cleaned.length;
  return {
    cleaned,
    report: {
      nRaw,
      nOutOfRange: nRaw - inRange.length,
      nEctopic: inRange.length - nUsed,
      nUsed,
      removedPct: nRaw && wholeNumber((1000 * (nRaw - nUsed)) / nRaw) / 10,
    },
  };
}

/**
 * For each value, the median of itself and up to `reach` values on either side. The neighbours stay sorted from one
 * value to the next, because a night has 30,000 beats.
 */
function middlesAround(values: readonly number[], reach: number): number[] {
  const sorted = values.slice(0, reach).sort((a, b) => a - b);
  const placeOf = (value: number) => {
    let [from, to] = [0, sorted.length];
    while (from < to) {
      const middle = (from + to) >> 1;
      if (sorted[middle]! < value) from = middle + 1;
      else to = middle;
    }
    return from;
  };
  return values.map((_, i) => {
    const [left, come] = [values[i - reach - 1], values[i + reach]];
    if (left !== undefined) sorted.splice(placeOf(left), 1);
    if (come !== undefined) sorted.splice(placeOf(come), 0, come);
    return middleOf(sorted)!;
  });
}

const steps = (rrMs: readonly number[]) => rrMs.slice(1).map((rr, i) => rr - rrMs[i]!);

const rmssd = (rrMs: readonly number[]): number | null =>
  rrMs.length < 2 ? null : Math.sqrt(sumOf(steps(rrMs).map((step) => step ** 2)) / (rrMs.length - 1));

/** The standard deviation of the heart's intervals, of which these beats are a sample. */
const sdnn = (rrMs: readonly number[]): number | null =>
  rrMs.length < 2 ? null : deviationOf(rrMs) * Math.sqrt(rrMs.length / (rrMs.length - 1));

export const pnn50 = (rrMs: readonly number[], thresholdMs = PNN_THRESHOLD_MS): number | null =>
  rrMs.length < 2
    ? null
    : (100 * steps(rrMs).filter((step) => Math.abs(step) > thresholdMs).length) / (rrMs.length - 1);

const meanHr = (rrMs: readonly number[]): number | null =>
  rrMs.length ? 60_000 / (sumOf(rrMs) / rrMs.length) : null;

export function hrvSummary(rrMs: readonly number[], clean = true): HrvSummary {
  const { cleaned, report } = clean ? cleanRr(rrMs) : { cleaned: rrMs, report: null };
  const variation = rmssd(cleaned);
  return {
    nBeats: cleaned.length,
    durationS: wholeNumber(sumOf(cleaned) / 100) / 10,
    rmssdMs: tenths(variation),
    sdnnMs: tenths(sdnn(cleaned)),
    pnn50Pct: tenths(pnn50(cleaned)),
    meanHrBpm: tenths(meanHr(cleaned)),
    lnRmssd: variation ? roundTo(Math.log(variation), 2) : null,
    correction: report,
  };
}

export const tenths = (value: number | null): number | null => (value === null ? null : roundTo(value, 1));

/** Returns the intervals in one measurement of a strap. Nothing in the app calls this yet. */
export const parseHrMeasurement = (bytes: Uint8Array | null | undefined): number[] =>
  bytes ? readHeartMeasurement(bytes).rrMs : [];
