export interface Ticks {
  ticks: number[];
  /** The number of decimals with which each tick is written. */
  decimals: number;
}

const MULTIPLIERS = [5, 2.5, 2, 1, 0.5, 0.25, 0.2, 0.1];
/** Values closer together than this share of a step count as equal. */
const SLACK = 1e-9;

/** Returns the fewest round values between two bounds, but at least three. */
export function niceTicks(low: number, high: number): Ticks {
  if (!Number.isFinite(low) || !Number.isFinite(high) || high <= low) return { ticks: [], decimals: 0 };
  const power = 10 ** Math.floor(Math.log10(high - low));
  for (const multiplier of MULTIPLIERS) {
    const step = multiplier * power;
    const first = Math.ceil(low / step - SLACK);
    const count = Math.floor(high / step + SLACK) - first + 1;
    if (count >= 3) {
      const ticks = Array.from({ length: count }, (_, i) => withoutNoise((first + i) * step));
      return { ticks, decimals: decimalsOf(step) };
    }
  }
  return { ticks: [], decimals: 0 };
}

/** Gives 0.3 instead of 0.30000000000000004. */
const withoutNoise = (value: number) => Number(value.toPrecision(12));

const isWhole = (value: number) => Math.abs(value - Math.round(value)) < SLACK;

const decimalsOf = (step: number) => [0, 1, 2, 3].find((decimals) => isWhole(step * 10 ** decimals)) ?? 4;
