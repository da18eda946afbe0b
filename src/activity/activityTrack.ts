import type { ShownActivity } from '../app/routes.ts';
import { longitudeBeside } from '../base/geodesy.ts';
import { readGpxFile } from '../library/files/activityFiles.ts';
import {
  computeElevationStats,
  extractGpxMetadata,
  type GpxMetadata,
  parseTrackPoints,
  type TrackPoint,
} from '../library/formats/activityGpx.ts';
import type { ReplayTrack } from './map/page/replayPlayer.ts';

/** What the replay runs along; a track without times is replayed by distance. */
export interface ActivityTrack extends ReplayTrack {
  /** Seconds or metres that one skip of the replay leaps. */
  skip: number;
}

/** An activity's track file as the screen shows it. */
export interface ActivityFile {
  /** Null when the activity has no position. */
  track: ActivityTrack | null;
  summary: GpxMetadata | null;
}

const SKIP_S = 15;

export async function readActivityFile({
  gpx_path,
  duration_s,
}: Pick<ShownActivity, 'gpx_path' | 'duration_s'>): Promise<ActivityFile> {
  if (!gpx_path) return { track: null, summary: null };
  const text = await readGpxFile(gpx_path);
  const points = parseTrackPoints(text);
  const summary = extractGpxMetadata(text, points);
  return { track: points.length ? trackOf(points, duration_s) : null, summary };
}

function trackOf(points: readonly TrackPoint[], durationS: number): ActivityTrack {
  const { totalDistance } = computeElevationStats(points);
  const byTime = points.length < 2 || points.at(-1)!.cumTime > 0;
  const skipM = durationS > 0 ? (SKIP_S * totalDistance) / durationS : totalDistance * 0.02;
  let last = points[0]!.longitude;
  return {
    points: {
      lat: column(points, ({ latitude }) => latitude),
      lon: column(points, ({ longitude }) => {
        last = longitudeBeside(longitude, last);
        return last;
      }),
      t: column(points, ({ cumTime }) => cumTime),
      d: column(points, ({ cumDist }) => cumDist),
    },
    mode: byTime ? 'time' : 'distance',
    maxVal: byTime ? durationS : totalDistance,
    skip: byTime ? SKIP_S : skipM,
  };
}

/** `Float64Array.from` takes five times as long. */
function column(points: readonly TrackPoint[], read: (point: TrackPoint) => number): Float64Array {
  const values = new Float64Array(points.length);
  points.forEach((point, at) => {
    values[at] = read(point);
  });
  return values;
}
