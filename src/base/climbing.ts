/** Metres up and down from the start to each point of a way. */
export interface Climbed {
  up: Float64Array;
  down: Float64Array;
}

/** Another one whenever the same way would climb otherwise: whoever keeps an ascent measures it anew then. */
export const CLIMBING_VERSION = 2;

/** What is noise of the heights, not a climb. */
interface Noise {
  /** Heights are averaged over so much of the way. */
  window: number;
  /** Metres that a change has to exceed before it counts. */
  least: number;
}

/** Maps tell the heights of a planned way, in metres from the start. */
const PLANNED: Noise = { window: 200, least: 3 };

/**
 * A device measures a height a second, in seconds from the start. With this, the climbs of recordings come closest to what
 * their devices reckoned, and a satellite receiver's wavering heights add little.
 */
export const RECORDED: Noise = { window: 20, least: 2 };

/**
 * `along` tells how far each point is from the start; a point without a height lies as high as the one before it.
 * `starts`: the points that were reached otherwise, as by car, which is no climb.
 */
export function climbedAlong(
  heights: readonly (number | null)[],
  along: Float64Array,
  starts: readonly number[] = [],
  { window, least }: Noise = PLANNED,
): Climbed {
  const climbed = { up: new Float64Array(heights.length), down: new Float64Array(heights.length) };
  let [up, down] = [0, 0];
  [0, ...starts].forEach((from, stretch) => {
    const to = starts[stretch] ?? heights.length;
    const smoothed = smoothedHeights(
      filledHeights(heights.slice(from, to)),
      along.subarray(from, to),
      window,
    );
    let reference = smoothed[0] ?? 0;
    for (let i = from; i < to; i++) {
      const height = smoothed[i - from] ?? reference;
      const change = height - reference;
      if (Math.abs(change) > least) {
        if (change > 0) up += change;
        else down -= change;
        reference = height;
      }
      climbed.up[i] = up;
      climbed.down[i] = down;
    }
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

function smoothedHeights(heights: Float64Array, along: Float64Array, window: number): Float64Array {
  if (!heights.length || !along.length) return new Float64Array();
  const sums = new Float64Array(heights.length + 1);
  heights.forEach((height, i) => {
    sums[i + 1] = sums[i]! + height;
  });
  // Both ends of the window only ever move on.
  let [first, end] = [0, 0];
  return heights.map((_, i) => {
    while (along[first]! < along[i]! - window / 2) first++;
    while (end < along.length && along[end]! <= along[i]! + window / 2) end++;
    return (sums[end]! - sums[first]!) / (end - first);
  });
}
