/** Metres east and north, by column. */
export interface PlaneLine {
  x: Float64Array;
  y: Float64Array;
}

/**
 * The point between two others that lies farthest from the endless straight line through them, or from the first where
 * both are in one place. The first of equally far ones; index -1 where none lies between.
 */
export function farthestBetween({ x, y }: PlaneLine, from: number, to: number) {
  const x0 = x[from]!;
  const y0 = y[from]!;
  const east = x[to]! - x0;
  const north = y[to]! - y0;
  const length = Math.hypot(east, north);
  let index = -1;
  let distanceM = -1;
  for (let at = from + 1; at < to; at++) {
    const dx = x[at]! - x0;
    const dy = y[at]! - y0;
    const apart = length > 0 ? Math.abs(east * dy - north * dx) / length : Math.sqrt(dx * dx + dy * dy);
    if (apart > distanceM) {
      index = at;
      distanceM = apart;
    }
  }
  return { index, distanceM };
}

export const distanceM = ({ x, y }: PlaneLine, a: number, b: number): number =>
  Math.hypot(x[a]! - x[b]!, y[a]! - y[b]!);
