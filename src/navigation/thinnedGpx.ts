import { parseRouteGpx } from './gpxRoute.ts';
import { pointsToGpx } from './pointsToGpx.ts';
import { offLineM, shapingPoints } from './simplifyRoute.ts';
import { textOfGpx } from './storedGpx.ts';

/**
 * Thins a route to a device's own limit. It starts from the source, because other devices hold more points
 * than the watch. `offRoadM`: the greatest distance between the road and the thinned line.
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
