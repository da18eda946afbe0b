/** How many stretches a path may skip at once. */
const LOOK_BACK = 50;

export interface Path {
  /** The indexes of its stretches. */
  stretches: number[];
  weight: number;
}

/**
 * A device's records are split into stretches wherever they make an impossible leap. Of the stretches from `from` to
 * `to`, this finds those that can follow each other and together weigh most. They are right, and the others are wrong.
 */
export function heaviestPath(
  weights: readonly number[],
  canFollow: (at: number, before: number) => boolean,
  from = 0,
  to = weights.length,
): Path {
  const best = weights.slice(from, to);
  const before = new Int32Array(to - from).fill(-1);
  let end = best.length - 1;
  for (let at = 0; at < best.length; at++) {
    const own = best[at]!;
    for (let other = at - 1; other >= Math.max(0, at - LOOK_BACK); other--) {
      if (best[other]! + own <= best[at]! || !canFollow(from + at, from + other)) continue;
      best[at] = best[other]! + own;
      before[at] = other;
    }
  }
  best.forEach((weight, at) => {
    if (weight >= best[end]!) end = at;
  });
  const stretches: number[] = [];
  for (let at = end; at >= 0; at = before[at]!) stretches.push(from + at);
  return { stretches: stretches.reverse(), weight: best[end] ?? 0 };
}
