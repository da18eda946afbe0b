import { wholeNumber } from '../../base/figures.ts';
import { deviationOf, median } from '../../base/lists.ts';
import type { PackedSamples, SampleRows } from '../../phone/modules/polarSleep.ts';
import { RR_MIN_MS } from '../hrv/hrvMeasures.ts';
import { channelOf, movingMean, packed, sampleCount } from './samples.ts';

/** Finds the heartbeats in the light that the skin reflects. */

export interface PpgBeats {
  /** The intervals between beats, without those that ended during a movement. */
  rrMs: number[];
  /** When the beat at the end of each interval came, counted from the first sample. */
  beatTimesS: number[];
  droppedMotion: number;
}

export const ACC_HZ = 52;

const BASELINE_S = 0.6;
const SMOOTHING_S = 1 / 12;
const ENERGY_S = 2;
/** A peak must reach this share of the signal's strength around it. */
const PEAK_SHARE = 0.3;
const LEAST_ENERGY = 1e-12;
/** The standard deviation of the acceleration within a second, in g, above which the arm is moving. */
const MOVEMENT_G = 0.06;

const samplesIn = (seconds: number, hz: number) => Math.max(1, wholeNumber(hz * seconds));

export function ppgToRr(
  ppg: SampleRows | PackedSamples,
  hz: number,
  acc?: SampleRows | PackedSamples,
  accHz = ACC_HZ,
): PpgBeats {
  const signal = filtered(strongestChannel(packed(ppg), hz), hz);
  const peaks = findPeaks(signal, hz).map((at) => at + summitOffset(signal, at));
  const beats: PpgBeats = { rrMs: [], beatTimesS: [], droppedMotion: 0 };
  if (peaks.length < 2) return beats;
  const moves = movingSeconds(packed(acc), accHz);
  for (let i = 1; i < peaks.length; i++) {
    const timeS = peaks[i]! / hz;
    if (moves[Math.floor(timeS)]) beats.droppedMotion++;
    else {
      beats.rrMs.push((1000 * (peaks[i]! - peaks[i - 1]!)) / hz);
      beats.beatTimesS.push(timeS);
    }
  }
  return beats;
}

/** Picks the channel that varies most within a second, as the pulse does. Room light varies more, but rarely. */
function strongestChannel(samples: PackedSamples, hz: number): Float64Array {
  let strongest: number | undefined;
  let most = Number.NEGATIVE_INFINITY;
  for (let channel = 0; channel < samples.width; channel++) {
    const strength = median(deviationsBySecond(samples, hz, channel))!;
    if (strength > most) [strongest, most] = [channel, strength];
  }
  return strongest === undefined ? new Float64Array(0) : channelOf(samples, strongest);
}

/** The standard deviation of the values in each second. */
function deviationsBySecond(samples: PackedSamples, hz: number, channel = 0): number[] {
  const { values, width } = samples;
  const count = sampleCount(samples);
  // Every second reuses this small block. Copying the whole night for each channel takes far longer.
  const block = new Float64Array(Math.ceil(hz) + 1);
  return Array.from({ length: Math.ceil(count / hz) }, (_, second) => {
    const end = width * Math.min(count, Math.floor((second + 1) * hz));
    let length = 0;
    for (let at = width * Math.floor(second * hz) + channel; at < end; at += width)
      block[length++] = values[at]!;
    return deviationOf(block.subarray(0, length));
  });
}

/** Removes slow drift and noise. */
function filtered(signal: Float64Array, hz: number): Float64Array {
  if (signal.length < 4) return signal;
  const around = samplesIn(BASELINE_S, hz);
  const detrended = movingMean(signal, around, around);
  for (let i = 0; i < signal.length; i++) detrended[i] = signal[i]! - detrended[i]!;
  const near = samplesIn(SMOOTHING_S, hz);
  return movingMean(detrended, near, near);
}

/** Returns the positions of the beats. If two peaks are too close together for a heart, the higher one counts. */
function findPeaks(signal: Float64Array, hz: number): number[] {
  const rest = samplesIn(RR_MIN_MS / 1000, hz);
  const around = samplesIn(ENERGY_S, hz);
  const squares = signal.map((value) => value * value);
  const energy = movingMean(squares, around, around - 1);
  const peaks: number[] = [];
  for (let i = 1; i < signal.length - 1; i++) {
    const value = signal[i]!;
    if (value <= signal[i - 1]! || value < signal[i + 1]!) continue;
    if (value <= PEAK_SHARE * Math.sqrt(Math.max(energy[i]!, LEAST_ENERGY))) continue;
    const last = peaks.at(-1);
    if (last === undefined || i - last >= rest) peaks.push(i);
    else if (value > signal[last]!) peaks[peaks.length - 1] = i;
  }
  return peaks;
}

/**
 * Returns the offset of a peak's true top from its highest sample. This matters because a heart at rest varies by less
 * than a sample.
 */
function summitOffset(signal: Float64Array, at: number): number {
  const [before, top, after] = [signal[at - 1]!, signal[at]!, signal[at + 1]!];
  return (before - after) / (2 * (before - 2 * top + after));
}

/** Returns for each second whether the arm moved. */
function movingSeconds({ values, width }: PackedSamples, hz: number): boolean[] {
  const strengths = new Float64Array(sampleCount({ values, width }));
  for (let i = 0, at = 0; i < strengths.length; i++, at += width) {
    strengths[i] = Math.sqrt(values[at]! ** 2 + values[at + 1]! ** 2 + values[at + 2]! ** 2) / 1000;
  }
  return deviationsBySecond({ values: strengths, width: 1 }, hz).map((deviation) => deviation > MOVEMENT_G);
}
