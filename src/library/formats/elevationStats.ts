import { climbedAlong, RECORDED } from '../../base/climbing.ts';
import { startsAmong } from '../../base/geodesy.ts';
import { extremes } from '../../base/lists.ts';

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
  /** Each wavering of the heights counted as a climb. */
  everyRise: number;
  altMin: number;
  altMax: number;
  totalDistance: number;
}

/** Points whose file tells no elevation are left out, and so is what lies between two stretches. */
export function computeElevationStats(points: readonly PointOnWay[]): ElevationStats {
  const heights = points.map(({ elevation, noElevation }) => (noElevation ? null : elevation));
  const [lowest, highest] = extremes(heights) ?? [0, 0];
  // Without times, nothing tells how close two heights are: each counts.
  const isTimed = points.some(({ timestamp }) => timestamp);
  const along = Float64Array.from(points, ({ cumTime }, at) => (isTimed ? cumTime : at * RECORDED.window));
  const starts = startsAmong(points);
  const { up, down } = climbedAlong(heights, along, starts, RECORDED);
  const everyRise = climbedAlong(heights, along, starts, { window: 0, least: 0 }).up;
  return {
    dPlus: Math.round(up.at(-1) ?? 0),
    dMinus: Math.round(down.at(-1) ?? 0),
    everyRise: Math.round(everyRise.at(-1) ?? 0),
    altMin: Math.round(lowest),
    altMax: Math.round(highest),
    totalDistance: Math.round(points.at(-1)?.cumDist ?? 0),
  };
}
