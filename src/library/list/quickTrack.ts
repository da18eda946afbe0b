import type { Place } from '../../base/geodesy.ts';
import { plainXml, visitPoints } from '../formats/gpxPoints.ts';

const MAX_POINTS = 200;

/** The track of a GPX text for a small picture: at most 200 points, both ends among them. */
export function quickTrack(gpx: string): Place[] {
  const points: Place[] = [];
  visitPoints(plainXml(gpx), (lat, lon) => points.push({ lat, lon }));
  if (points.length <= MAX_POINTS) return points;
  const step = (points.length - 1) / (MAX_POINTS - 1);
  return Array.from({ length: MAX_POINTS }, (_, at) => points[Math.round(at * step)]!);
}
