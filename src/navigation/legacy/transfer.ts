import { base64ToBytes, bytesToBase64 } from '../../base/bytes.ts';
import { either } from '../../base/language.ts';
import {
  readLegacyNav,
  readLegacyRegion,
  writeLegacyRegion,
  writeLegacyWaypoints,
} from '../../devices/watch/connector.ts';
import type { NavRoute } from '../../devices/watch/navigationRegions.ts';
import type { WatchRoute } from '../../phone/modules/ambitUsb.ts';
import { type SpareWaypoints, spareWaypoints, withinRoom } from '../routeLimits.ts';
import { nameOnWatch } from '../routeNames.ts';
import { storedLatin } from './fields.ts';
import {
  appendLegacyRoutes,
  headOf,
  isWholeRegion,
  POINT_SIZE,
  POINTS_OFFSET,
  parseRoutes,
  ROUTE_REGION_ADDR,
  type RouteRegionHead,
  routeDistanceM,
} from './routeRegion.ts';
import {
  encodeWaypoints,
  type LegacyWaypoint,
  legacyRouteWaypoints,
  listedWaypoints,
  MAX_LIST_WAYPOINTS,
} from './waypointList.ts';

/** Routes and waypoints to and from a watch of the first generation, each on a link that is open. */

export interface LegacyRouteRegion extends RouteRegionHead {
  /** From the head through the last point. */
  bytes: Uint8Array;
}

/** Enough to tell how much of the region is in use. */
const HEAD_READ = 64;
const LONGEST_REGION = 0x30000;
/** The watch takes a write only with this value. */
const WRITE_VALUE = 0xffffffff;

/**
 * Adds the route to those on the watch, and its waypoints to the watch's list. Nothing can be taken off these watches: one
 * that is there already stays as it is, and another one gets a name of its own.
 */
export async function sendLegacyRoute(
  route: WatchRoute,
  spare: SpareWaypoints = spareWaypoints(route),
): Promise<{ routesKept: number; nameOnWatch: string; leftOut: readonly string[] }> {
  const region = await backupLegacyRoutes();
  const held = region ? parseRoutes(bytesToBase64(region.bytes)) : [];
  const routesKept = held.length;
  const packed = (name: string) => [{ name, points: route.points, distanceM: routeDistanceM(route.points) }];
  const [sent] = parseRoutes(bytesToBase64(appendLegacyRoutes(null, packed(route.name))));
  const isThere = (name: string) => held.some((one) => one.name === name && hasSameLine(one, sent!));
  const names = held.map((one) => one.name);
  const name = await nameOnWatch(route.name, names, storedLatin, isThere);

  const listed = listedWaypoints(await readLegacyNav());
  const hasWaypoints = listed.some(({ routeName }) => routeName === name);
  if (isThere(name) && hasWaypoints) return { routesKept, nameOnWatch: name, leftOut: [] };
  const { waypoints, leftOut } = withinRoom(route, spare, MAX_LIST_WAYPOINTS - listed.length);
  const added = legacyRouteWaypoints(name, waypoints);
  if (listed.length + added.length > MAX_LIST_WAYPOINTS) {
    throw new Error(
      either(
        `${listed.length} POIs and route waypoints are on the watch and this route adds ${added.length}; it holds ${MAX_LIST_WAYPOINTS}. Remove some first.`,
        `La montre a ${listed.length} POI et waypoints de route, et cette route en ajoute ${added.length} ; elle en contient ${MAX_LIST_WAYPOINTS} au plus. Retirez-en d’abord.`,
      ),
    );
  }
  // The link may have been lost between the two writes: then only the waypoints are missing.
  const next = isThere(name) ? region!.bytes : appendLegacyRoutes(region?.bytes ?? null, packed(name));
  await writeRouteRegion(
    next,
    either('The watch did not accept the route write.', 'La montre a refusé l’écriture de la route.'),
  );
  if ((await writeList([...listed, ...added])) < 0) {
    throw new Error(
      either(
        'Route written, but the watch did not accept its waypoints.',
        'Route écrite, mais la montre a refusé ses waypoints.',
      ),
    );
  }
  await expectRoutes(
    next,
    either(
      'The route region did not read back as written.',
      'La relecture des routes ne correspond pas à ce qui a été écrit.',
    ),
  );
  return { routesKept, nameOnWatch: name, leftOut };
}

