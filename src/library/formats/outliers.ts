/** Wrong values come alone, or at most this many together. */
const FEW = 5;

type IsLeap = (at: number, before: number) => boolean;

/**
 * Sets values to NaN if only a few of them differ from those before and after. Values that leap and stay there are
 * kept.
 */
export function dropOutliers(values: Float64Array, isLeap: IsLeap): void {
  /** The values since the last leap, while there are only a few. */
  let recent: number[] = [];
  let last = -1;
  const following = (from: number) => {
    const found: number[] = [];
    for (let at = from; at < values.length && found.length <= FEW; at++)
      if (!Number.isNaN(values[at]!)) found.push(at);
    return found;
  };
  for (let at = 0; at < values.length; at++) {
    if (Number.isNaN(values[at]!)) continue;
    if (last >= 0 && isLeap(at, last)) {
      const next = following(at);
      const back = next.findIndex((later) => !isLeap(later, last));
      const wrong = back < 0 ? next.length : back;
      // At the end, a few values are wrong only if many came before them.
      if (wrong <= FEW && (back > 0 || recent.length > FEW)) {
        for (const one of next.slice(0, wrong)) values[one] = Number.NaN;
        continue;
      }
      if (recent.length <= FEW && next.length > FEW) for (const one of recent) values[one] = Number.NaN;
      recent = [];
    }
    if (recent.length <= FEW) recent.push(at);
    last = at;
  }
}

/**
 * Removes values that leap and come back impossibly fast. `most`: the most that a value can change in a second.
 * `times`: milliseconds.
 */
export function dropSpikes(values: Float64Array, times: ArrayLike<number>, most: number): void {
  dropOutliers(values, (at, before) => {
    const seconds = Math.max(1, (times[at]! - times[before]!) / 1000);
    return Math.abs(values[at]! - values[before]!) > most * seconds;
  });
}

/** Metres a second. Nobody climbs or falls faster for long, so anything faster was measured wrong. */
export const FASTEST_CLIMB = 30;
