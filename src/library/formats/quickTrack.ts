import type { Place } from '../../base/geodesy.ts';
import { evenly } from '../../base/lists.ts';
import { parseTrackPoints } from './activityGpx.ts';

const MAX_POINTS = 200;

/** The track of a GPX text for a small picture: at most 200 points, both ends among them. */
export function quickTrack(gpx: string): Place[] {
  const points = evenly(parseTrackPoints(gpx), MAX_POINTS);
  return points.map(({ latitude, longitude }) => ({ lat: latitude, lon: longitude }));
}
