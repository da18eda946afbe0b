import { parseRouteGpx, placesOf } from './gpxRoute.ts';
import { pointsToGpx } from './pointsToGpx.ts';
import { shapingPoints } from './simplifyRoute.ts';
import { textOfGpx } from './storedGpx.ts';

/** A route for a device that holds more of it than the watch: thinned to its own limit, straight from the source. */
export function thinnedGpx(source: string | Uint8Array, name: string, mostPoints: number): string {
  const { points } = parseRouteGpx(textOfGpx(source), name);
  const kept = shapingPoints(points, mostPoints).map((at) => points[at]!);
  return pointsToGpx(name, placesOf(kept));
}
