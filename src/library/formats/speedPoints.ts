import { cleanTrack } from './cleanTrack.ts';
import { plainTracks, visitPoints } from './gpxPoints.ts';

/** A fix for the speed analysis. */
export interface SpeedPoint {
  lat: number;
  lon: number;
  /** Milliseconds. */
  time: number;
  /** The device's own speed in metres per second. */
  dopplerSpeed: number | null;
  sat: number | null;
  hdop: number | null;
}

export const tooFewPoints = () => new Error('not enough GPS points');

const SPEED = /<(?:[A-Za-z0-9]+:)?speed>\s*([^<\s][^<]*)<\/(?:[A-Za-z0-9]+:)?speed>/;

/** In order of time. */
export function gpxToPoints(gpxText: string): SpeedPoint[] {
  const xml = plainTracks(gpxText);
  const written: SpeedPoint[] = [];
  visitPoints(xml, (lat, lon, _, time, from, to) => {
    if (Number.isNaN(time)) return;
    const speed = Number.parseFloat(SPEED.exec(xml.slice(from, to))?.[1] ?? '');
    const dopplerSpeed = Number.isFinite(speed) && speed >= 0 ? speed : null;
    written.push({ lat, lon, time, dopplerSpeed, sat: null, hdop: null });
  });
  const points = cleanPoints(written);
  if (points.length < 2) throw tooFewPoints();
  return points;
}

/** Without wrong times and places. */
export function cleanPoints(points: readonly SpeedPoint[]): SpeedPoint[] {
  const { kept, times, isPlaced } = cleanTrack({
    times: points.map(({ time }) => time),
    latitudes: points.map(({ lat }) => lat),
    longitudes: points.map(({ lon }) => lon),
  });
  return kept.flatMap((i, at) => (isPlaced[at] ? [{ ...points[i]!, time: times[at]! }] : []));
}
