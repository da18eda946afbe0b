import { bytesToBase64 } from '../../base/bytes.ts';
import { either } from '../../base/language.ts';
import { storedLatin } from '../../devices/watch/legacyFields.ts';
import {
  encodeWaypoints,
  type LegacyWaypoint,
  legacyRouteWaypoints,
  MAX_LIST_WAYPOINTS,
} from '../../devices/watch/legacyPlaces.ts';
import type { NavRoute } from '../../devices/watch/navigationRegions.ts';
import { type PartImage, writeWhole } from '../../devices/watch/wholeWrites.ts';
import type { WatchRoute } from '../../phone/modules/ambitUsb.ts';
import { NONE_SPARE, type SpareWaypoints, type TakenWaypoints, withinRoom } from '../routeLimits.ts';
import { nameOnWatch } from '../routeNames.ts';
import { backupLegacyRoutes, type LegacyRouteRegion, readWaypointList } from './heldNavigation.ts';
import {
  appendLegacyRoutes,
  headOf,
  isWholeRegion,
  parseRoutes,
  ROUTE_REGION_ADDR,
  routeDistanceM,
} from './routeRegion.ts';

/** Routes and waypoints to a watch of the first generation, each on a link that is open. */

/**
 * Adds the route to those on the watch, and its waypoints to the watch's list. Nothing can be taken off these watches: one
 * that is there already stays as it is, and another one gets a name of its own.
 */
export async function sendLegacyRoute(
  route: WatchRoute,
  spare: SpareWaypoints = NONE_SPARE,
): Promise<{ routesKept: number; nameOnWatch: string; taken: TakenWaypoints }> {
  const region = await backupLegacyRoutes();
  const held = region ? parseRoutes(bytesToBase64(region.bytes)) : [];
  const routesKept = held.length;
  const packed = (name: string) => [{ name, points: route.points, distanceM: routeDistanceM(route.points) }];
  const [sent] = parseRoutes(bytesToBase64(appendLegacyRoutes(null, packed(route.name))));
  const isThere = (name: string) => held.some((one) => one.name === name && hasSameLine(one, sent!));
  const names = held.map((one) => one.name);
  const name = await nameOnWatch(route.name, names, storedLatin, isThere);

  const listed = await readWaypointList();
  const hasWaypoints = listed.some(({ routeName }) => routeName === name);
  if (isThere(name) && hasWaypoints) {
    return { routesKept, nameOnWatch: name, taken: withinRoom(route, spare, Number.POSITIVE_INFINITY) };
  }
  const taken = withinRoom(route, spare, MAX_LIST_WAYPOINTS - listed.length);
  const added = legacyRouteWaypoints(name, taken.waypoints);
  if (listed.length + added.length > MAX_LIST_WAYPOINTS) {
    throw new Error(
      either(
        `The watch holds ${MAX_LIST_WAYPOINTS} POIs, those along routes too. It has ${listed.length}, and this route adds ${added.length}. Remove some on the watch first.`,
        `La montre contient ${MAX_LIST_WAYPOINTS} POI au plus, y compris ceux des itinéraires. Elle en a ${listed.length}, et cet itinéraire en ajoute ${added.length}. Retirez-en d’abord sur la montre.`,
      ),
    );
  }
  // Another phone may have left it without its waypoints.
  const next = isThere(name) ? region!.bytes : appendLegacyRoutes(region?.bytes ?? null, packed(name));
  const places = [...listed, ...added];
  await writeWhole([inRouteRegion(next, region), placesImage(places)]);
  return { routesKept, nameOnWatch: name, taken };
}

const inRouteRegion = (image: Uint8Array, held: LegacyRouteRegion | null): PartImage => ({
  part: 'LegacyRoutes',
  address: ROUTE_REGION_ADDR,
  image,
  inUse: held?.bytes.length,
});

const placesImage = (places: readonly LegacyWaypoint[]): PartImage => ({
  part: 'LegacyPlaces',
  image: encodeWaypoints(places),
});

const hasSameLine = (a: NavRoute, b: NavRoute): boolean =>
  JSON.stringify(a.points) === JSON.stringify(b.points);

/** A damaged region would be taken by the watch as it is, and not be removed again. */
export function expectRouteRegion(image: Uint8Array): void {
  if (!headOf(image)) {
    throw new Error(
      either(
        'This backup holds no routes that can be written back.',
        'Cette sauvegarde ne contient pas d’itinéraires à réécrire.',
      ),
    );
  }
  if (!isWholeRegion(image)) throw damagedBackup();
}

export const damagedBackup = (): Error =>
  new Error(
    either(
      'This backup is damaged. Nothing was written to the watch.',
      'Cette sauvegarde est endommagée. Rien n’a été écrit sur la montre.',
    ),
  );

/** Replaces all routes and places on the watch; without routes, it has none afterwards. */
export async function restoreLegacyNavigation(
  routes: Uint8Array | null,
  places: readonly LegacyWaypoint[],
): Promise<{ routeCount: number; waypointCount: number }> {
  const held = await backupLegacyRoutes();
  const image = routes ?? (held && appendLegacyRoutes(null, []));
  // A new list of places costs the watch its routes: they come behind it.
  await writeWhole([placesImage(places), ...(image ? [inRouteRegion(image, held)] : [])]);
  return { routeCount: (routes && headOf(routes)?.routeCount) ?? 0, waypointCount: places.length };
}

/** Replaces all routes on the watch. Nothing in the app calls this yet. */
export async function restoreLegacyRoutes(image: Uint8Array): Promise<{ routeCount: number }> {
  expectRouteRegion(image);
  await writeWhole([inRouteRegion(image, await backupLegacyRoutes())]);
  return { routeCount: headOf(image)!.routeCount };
}

/** Replaces all places on the watch. Nothing in the app calls this yet. */
export async function restoreLegacyWaypoints(
  waypoints: readonly LegacyWaypoint[],
): Promise<{ count: number }> {
  const held = await backupLegacyRoutes();
  const { waypointCount } = await restoreLegacyNavigation(held?.bytes ?? null, waypoints);
  return { count: waypointCount };
}
