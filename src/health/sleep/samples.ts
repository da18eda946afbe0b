import type { PackedSamples, SampleRows } from '../../phone/modules/polarSleep.ts';

/** Packs the samples into one block. Its width is that of the first sample. */
export function packed(samples: SampleRows | PackedSamples = []): PackedSamples {
  if ('width' in samples) return samples;
  const width = samples[0]?.length ?? 0;
  const values = new Float64Array(samples.length * width);
  for (let i = 0; i < samples.length; i++) {
    for (let part = 0; part < width; part++) values[i * width + part] = samples[i]![part]!;
  }
  return { values, width };
}

export const sampleCount = ({ values, width }: PackedSamples): number => (width ? values.length / width : 0);

export function channelOf(samples: PackedSamples, channel: number): Float64Array {
  const own = new Float64Array(sampleCount(samples));
  for (let i = 0; i < own.length; i++) own[i] = samples.values[i * samples.width + channel]!;
  return own;
}

/** For each value, the mean of itself and this many values before and after it, or fewer near the ends. */
export function movingMean(values: Float64Array, before: number, after: number): Float64Array {
  const { length } = values;
  const sums = new Float64Array(length + 1);
  for (let i = 0; i < length; i++) sums[i + 1] = sums[i]! + values[i]!;
  const means = new Float64Array(length);
  for (let i = 0; i < length; i++) {
    const from = i < before ? 0 : i - before;
    const to = i + after < length ? i + after + 1 : length;
    means[i] = (sums[to]! - sums[from]!) / (to - from);
  }
  return means;
}
