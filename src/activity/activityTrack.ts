import type { ShownActivity } from '../app/routes.ts';
import { longitudeUnwrapper, startsAmong, type TrackPlace } from '../base/geodesy.ts';
import {
  extractGpxMetadata,
  type GpxMetadata,
  parseTrackPoints,
  type TrackPoint,
} from '../library/formats/activityGpx.ts';
import { readTrackFile } from '../library/formats/trackFile.ts';
import type { ReplayTrack } from './map/page/replayPlayer.ts';

/** The track for the replay. Without times, it is replayed by distance. */
export interface ActivityTrack extends ReplayTrack {
  /** Seconds or metres that one skip of the replay covers. */
  skip: number;
}

/** An activity's track file, prepared for the screen. */
export interface ActivityFile {
  /** Null when the activity has no position. */
  track: ActivityTrack | null;
  summary: GpxMetadata | null;
}

const SKIP_S = 15;

export async function readActivityFile({
  gpx_path,
  duration_s,
  distance_m,
}: Pick<ShownActivity, 'gpx_path' | 'duration_s'> & { distance_m?: number }): Promise<ActivityFile> {
  if (!gpx_path) return { track: null, summary: null };
  const text = await readTrackFile(gpx_path, distance_m);
  const points = parseTrackPoints(text);
  const summary = extractGpxMetadata(text, points);
  return {
    track: points.length
      ? trackOf(points, duration_s, summary.movingS, distance_m || summary.distanceM)
      : null,
    summary,
  };
}

function trackOf(
  points: readonly TrackPoint[],
  durationS: number,
  movingS: number,
  reportedM: number,
): ActivityTrack {
  const end = points.at(-1)!;
  // The device's distance may differ from that of its positions.
  const stretch = end.cumDist > 0 ? reportedM / end.cumDist : 1;
  const totalDistance = Math.round(end.cumDist * stretch);
  const byTime = points.length < 2 || end.cumTime > 0;
  const hadPauses = !movingS || end.cumTime - movingS > PAUSE_S;
  const t = hadPauses ? withoutPauses(points) : column(points, ({ cumTime }) => cumTime);
  const skipM = durationS > 0 ? (SKIP_S * totalDistance) / durationS : totalDistance * 0.02;
  const unwrapped = longitudeUnwrapper();
  return {
    points: {
      lat: column(points, ({ lat }) => lat),
      lon: column(points, ({ lon }) => unwrapped(lon)),
      t,
      d: column(points, ({ cumDist }) => cumDist * stretch),
    },
    starts: startsAmong(points),
    mode: byTime ? 'time' : 'distance',
    maxVal: byTime ? t.at(-1)! : totalDistance,
    skip: byTime ? SKIP_S : skipM,
  };
}

/** The track as the list knows it. Shown until the file is read, which takes a moment for a long ride. */
export function sketchOf(places: readonly TrackPlace[]): ReplayTrack {
  const unwrapped = longitudeUnwrapper();
  const still = new Float64Array(places.length);
  return {
    points: {
      lat: Float64Array.from(places, ({ lat }) => lat),
      lon: Float64Array.from(places, ({ lon }) => unwrapped(lon)),
      t: still,
      d: still,
    },
    starts: startsAmong(places),
    mode: 'distance',
    maxVal: 0,
  };
}

/**
 * A step between two points counts as a pause if it takes at least this many seconds, and this many times the usual
 * step.
 */
const PAUSE_S = 30;
const PAUSE_STEPS = 5;

/**
 * The replay's time at each point. Pauses are left out: steps during which nothing was recorded and hardly any
 * distance covered.
 */
function withoutPauses(points: readonly TrackPoint[]): Float64Array {
  const last = points.at(-1)!;
  const shortest = Math.max(PAUSE_S, (PAUSE_STEPS * last.cumTime) / points.length);
  const slow = last.cumDist / last.cumTime / 2;
  let paused = 0;
  return column(points, ({ cumTime, cumDist }, i) => {
    const before = points[i - 1];
    const step = before ? cumTime - before.cumTime : 0;
    // Without a signal, as in a tunnel, people keep moving.
    if (before && step > shortest && (cumDist - before.cumDist) / step < slow) paused += step - 1;
    return cumTime - paused;
  });
}

/** Five times as fast as `Float64Array.from`. */
function column(
  points: readonly TrackPoint[],
  read: (point: TrackPoint, at: number) => number,
): Float64Array {
  const values = new Float64Array(points.length);
  points.forEach((point, at) => {
    values[at] = read(point, at);
  });
  return values;
}
