import { climbedAlong, RECORDED } from '../../base/climbing.ts';
import { startsAmong } from '../../base/geodesy.ts';
import { extremes } from '../../base/lists.ts';

/** The elevation, time and distance of a track point. */
export interface ProfilePoint {
  /** Metres; 0 if the file has none. */
  elevation: number;
  /** Set if the file has no elevation for this point. */
  noElevation?: true;
  /** Milliseconds; 0 if the file has no time. */
  timestamp: number;
  /** Metres from the first point, without the gaps between stretches. */
  cumDist: number;
  /** Seconds since the first point with a time. */
  cumTime: number;
  /** Set on the first point after a gap in the recording. */
  isStart?: true;
}

/** Whole metres. */
export interface ElevationStats {
  dPlus: number;
  dMinus: number;
  /** The ascent if every small rise counts. */
  everyRise: number;
  altMin: number;
  altMax: number;
  totalDistance: number;
}

/** Leaves out points without an elevation, and the gaps between stretches. */
export function computeElevationStats(points: readonly ProfilePoint[]): ElevationStats {
  const heights = points.map(({ elevation, noElevation }) => (noElevation ? null : elevation));
  const [lowest, highest] = extremes(heights) ?? [0, 0];
  // Without times, it is unknown how soon one elevation follows another, so each counts.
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
