export interface TrackPoint {
  lat: number;
  lon: number;
}

const MAX_POINTS = 200;

/** The track of a GPX text for a small picture: at most 200 points, both ends among them. */
export function quickTrack(gpx: string): TrackPoint[] {
  const points: TrackPoint[] = [];
  let from = gpx.indexOf('<trkpt');
  while (from >= 0) {
    const end = gpx.indexOf('>', from);
    if (end < 0) break;
    const tag = gpx.slice(from, end);
    const lat = attribute(tag, 'lat="');
    const lon = attribute(tag, 'lon="');
    if (Number.isFinite(lat) && Number.isFinite(lon)) points.push({ lat, lon });
    from = gpx.indexOf('<trkpt', end + 1);
  }
  return thin(points);
}

function attribute(tag: string, opening: string): number {
  const at = tag.indexOf(opening);
  return at < 0 ? Number.NaN : Number.parseFloat(tag.slice(at + opening.length));
}

function thin(points: TrackPoint[]): TrackPoint[] {
  if (points.length <= MAX_POINTS) return points;
  const step = (points.length - 1) / (MAX_POINTS - 1);
  return Array.from({ length: MAX_POINTS }, (_, at) => points[Math.round(at * step)]!);
}
