/*
 * Boils a generated activity, or a time window of it, down to summary figures. The samples inside
 * the window are split into one list per quantity with nulls dropped, and the averages, peaks and
 * sums come from those lists. Each sample stands for one second, so counting samples gives the
 * timer and adding up their speeds gives metres.
 */
import { extremes, mean, sumOf } from '../../base/lists.ts';
import type { GeneratedActivity, Sample } from './activities.ts';

export interface Totals {
  elapsedS: number;
  timerS: number;
  distanceM: number;
  /**
   * A sample at 128 bpm adds (128 - 48) * 0.125 = 10 per minute, so 10 / 60. Low rates still add 1
   * / 60; samples without a heart rate add nothing.
   */
  energyKcal: number;
  /**
   * Zero, not null, when no sample has a heart rate.
   */
  avgHr: number;
  maxHr: number;
  /** Null if there is no cadence. The same applies below. */
  avgCadence: number | null;
  maxCadence: number | null;
  avgPower: number | null;
  maxPower: number | null;
  /** Averaged over the moving time. */
  avgSpeedMs: number;
  maxSpeedMs: number;
  ascentM: number;
  descentM: number;
  maxAltitudeM: number | null;
}

export function totalsOf({ samples, startMs, endMs }: GeneratedActivity, from = startMs, to = endMs): Totals {
  // The end is exclusive, so adjoining windows never count a sample twice.
  const part = samples.filter(({ timeMs }) => timeMs >= from && timeMs < to);
  const present = (key: keyof Sample) =>
    part.map((sample) => sample[key]).filter((value): value is number => value !== null);
  const highest = (values: number[]) => extremes(values)?.[1] ?? null;

  const heart = present('heartRate');
  // Zeros are dropped, so the average covers only the time with cadence. Power keeps its zeros.
  const cadence = present('cadence').filter((value) => value > 0);
  const power = present('powerW');
  const speed = present('speedMs');
  const altitude = present('altitudeM');
  let [ascentM, descentM] = [0, 0];
  for (let i = 1; i < altitude.length; i++) {
    // Altitudes 100, 103, 101 give an ascent of 3 and a descent of 2. Samples without altitude are
    // skipped, so a change across such a gap still counts.
    const rise = altitude[i]! - altitude[i - 1]!;
    if (rise > 0) ascentM += rise;
    else descentM -= rise;
  }
  const distanceM = sumOf(speed);
  return {
    elapsedS: (to - from) / 1000,
    timerS: part.length,
    distanceM,
    energyKcal: heart.reduce((sum, bpm) => sum + Math.max(1, (bpm - 48) * 0.125) / 60, 0),
    avgHr: Math.round(mean(heart) ?? 0),
    maxHr: highest(heart) ?? 0,
    avgCadence: mean(cadence),
    maxCadence: highest(cadence),
    avgPower: mean(power),
    maxPower: highest(power),
    avgSpeedMs: part.length ? distanceM / part.length : 0,
    maxSpeedMs: highest(speed) ?? 0,
    ascentM,
    descentM,
    maxAltitudeM: highest(altitude),
  };
}
