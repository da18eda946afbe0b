/** A wrong value comes alone or with a few others. */
const FEW = 5;

type IsLeap = (at: number, before: number) => boolean;

/**
 * Makes NaN of the few values that stand apart from those before and after them. What leaps and stays so counts.
 */
export function dropOutliers(values: Float64Array, isLeap: IsLeap): void {
  /** Values since the last leap, as far as they are few. */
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
      // At the end, the few are wrong only against many.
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

/** Leaves out what nobody gets to and back from in that time. `most`: in a second; `times` in milliseconds. */
export function dropSpikes(values: Float64Array, times: ArrayLike<number>, most: number): void {
  dropOutliers(values, (at, before) => {
    const seconds = Math.max(1, (times[at]! - times[before]!) / 1000);
    return Math.abs(values[at]! - values[before]!) > most * seconds;
  });
}

/** Metres a second. Nobody climbs or falls faster for long, and what a device measures faster is wrong. */
export const FASTEST_CLIMB = 30;
