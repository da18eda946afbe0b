/** Repeatable random numbers: the same seed gives the same sequence. */
export interface Random {
  /** From 0 up to, but not including, 1. */
  next(): number;
  between(low: number, high: number): number;
  whole(low: number, high: number): number;
  pick<T>(list: readonly T[]): T;
}

export function seeded(seed: string): Random {
  let state = 2166136261;
  for (let i = 0; i < seed.length; i++) state = Math.imul(state ^ seed.charCodeAt(i), 16777619);
  const next = () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296;
  };
  const between = (low: number, high: number) => low + (high - low) * next();
  const whole = (low: number, high: number) => Math.floor(between(low, high + 1));
  return { next, between, whole, pick: (list) => list[whole(0, list.length - 1)]! };
}

/**
 * Returns a value that wanders around 0, mostly within `spread`. After about `holdS` calls, it no longer depends on its
 * old value.
 */
export function wandering(random: Random, spread: number, holdS: number): () => number {
  let value = 0;
  const kick = spread * Math.sqrt(6 / holdS);
  return () => {
    value += -value / holdS + kick * (random.next() - 0.5) * 2 * Math.SQRT1_2;
    return value;
  };
}
