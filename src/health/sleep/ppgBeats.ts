import { wholeNumber } from '../../base/figures.ts';
import type { PackedSamples, SampleRows } from '../../phone/modules/polarSleep.ts';
import { RR_MIN_MS } from '../hrv/hrvMeasures.ts';
import { movingMean, packed, sampleCount } from './samples.ts';

/** Finds the heartbeats in the light that a wrist gives back. */

export interface PpgBeats {
  /** From beat to beat, without those that ended in a movement. */
  rrMs: number[];
  /** When the beat that ends each of them came, from the first sample on. */
  beatTimesS: number[];
  droppedMotion: number;
}

export const ACC_HZ = 52;

const BASELINE_S = 0.6;
const SMOOTHING_S = 1 / 12;
const ENERGY_S = 2;
/** A peak stands out by this share of the signal's strength around it. */
const PEAK_SHARE = 0.3;
const LEAST_ENERGY = 1e-12;
/** Standard deviation of the acceleration in g within a second of movement. */
const MOVEMENT_G = 0.06;

const samplesIn = (seconds: number, hz: number) => Math.max(1, wholeNumber(hz * seconds));

export function ppgToRr(
  ppg: SampleRows | PackedSamples,
  hz: number,
  acc?: SampleRows | PackedSamples,
  accHz = ACC_HZ,
): PpgBeats {
  const signal = filtered(strongestChannel(packed(ppg)), hz);
  const peaks = findPeaks(signal, hz).map((at) => at + summitOffset(signal, at));
  const beats: PpgBeats = { rrMs: [], beatTimesS: [], droppedMotion: 0 };
  if (peaks.length < 2) return beats;
  const moves = movingSeconds(packed(acc), accHz, Math.ceil(peaks.at(-1)! / hz));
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

/** The light that varies most. */
function strongestChannel(samples: PackedSamples): Float64Array {
  const { values, width } = samples;
  const count = sampleCount(samples);
  // Measured from the first sample, so that large values lose nothing.
  const sums = new Float64Array(width);
  const squares = new Float64Array(width);
  for (let at = 0, channel = 0; at < values.length; at++) {
    const apart = values[at]! - values[channel]!;
    sums[channel]! += apart;
    squares[channel]! += apart * apart;
    if (++channel === width) channel = 0;
  }
  const deviations = squares.map((square, channel) => square - (sums[channel]! * sums[channel]!) / count);
  const strongest = deviations.indexOf(Math.max(...deviations));
  const signal = new Float64Array(count);
  for (let i = 0; i < count; i++) signal[i] = values[i * width + strongest]!;
  return signal;
}

/** Without its slow drift and its noise. */
function filtered(signal: Float64Array, hz: number): Float64Array {
  if (signal.length < 4) return signal;
  const around = samplesIn(BASELINE_S, hz);
  const detrended = movingMean(signal, around, around);
  for (let i = 0; i < signal.length; i++) detrended[i] = signal[i]! - detrended[i]!;
  const near = samplesIn(SMOOTHING_S, hz);
  return movingMean(detrended, near, near);
}

/** Places of the beats. Of two peaks too close together for a heart, the higher one counts. */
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

/** Where a peak really has its top, from its highest sample on: a heart at rest varies by less than a sample. */
function summitOffset(signal: Float64Array, at: number): number {
  const [before, top, after] = [signal[at - 1]!, signal[at]!, signal[at + 1]!];
  return (before - after) / (2 * (before - 2 * top + after));
}

/** For each second up to the last one, 1 when the arm moved in it. */
function movingSeconds(acc: PackedSamples, hz: number, lastSecond: number): Uint8Array {
  const moves = new Uint8Array(lastSecond + 1);
  const { values, width } = acc;
  const magnitude = new Float64Array(sampleCount(acc));
  for (let i = 0, at = 0; i < magnitude.length; i++, at += width) {
    const x = values[at]!;
    const y = values[at + 1]!;
    const z = values[at + 2]!;
    magnitude[i] = Math.sqrt(x * x + y * y + z * z) / 1000;
  }
  for (let second = 0; second <= lastSecond; second++) {
    const own = magnitude.subarray(Math.floor(second * hz), Math.floor((second + 1) * hz));
    if (own.length && deviationOf(own) > MOVEMENT_G) moves[second] = 1;
  }
  return moves;
}

function deviationOf(values: Float64Array): number {
  let sum = 0;
  for (const value of values) sum += value;
  const mean = sum / values.length;
  let squares = 0;
  for (const value of values) squares += (value - mean) ** 2;
  return Math.sqrt(squares / values.length);
}
