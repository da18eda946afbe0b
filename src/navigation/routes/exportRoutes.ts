import { either } from '../../base/language.ts';
import {
  decodeNavigation,
  type NavRoute,
  type NavWaypoint,
  navigationToGpx,
} from '../../devices/watch/navigationRegions.ts';
import { type JobPhase, reportedJob } from '../../devices/watch/reportedJob.ts';
import { phone } from '../../phone/phone.ts';
import { gpxFileName, saveGpx } from '../savedGpx.ts';
import { readNavRegions } from './navigationOnWatch.ts';

export type NavigationExportProgress =
  JobPhase<'reading'> | { phase: 'done'; routeCount: number; waypointCount: number };

export async function exportSingleRouteToGpx(route: NavRoute): Promise<void> {
  await saveGpx(gpxFileName(route.name, 'route'), navigationToGpx({ routes: [route], waypoints: [] }));
}

/** Nothing in the app calls this yet. */
export async function exportSingleWaypointToGpx(waypoint: NavWaypoint): Promise<void> {
  await saveGpx(
    gpxFileName(waypoint.name, 'waypoint'),
    navigationToGpx({ routes: [], waypoints: [waypoint] }),
  );
}

/**
 * Saves all routes and waypoints on the watch to one file. Never rejects: the outcome is the last thing reported.
 * Nothing in the app calls this yet.
 */
export const exportNavigationToGpx = (
  onProgress: (progress: NavigationExportProgress) => void,
): Promise<void> =>
  reportedJob(
    onProgress,
    'reading',
    either('The routes couldn’t be exported', 'Les itinéraires n’ont pas pu être exportés'),
    async () => {
      const navigation = decodeNavigation(...(await readNavRegions()));
      const [routeCount, waypointCount] = [navigation.routes.length, navigation.waypoints.length];
      if (!routeCount && !waypointCount) {
        throw new Error(
          either(
            'The watch has no routes or POIs to export',
            'La montre n’a ni itinéraire ni POI à exporter',
          ),
        );
      }
      await saveGpx(`navigation_${phone().clock.now()}.gpx`, navigationToGpx(navigation));
      onProgress({ phase: 'done', routeCount, waypointCount });
    },
  );
