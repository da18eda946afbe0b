import type { TrackPlace } from '../../base/geodesy.ts';
import { evenly } from '../../base/lists.ts';
import { parseTrackPoints } from './activityGpx.ts';

const MAX_POINTS = 200;

/** The track of a GPX text for a small picture: at most 200 points, including both ends. */
export function quickTrack(gpx: string): TrackPlace[] {
  let stretch = 0;
  const places = parseTrackPoints(gpx).map(({ lat, lon, isStart }) => {
    if (isStart) stretch++;
    return { lat, lon, stretch };
  });
  const few = evenly(places, MAX_POINTS);
  return few.map(({ lat, lon, stretch }, at) =>
    at && stretch !== few[at - 1]!.stretch ? { lat, lon, isStart: true } : { lat, lon },
  );
}
