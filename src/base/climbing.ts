/** Metres up and down from the start to each point of a way. */
export interface Climbed {
  up: Float64Array;
  down: Float64Array;
}

/** Another one whenever the same way would climb otherwise: whoever keeps an ascent measures it anew then. */
export const CLIMBING_VERSION = 2;

/** Heights are averaged over so many metres of the way. */
const SMOOTH_M = 200;
/** A change has to exceed this before it counts: what is less is noise of the heights, not a climb. */
const LEAST_CHANGE_M = 3;

/** `along` tells metres from the start for each point; a point without a height lies as high as the one before it. */
export function climbedAlong(heights: readonly (number | null)[], along: Float64Array): Climbed {
  const climbed = { up: new Float64Array(heights.length), down: new Float64Array(heights.length) };
  const smoothed = smoothedHeights(filledHeights(heights), along);
  let reference = smoothed[0] ?? 0;
  let [up, down] = [0, 0];
  smoothed.forEach((height, i) => {
    const change = height - reference;
    if (Math.abs(change) > LEAST_CHANGE_M) {
      if (change > 0) up += change;
      else down -= change;
      reference = height;
    }
    climbed.up[i] = up;
    climbed.down[i] = down;
  });
  return climbed;
}

/** Those at the start without a height take the first one known. None when no point has one. */
export function filledHeights(heights: readonly (number | null)[]): Float64Array {
  let last = heights.find((height) => height !== null) ?? null;
  if (last === null) return new Float64Array();
  const filled = new Float64Array(heights.length);
  for (let i = 0; i < filled.length; i++) {
    last = heights[i] ?? last;
    filled[i] = last;
  }
  return filled;
}

function smoothedHeights(heights: Float64Array, along: Float64Array): Float64Array {
  if (!heights.length || !along.length) return new Float64Array();
  const sums = new Float64Array(heights.length + 1);
  heights.forEach((height, i) => {
    sums[i + 1] = sums[i]! + height;
  });
  // Both ends of the window only ever move on.
  let [first, end] = [0, 0];
  return heights.map((_, i) => {
    while (along[first]! < along[i]! - SMOOTH_M / 2) first++;
    while (end < along.length && along[end]! <= along[i]! + SMOOTH_M / 2) end++;
    return (sums[end]! - sums[first]!) / (end - first);
  });
}