const hasSameLine = (a: NavRoute, b: NavRoute): boolean =>
  JSON.stringify(a.points) === JSON.stringify(b.points);

/** None where the watch holds no routes. */
export async function backupLegacyRoutes(): Promise<LegacyRouteRegion | null> {
  const headBytes = await readRegionStart(HEAD_READ);
  if (!headBytes.length) {
    throw new Error(
      either('Could not read the route region.', 'Impossible de lire les routes de la montre.'),
    );
  }
  const head = headOf(headBytes);
  if (!head?.pointCount) return null;
  const size = POINTS_OFFSET + POINT_SIZE * head.pointCount;
  if (size > LONGEST_REGION) return null;
  const bytes = await readRegionStart(size);
  if (bytes.length < size) {
    throw new Error(
      either(
        `Short route read (${bytes.length}/${size}).`,
        `Lecture des routes incomplète (${bytes.length}/${size}).`,
      ),
    );
  }
  return { ...head, bytes: bytes.subarray(0, size) };
}

/** None where the watch holds no places. */
export async function backupLegacyWaypoints(): Promise<LegacyWaypoint[] | null> {
  const listed = listedWaypoints(await readLegacyNav());
  return listed.length ? listed.map(({ index, ...waypoint }) => waypoint) : null;
}

/** A damaged region would be taken by the watch as it is, and not be removed again. */
export function expectRouteRegion(image: Uint8Array): void {
  if (!headOf(image)) {
    throw new Error(
      either(
        'That backup is not a valid route region.',
        'Cette sauvegarde ne contient pas de routes valides.',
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

/** Replaces all routes on the watch. */
export async function restoreLegacyRoutes(image: Uint8Array): Promise<{ routeCount: number }> {
  expectRouteRegion(image);
  await writeRouteRegion(
    image,
    either('The watch did not accept the route write.', 'La montre a refusé l’écriture de la route.'),
  );
  await expectRoutes(
    image,
    either(
      'Route region did not read back as written.',
      'La relecture des routes ne correspond pas à ce qui a été écrit.',
    ),
  );
  return { routeCount: headOf(image)!.routeCount };
}

/** Replaces all places on the watch, which costs it its routes: those are written again. */
export async function restoreLegacyWaypoints(
  waypoints: readonly LegacyWaypoint[],
): Promise<{ count: number }> {
  const region = await backupLegacyRoutes();
  if ((await writeList(waypoints)) < 0) {
    throw new Error(
      either('The watch did not accept the waypoint write.', 'La montre a refusé l’écriture des waypoints.'),
    );
  }
  if (region) {
    await writeRouteRegion(
      region.bytes,
      either(
        'POIs restored, but re-writing the routes failed - check the watch.',
        'POI restaurés, mais la réécriture des routes a échoué : vérifiez la montre.',
      ),
    );
  }
  const { length } = listedWaypoints(await readLegacyNav());
  if (length !== waypoints.length) {
    throw new Error(
      either(
        `Waypoints did not read back (${length}/${waypoints.length}).`,
        `Relecture des waypoints incomplète (${length}/${waypoints.length}).`,
      ),
    );
  }
  return { count: length };
}

const readRegionStart = async (length: number): Promise<Uint8Array> =>
  base64ToBytes((await readLegacyRegion(ROUTE_REGION_ADDR, length)) || '');

async function writeRouteRegion(image: Uint8Array, refusal: string): Promise<void> {
  if (!(await writeLegacyRegion(ROUTE_REGION_ADDR, bytesToBase64(image), WRITE_VALUE))) {
    throw new Error(refusal);
  }
}

const writeList = (waypoints: readonly LegacyWaypoint[]): Promise<number> =>
  writeLegacyWaypoints(bytesToBase64(encodeWaypoints(waypoints)));

async function expectRoutes(written: Uint8Array, failure: string): Promise<void> {
  const head = headOf(await readRegionStart(HEAD_READ));
  if (head?.routeCount !== headOf(written)?.routeCount) throw new Error(failure);
}
