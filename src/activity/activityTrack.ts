import type { ShownActivity } from '../app/routes.ts';
import { longitudesInARow, startsAmong, type TrackPlace } from '../base/geodesy.ts';
import {
  extractGpxMetadata,
  type GpxMetadata,
  parseTrackPoints,
  type TrackPoint,
} from '../library/formats/activityGpx.ts';
import { readTrackFile } from '../library/formats/trackFile.ts';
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
  toldM: number,
): ActivityTrack {
  const end = points.at(-1)!;
  // The device may tell another length than its places.
  const stretch = end.cumDist > 0 ? toldM / end.cumDist : 1;
  const totalDistance = Math.round(end.cumDist * stretch);
  const byTime = points.length < 2 || end.cumTime > 0;
  const hadPauses = !movingS || end.cumTime - movingS > PAUSE_S;
  const t = hadPauses ? withoutPauses(points) : column(points, ({ cumTime }) => cumTime);
  const skipM = durationS > 0 ? (SKIP_S * totalDistance) / durationS : totalDistance * 0.02;
  const inARow = longitudesInARow();
  return {
    points: {
      lat: column(points, ({ lat }) => lat),
      lon: column(points, ({ lon }) => inARow(lon)),
      t,
      d: column(points, ({ cumDist }) => cumDist * stretch),
    },
    starts: startsAmong(points),
    mode: byTime ? 'time' : 'distance',
    maxVal: byTime ? t.at(-1)! : totalDistance,
    skip: byTime ? SKIP_S : skipM,
  };
}

/** The track as far as the list knew it: shown until its file is read, which for a long ride takes a moment. */
export function sketchOf(places: readonly TrackPlace[]): ReplayTrack {
  const inARow = longitudesInARow();
  const still = new Float64Array(places.length);
  return {
    points: {
      lat: Float64Array.from(places, ({ lat }) => lat),
      lon: Float64Array.from(places, ({ lon }) => inARow(lon)),
      t: still,
      d: still,
    },
    starts: startsAmong(places),
    mode: 'distance',
    maxVal: 0,
  };
}

/** A step between points is a pause when it takes so long, in seconds and as against the usual one. */
const PAUSE_S = 30;
const PAUSE_STEPS = 5;

/** The time at each point on the replay's clock, which doesn't wait where nothing was recorded and hardly any way made. */
function withoutPauses(points: readonly TrackPoint[]): Float64Array {
  const last = points.at(-1)!;
  const shortest = Math.max(PAUSE_S, (PAUSE_STEPS * last.cumTime) / points.length);
  const slow = last.cumDist / last.cumTime / 2;
  let paused = 0;
  return column(points, ({ cumTime, cumDist }, i) => {
    const before = points[i - 1];
    const step = before ? cumTime - before.cumTime : 0;
    // Without a signal, as in a tunnel, one moves on.
    if (before && step > shortest && (cumDist - before.cumDist) / step < slow) paused += step - 1;
    return cumTime - paused;
  });
}

/** `Float64Array.from` takes five times as long. */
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
