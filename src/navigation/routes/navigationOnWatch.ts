import { base64ToBytes } from '../../base/bytes.ts';
import { wholeNumber } from '../../base/figures.ts';
import { haversineM } from '../../base/geodesy.ts';
import { either } from '../../base/language.ts';
import { addTo } from '../../base/lists.ts';
import { getDeviceInfo, readLegacyRegion, readRegion } from '../../devices/watch/connector.ts';
import { readNavBases } from '../../devices/watch/memoryMap.ts';
import { isAmbit12 } from '../../devices/watch/models.ts';
import {
  decodeNavigation,
  type NavRoute,
  type NavWaypoint,
  navHeaderReadLen,
  navUsedSizes,
  type WatchNavigation,
} from '../../devices/watch/navigationRegions.ts';
import { linkedJob } from '../../devices/watch/watchJobs.ts';
import { isRecord } from '../../phone/answers.ts';
import { json } from '../../phone/preferences.ts';
import { readWaypointList } from '../legacy/heldNavigation.ts';
import { finishInterruptedTransfer } from '../legacy/interruptedTransfer.ts';
import {
  HEAD_SIZE,
  POINT_SIZE,
  POINTS_OFFSET,
  parseHead,
  parseRoutes,
  ROUTE_REGION_ADDR,
} from '../legacy/routeRegion.ts';
import type { ListedWaypoint } from '../legacy/waypointList.ts';
import { watchCache } from '../watchCache.ts';

/** The routes and waypoints that a watch holds. */

const isNavigation = (value: unknown): value is WatchNavigation =>
  isRecord(value) &&
  Array.isArray(value.routes) &&
  value.routes.every((route) => isRecord(route) && Array.isArray(route.points)) &&
  Array.isArray(value.waypoints) &&
  value.waypoints.every(isRecord);

export const cachedNavigation = watchCache('corvell:cachedNavigation', json(isNavigation));

/** As last read from a watch; none since something was changed there. Nothing in the app calls this yet. */
export const getCachedNavigation: () => Promise<WatchNavigation | null> = cachedNavigation.get;

export const readOnWatchNavigation = (): Promise<WatchNavigation> =>
  linkedJob(async () => {
    const legacy = await readLegacyNavigation().catch(() => null);
    const navigation = legacy ?? (await readAmbit3Navigation());
    await cachedNavigation.keep(navigation);
    return navigation;
  });

/** On a link that is open. Reads no more than what is in use. */
export async function readAmbit3Navigation(): Promise<WatchNavigation> {
  const { waypointBase, waypointSize, routeBase, routeSize } = await readNavBases();
  const { waypointHeaderLen, routeHeaderLen } = navHeaderReadLen();
  const [waypointHead, routeHead] = await Promise.all([
    readRegion(waypointBase, Math.min(waypointHeaderLen, waypointSize)),
    readRegion(routeBase, Math.min(routeHeaderLen, routeSize)),
  ]);
  const { waypointUsed, routeUsed } = navUsedSizes(waypointHead, routeHead, waypointSize, routeSize);
  const [waypoints, routes] = await Promise.all([
    readWhole(waypointBase, waypointUsed),
    readWhole(routeBase, routeUsed),
  ]);
  return decodeNavigation(waypoints, routes);
}

/** The whole regions, on a link that is open. */
export async function readNavRegions(): Promise<[waypoints: string, routes: string]> {
  const { waypointBase, waypointSize, routeBase, routeSize } = await readNavBases();
  return Promise.all([readWhole(waypointBase, waypointSize), readWhole(routeBase, routeSize)]);
}

/** What is cut short decodes as fewer routes, and those alone would be written back. */
async function readWhole(address: number, length: number): Promise<string> {
  const read = await readRegion(address, length);
  const { length: got } = base64ToBytes(read);
  if (got >= length) return read;
  throw new Error(
    either(
      'The watch gave only a part of it. Connect it again.',
      'La montre n’en a donné qu’une partie. Reconnectez-la.',
    ),
  );
}

/** None on a later watch. */
async function readLegacyNavigation(): Promise<WatchNavigation | null> {
  if (!isAmbit12(await getDeviceInfo())) return null;
  await finishInterruptedTransfer();
  const free: ListedWaypoint[] = [];
  const byRoute = new Map<string, ListedWaypoint[]>();
  for (const place of await readWaypointList()) {
    const route = place.routeName.trim();
    if (route) addTo(byRoute, route, place);
    else free.push(place);
  }
  const listed: NavRoute[] = [];
  for (const [name, places] of byRoute) {
    if (places.length > 1) listed.push(routeOf(name, places));
    else free.push(...places);
  }
  const routes = await readRegionRoutes().catch(() => []);
  return { routes: routes.length ? routes : listed, waypoints: free.map(freePlace) };
}

/** Without its own line, a route goes from waypoint to waypoint. */
function routeOf(name: string, places: readonly ListedWaypoint[]): NavRoute {
  const points = places
    .toSorted((a, b) => a.index - b.index)
    .map(({ lat_e7, lon_e7 }) => ({ latitude: lat_e7 / 1e7, longitude: lon_e7 / 1e7, altitude: null }));
  const lengthM = points.reduce((sum, to, at) => {
    const from = points[at - 1] ?? to;
    return sum + haversineM(from.latitude, from.longitude, to.latitude, to.longitude);
  }, 0);
  return { name, points, distanceM: wholeNumber(lengthM), ascentM: 0, descentM: 0 };
}

const freePlace = ({ name, lat_e7, lon_e7 }: ListedWaypoint): NavWaypoint => ({
  name: name || 'Waypoint',
  routeName: '',
  latitude: lat_e7 / 1e7,
  longitude: lon_e7 / 1e7,
});

async function readRegionRoutes(): Promise<NavRoute[]> {
  const head = parseHead(await readLegacyRegion(ROUTE_REGION_ADDR, HEAD_SIZE));
  if (!head?.routeCount) return [];
  const size = POINTS_OFFSET + POINT_SIZE * head.pointCount;
  return parseRoutes(await readLegacyRegion(ROUTE_REGION_ADDR, size));
}
