import { clamp, roundTo } from '../../base/figures.ts';

export interface BodyComp {
  fatPct: number;
  fatFreeKg: number;
  waterKg: number;
  waterPct: number;
}

/** These return kilograms from the index height² ÷ impedance, the weight in kg and the impedance in ohm. */
const regressions = {
  M: {
    fatFree: (index: number, kg: number, ohm: number) => -10.68 + 0.65 * index + 0.26 * kg + 0.02 * ohm,
    water: (index: number, kg: number) => 1.2 + 0.45 * index + 0.18 * kg,
  },
  F: {
    fatFree: (index: number, kg: number, ohm: number) => -9.53 + 0.69 * index + 0.17 * kg + 0.02 * ohm,
    water: (index: number, kg: number) => 3.75 + 0.45 * index + 0.11 * kg,
  },
};
/** Litres in a kilogram of water. */
const WATER_FACTOR = 0.99513;

/**
 * Estimates what a body is made of from its resistance to a weak current. Returns null when an input is missing. `sex`
 * may be any text that begins with "m" or "f". The offset, in percentage points, corrects only the fat.
 */
export function estimateBodyComp(
  weightKg: number,
  impedanceOhm: number,
  heightCm: number,
  sex: string,
  offset = 0,
): BodyComp | null {
  const letter = sex?.[0]?.toUpperCase();
  if (!(weightKg > 0 && impedanceOhm > 0 && heightCm > 0)) return null;
  if (letter !== 'M' && letter !== 'F') return null;
  const { fatFree, water } = regressions[letter];
  const index = heightCm ** 2 / impedanceOhm;
  const fatFreeKg = clamp(fatFree(index, weightKg, impedanceOhm), 0, weightKg);
  const waterKg = WATER_FACTOR * water(index, weightKg);
  return {
    fatPct: roundTo(clamp((1 - fatFreeKg / weightKg) * 100 + offset, 0, 100), 1),
    fatFreeKg: roundTo(fatFreeKg, 2),
    waterKg: roundTo(waterKg, 2),
    waterPct: roundTo((waterKg / weightKg) * 100, 1),
  };
}
