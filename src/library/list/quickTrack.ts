import type { Place } from '../../base/geodesy.ts';
import { evenly } from '../../base/lists.ts';
import { plainXml, visitPoints } from '../formats/gpxPoints.ts';

const MAX_POINTS = 200;

/** The track of a GPX text for a small picture: at most 200 points, both ends among them. */
export function quickTrack(gpx: string): Place[] {
  const points: Place[] = [];
  visitPoints(plainXml(gpx), (lat, lon) => points.push({ lat, lon }));
  return evenly(points, MAX_POINTS);
}
