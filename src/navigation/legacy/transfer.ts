import { bytesToBase64 } from '../../base/bytes.ts';
import { either } from '../../base/language.ts';
import { storedLatin } from '../../devices/watch/legacyFields.ts';
import {
  encodeWaypoints,
  type LegacyWaypoint,
  legacyRouteWaypoints,
  MAX_LIST_WAYPOINTS,
  placeOf,
} from '../../devices/watch/legacyPlaces.ts';
import type { NavRoute } from '../../devices/watch/navigationRegions.ts';
import { type PartImage, writeWhole } from '../../devices/watch/wholeWrites.ts';
import type { WatchRoute } from '../../phone/modules/ambitUsb.ts';
import { MOST_MOVED_M, pointsWithRoom } from '../pointRoom.ts';
import { tiedToPoints } from '../routeLimits.ts';
import { nameOnWatch, rememberSent, type SentRoutes, sentRoutes } from '../routeNames.ts';
import { offLineM } from '../simplifyRoute.ts';
import { type FittingWaypoints, NONE_OPTIONAL, type OptionalWaypoints, shareRoom } from '../waypointRoom.ts';
import { backupLegacyRoutes, type LegacyRouteRegion, readWaypointList } from './heldNavigation.ts';
import {
  appendLegacyRoutes,
  headOf,
  isWholeRegion,
  type NewLegacyRoute,
  parseRoutes,
  ROUTE_REGION_ADDR,
  routeDistanceM,
} from './routeRegion.ts';

/** Sends routes and waypoints to a first-generation watch. The link must be open. */

/** The part of the list that routes leave free for the user's own places. */
const KEPT_FOR_PLACES = 0.1;

/**
 * Adds the route to those on the watch, and its waypoints to the watch's list. Routes can't be removed from these
 * watches. A route that is already there isn't added again, and a different one with its name gets another name.
 */
export async function sendLegacyRoute(
  route: WatchRoute,
  optional: OptionalWaypoints = NONE_OPTIONAL,
): Promise<{ routesKept: number; nameOnWatch: string; fitting: FittingWaypoints }> {
  const region = await backupLegacyRoutes();
  const held = region ? parseRoutes(bytesToBase64(region.bytes)) : [];
  const routesKept = held.length;
  const listed = await readWaypointList();
  const known = await sentRoutes.get();
  const { name, own, fitting, places, lines } = makeLegacyRoom(held, listed, route, optional, known);
  const added = legacyRouteWaypoints(name, fitting.waypoints);
  if (places.length + added.length > MAX_LIST_WAYPOINTS) {
    throw new Error(
      either(
        `The watch holds ${MAX_LIST_WAYPOINTS} POIs, including those along routes. It has ${places.length}, and this route adds ${added.length}. Remove some on the watch first.`,
        `La montre ne peut contenir que ${MAX_LIST_WAYPOINTS} POI, y compris ceux des itinéraires. Elle en a ${places.length}, et cet itinéraire en ajoute ${added.length}. Retirez-en d’abord sur la montre.`,
      ),
    );
  }
  const next = own
    ? region!.bytes
    : appendLegacyRoutes(region?.bytes ?? null, [packed(route, name)], pointsWithRoom([...lines, route]));
  await rememberSent(name, sentAs(route));
  await writeWhole([inRouteRegion(next, region), placesImage([...places, ...added])]);
  return { routesKept, nameOnWatch: name, fitting };
}

const packed = ({ points }: WatchRoute, name: string): NewLegacyRoute => ({
  name,
  points,
  distanceM: routeDistanceM(points),
});

const sentAs = ({ name }: WatchRoute) => ({ name, source: '' });

/**
 * Finds the route's name and its earlier copy on the watch, and what stays there next to it: the places, and the other
 * routes with their waypoints.
 */
export function makeLegacyRoom(
  routes: readonly NavRoute[],
  all: readonly LegacyWaypoint[],
  route: WatchRoute,
  optional: OptionalWaypoints,
  known: SentRoutes,
) {
  const [sent] = parseRoutes(bytesToBase64(appendLegacyRoutes(null, [packed(route, route.name)])));
  const { name, own } = nameOnWatch(known, sentAs(route), routes, storedLatin, (one) =>
    hasSameLine(one, sent!),
  );
  const held = routes.filter((one) => one !== own);
  // A route that is already there gets its waypoints again: some may have made room for others, or another phone may
  // have left it without any.
  const listed = all.filter(({ routeName }) => routeName !== own?.name);
  const names = held.map(({ name }) => name);
  const ofRoutes = names.map((name, i) =>
    listed.filter(({ routeName }) => routeName === name && names.indexOf(name) === i),
  );
  const others = held.map((one, i) => {
    const points = one.points.map(({ lat, lon }) => ({ lat, lon, alt: null }));
    const waypoints = tiedToPoints(
      ofRoutes[i]!.map((place) => ({ name: place.name, ...placeOf(place) })),
      points,
    );
    return { ...one, points, waypoints, timestampSec: 0 };
  });
  const room = MAX_LIST_WAYPOINTS - listed.length + ofRoutes.flat().length;
  const shared = shareRoom(others, route, optional, Math.ceil(room * (1 - KEPT_FOR_PLACES)));
  const gone = new Set(
    others.flatMap(({ waypoints }, i) =>
      ofRoutes[i]!.filter((_, at) => !shared.others[i]!.waypoints.includes(waypoints[at]!)),
    ),
  );
  return {
    name: own?.name ?? name,
    own,
    fitting: shared.fitting,
    places: listed.filter((place) => !gone.has(place)),
    lines: shared.others,
  };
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

/** Whether the route on the watch has the points that were sent, except for some that made room for other routes. */
function hasSameLine(held: NavRoute, sent: NavRoute): boolean {
  const kept: number[] = [];
  sent.points.forEach(({ lat, lon }, at) => {
    const next = held.points[kept.length];
    if (next?.lat === lat && next.lon === lon) kept.push(at);
  });
  const hasEnds = kept[0] === 0 && kept.at(-1) === sent.points.length - 1;
  return hasEnds && kept.length === held.points.length && offLineM(sent.points, kept) <= MOST_MOVED_M;
}

/** Throws if the region can't be restored. The watch would accept a damaged one, and it couldn't be removed again. */
export function expectRouteRegion(image: Uint8Array): void {
  if (!headOf(image)) {
    throw new Error(
      either(
        'This backup has no routes that can be restored.',
        'Cette sauvegarde ne contient aucun itinéraire à restaurer.',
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

/** Replaces all routes and places on the watch. If `routes` is null, the watch has no routes afterwards. */
export async function restoreLegacyNavigation(
  routes: Uint8Array | null,
  places: readonly LegacyWaypoint[],
): Promise<{ routeCount: number; waypointCount: number }> {
  const held = await backupLegacyRoutes();
  const image = routes ?? (held && appendLegacyRoutes(null, []));
  // Writing a new list of places erases the watch's routes, so they are written after it.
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
