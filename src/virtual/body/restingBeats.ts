import { type Random, wandering } from '../generator/random.ts';

/** Returns the time to the next beat of a body at rest, in ms. The heart beats faster while breathing in. */
export type NextBeat = (timeS: number, heartRate?: number) => number;

/** `variationMs` is roughly how much each beat differs from the one before. */
export function restingBeats(random: Random, heartRate: number, variationMs: number): NextBeat {
  const drift = wandering(random, 25, 60);
  const breathsPerS = random.between(0.21, 0.26);
  return (timeS, rate = heartRate) =>
    60_000 / rate +
    variationMs * Math.sin(2 * Math.PI * breathsPerS * timeS) +
    drift() +
    random.between(-5, 5);
}
