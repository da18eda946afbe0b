import { parseRouteGpx } from './gpxRoute.ts';
import { pointsToGpx } from './pointsToGpx.ts';
import { offLineM, shapingPoints } from './simplifyRoute.ts';
import { textOfGpx } from './storedGpx.ts';

/**
 * A route for a device that holds more of it than the watch: thinned to its own limit, straight from the source.
 * `offRoadM`: how far the road lies off it at its worst.
 */
export function thinnedGpx(
  source: string | Uint8Array,
  name: string,
  mostPoints: number,
): { gpx: string; offRoadM: number } {
  const { points } = parseRouteGpx(textOfGpx(source), name);
  const kept = shapingPoints(points, mostPoints);
  const thinned = kept.map((at) => points[at]!);
  return { gpx: pointsToGpx(name, thinned), offRoadM: offLineM(points, kept) };
}
