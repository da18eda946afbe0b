export interface ReplayPoint {
  lat: number;
  lon: number;
  /** Seconds and metres since the start. */
  t: number;
  d: number;
}

export type ReplayMode = 'time' | 'distance';

export interface TrackPosition {
  lat: number;
  lon: number;
  /** Metres since the start. */
  dist: number;
}

/**
 * Where the track is after `value` seconds or metres. Past the last point it goes on along the last segment;
 * null for a track that leads nowhere.
 */
export function trackPosition(
  points: readonly ReplayPoint[],
  mode: ReplayMode,
  value: number,
): TrackPosition | null {
  if (points.length < 2) return null;
  const key = mode === 'time' ? 't' : 'd';
  let low = 0;
  let high = points.length - 1;
  while (low <= high) {
    const middle = (low + high) >> 1;
    const at = points[middle]![key];
    if (at < value) low = middle + 1;
    else if (at > value) high = middle - 1;
    else {
      low = middle;
      break;
    }
  }
  const index = Math.min(low, points.length - 1);
  const to = points[index]!;
  const from = points[Math.max(0, index - 1)]!;
  const ratio = to[key] > from[key] ? (value - from[key]) / (to[key] - from[key]) : 0;
  const between = (a: number, b: number) => a + (b - a) * ratio;
  return {
    lat: between(from.lat, to.lat),
    lon: between(from.lon, to.lon),
    dist: between(from.d, to.d),
  };
}
