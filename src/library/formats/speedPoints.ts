import { longitudeUnwrapper } from '../../base/geodesy.ts';
import { cleanTrack } from './cleanTrack.ts';
import { plainTracks, visitPoints } from './gpxPoints.ts';

/** A GPS position for the speed analysis. */
export interface SpeedPoint {
  lat: number;
  /** Exceeds 180 if the track crosses the date line. */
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

/** Changes the longitudes in place, so that a track across the date line can be measured and drawn like any other. */
export function inOnePiece(points: SpeedPoint[]): SpeedPoint[] {
  const unwrapped = longitudeUnwrapper();
  for (const point of points) point.lon = unwrapped(point.lon);
  return points;
}

/** The points without wrong times and positions. */
export function cleanPoints(points: readonly SpeedPoint[]): SpeedPoint[] {
  const { kept, times, isPlaced } = cleanTrack({
    times: points.map(({ time }) => time),
    latitudes: points.map(({ lat }) => lat),
    longitudes: points.map(({ lon }) => lon),
  });
  return inOnePiece(kept.flatMap((i, at) => (isPlaced[at] ? [{ ...points[i]!, time: times[at]! }] : [])));
}
