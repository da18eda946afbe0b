import { type Climbed, climbedAlong, RECORDED } from '../../base/climbing.ts';

/** What a track tells of the way to one of its points. */
export interface PointOnWay {
  /** Metres; 0 when the file tells none. */
  elevation: number;
  /** On points whose file tells no elevation. */
  noElevation?: true;
  /** Milliseconds; 0 when the file tells no time. */
  timestamp: number;
  /** Metres from the first point, without what lies between two stretches. */
  cumDist: number;
  /** Seconds since the first point with a time. */
  cumTime: number;
  /** On the first point of each further stretch: nothing was recorded before it. */
  isStart?: true;
}

/** Whole metres. */
export interface ElevationStats {
  dPlus: number;
  dMinus: number;
  altMin: number;
  altMax: number;
  totalDistance: number;
}

/** Points whose file tells no elevation are left out, and so is what lies between two stretches. */
export function computeElevationStats(points: readonly PointOnWay[]): ElevationStats {
  const known = points.filter(({ noElevation }) => !noElevation);
  const heights = known.map(({ elevation }) => elevation);
  const extreme = (pick: (one: number, other: number) => number) =>
    heights.length ? Math.round(heights.reduce((one, other) => pick(one, other))) : 0;
  const climbed = stretchesOf(points).map(climbedOn);
  const sum = (way: 'up' | 'down') =>
    Math.round(climbed.reduce((metres, one) => metres + (one[way].at(-1) ?? 0), 0));
  return {
    dPlus: sum('up'),
    dMinus: sum('down'),
    altMin: extreme(Math.min),
    altMax: extreme(Math.max),
    totalDistance: Math.round(points.at(-1)?.cumDist ?? 0),
  };
}

function stretchesOf(points: readonly PointOnWay[]): PointOnWay[][] {
  const starts = points.flatMap(({ isStart }, at) => (isStart ? at : []));
  return [0, ...starts].map((from, i) => points.slice(from, starts[i]));
}

function climbedOn(stretch: readonly PointOnWay[]): Climbed {
  const known = stretch.filter(({ noElevation }) => !noElevation);
  let seconds = 0;
  // Without times, nothing tells how close two heights are: each counts.
  const along = Float64Array.from(known, ({ timestamp, cumTime }) => {
    seconds = timestamp ? cumTime : seconds + RECORDED.window;
    return seconds;
  });
  return climbedAlong(
    known.map(({ elevation }) => elevation),
    along,
    RECORDED,
  );
}
