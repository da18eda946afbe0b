/** Metres climbed and descended from the start to each point of a track. */
export interface Climbed {
  up: Float64Array;
  down: Float64Array;
}

/** Raise this when the same track would give a different ascent: stored ascents are then measured again. */
export const CLIMBING_VERSION = 2;

/** What counts as noise in the heights, not as a climb. */
interface Noise {
  /** Heights are averaged over this distance or time. */
  window: number;
  /** A change counts only if it exceeds this many metres. */
  least: number;
}

/** For planned routes, whose heights come from maps. The window is in metres. */
const PLANNED: Noise = { window: 200, least: 3 };

/**
 * For recordings, which have a height for each second. The window is in seconds. With these values, the ascent comes
 * closest to what the devices themselves report, and the wavering heights of a satellite receiver add little.
 */
export const RECORDED: Noise = { window: 20, least: 2 };

/**
 * `along` is how far each point is from the start. A point without a height is as high as the one before it. `starts`
 * are the points that were reached in another way, as by car: the height gained on the way there isn't a climb.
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

/**
 * Points without a height take the last known one, and those at the start take the first known one. Empty if no point
 * has a height.
 */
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
  // Both ends of the window only ever move forward.
  let [first, end] = [0, 0];
  return heights.map((_, i) => {
    while (along[first]! < along[i]! - window / 2) first++;
    while (end < along.length && along[end]! <= along[i]! + window / 2) end++;
    return (sums[end]! - sums[first]!) / (end - first);
  });
}
