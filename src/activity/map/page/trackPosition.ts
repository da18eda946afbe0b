/** The points of a track in columns. Sending these to a page is several times faster than an array of records. */
export interface ReplayPoints {
  lat: Float64Array;
  lon: Float64Array;
  /** Seconds and metres since the start. */
  t: Float64Array;
  d: Float64Array;
}

export type ReplayMode = 'time' | 'distance';

export interface TrackPosition {
  lat: number;
  lon: number;
  /** Metres since the start. */
  dist: number;
}

/**
 * The position on the track after `value` seconds or metres. Beyond the last point, it continues along the last
 * segment. Null for a track with fewer than two points.
 */
export function trackPosition(
  { lat, lon, t, d }: ReplayPoints,
  mode: ReplayMode,
  value: number,
): TrackPosition | null {
  if (t.length < 2) return null;
  const values = mode === 'time' ? t : d;
  let low = 0;
  let high = values.length - 1;
  while (low <= high) {
    const middle = (low + high) >> 1;
    const at = values[middle]!;
    if (at < value) low = middle + 1;
    else if (at > value) high = middle - 1;
    else {
      low = middle;
      break;
    }
  }
  const to = Math.min(low, values.length - 1);
  const from = Math.max(0, to - 1);
  const step = values[to]! - values[from]!;
  const ratio = step > 0 ? (value - values[from]!) / step : 0;
  const between = (column: Float64Array) => column[from]! + (column[to]! - column[from]!) * ratio;
  return { lat: between(lat), lon: between(lon), dist: between(d) };
}
