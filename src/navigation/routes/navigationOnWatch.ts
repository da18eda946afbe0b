import { bytesToBase64 } from '../../base/bytes.ts';
import { wholeNumber } from '../../base/figures.ts';
import { lengthM } from '../../base/geodesy.ts';
import { addTo } from '../../base/lists.ts';
import { getDeviceInfo, readLegacyRegion, readRegion } from '../../devices/watch/connector.ts';
import { type ListedWaypoint, placeOf } from '../../devices/watch/legacyPlaces.ts';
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
import { type PartName, type PartWrite, watchPart } from '../../devices/watch/watchParts.ts';
import { isRecord } from '../../phone/answers.ts';
import { json } from '../../phone/preferences.ts';
import { readWaypointList } from '../legacy/heldNavigation.ts';
import { HEAD_SIZE, parseHead, parseRoutes, ROUTE_REGION_ADDR, regionSize } from '../legacy/routeRegion.ts';
import { watchCache } from '../watchCache.ts';

/** Reads the routes and waypoints on a watch. */

const isNavigation = (value: unknown): value is WatchNavigation =>
  isRecord(value) &&
  Array.isArray(value.routes) &&
  value.routes.every((route) => isRecord(route) && Array.isArray(route.points)) &&
  Array.isArray(value.waypoints) &&
  value.waypoints.every(isRecord);

export const cachedNavigation = watchCache('corvell:cachedNavigation', json(isNavigation));

/** As last read from a watch; null once something was changed there. Nothing in the app calls this yet. */
export const getCachedNavigation: () => Promise<WatchNavigation | null> = cachedNavigation.get;

export const readOnWatchNavigation = (): Promise<WatchNavigation> =>
  linkedJob(async () => {
    const legacy = await readLegacyNavigation().catch(() => null);
    const navigation = legacy ?? navigationIn(await readUsedRegions());
    await cachedNavigation.keep(navigation);
    return navigation;
  });

export function navigationIn(regions: readonly PartWrite[]): WatchNavigation {
  const [waypoints = '', routes = ''] = regions.map(({ before }) => bytesToBase64(before));
  return decodeNavigation(waypoints, routes);
}

/** Reads the parts of the waypoint and route regions that are in use. Needs an open link. */
export async function readUsedRegions(): Promise<PartWrite[]> {
  const { waypointBase, waypointSize, routeBase, routeSize } = await readNavBases();
  const { waypointHeaderLen, routeHeaderLen } = navHeaderReadLen();
  const [waypointHead, routeHead] = await Promise.all([
    readRegion(waypointBase, Math.min(waypointHeaderLen, waypointSize)),
    readRegion(routeBase, Math.min(routeHeaderLen, routeSize)),
  ]);
  const { waypointUsed, routeUsed } = navUsedSizes(waypointHead, routeHead, waypointSize, routeSize);
  return Promise.all([
    readCovered('Waypoints', waypointBase, waypointUsed),
    readCovered('Routes', routeBase, routeUsed),
  ]);
}

const readCovered = async (part: PartName, address: number, length: number): Promise<PartWrite> => ({
  part,
  address,
  before: await watchPart(part).read(address, length),
  images: [],
});

/** Reads both regions completely. Needs an open link. */
export async function readNavRegions(): Promise<[waypoints: string, routes: string]> {
  const { waypointBase, waypointSize, routeBase, routeSize } = await readNavBases();
  const [waypoints, routes] = await Promise.all([
    readCovered('Waypoints', waypointBase, waypointSize),
    readCovered('Routes', routeBase, routeSize),
  ]);
  return [bytesToBase64(waypoints.before), bytesToBase64(routes.before)];
}

/** Null on a later watch. */
async function readLegacyNavigation(): Promise<WatchNavigation | null> {
  if (!isAmbit12(await getDeviceInfo())) return null;
  const free: ListedWaypoint[] = [];
  const byRoute = new Map<string, ListedWaypoint[]>();
  const legacyPlaces = await readWaypointList();
  for (const place of legacyPlaces) {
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
  const waypoints = free.map(freePlace);
  if (routes.length) return { routes, waypoints, legacyPlaces };
  // Sending a route leaves the waypoints of routes without a line alone, like the user's own places.
  return {
    routes: listed,
    waypoints,
    legacyPlaces: legacyPlaces.map((place) => ({ ...place, routeName: '' })),
  };
}

/** A route without a line of its own leads from waypoint to waypoint. */
function routeOf(name: string, places: readonly ListedWaypoint[]): NavRoute {
  const points = places
    .toSorted((a, b) => a.index - b.index)
    .map((place) => ({ ...placeOf(place), ele: null }));
  return { name, points, distanceM: wholeNumber(lengthM(points)), ascentM: 0, descentM: 0 };
}

const freePlace = (place: ListedWaypoint): NavWaypoint => ({
  name: place.name || 'Waypoint',
  routeName: '',
  ...placeOf(place),
});

async function readRegionRoutes(): Promise<NavRoute[]> {
  const head = parseHead(await readLegacyRegion(ROUTE_REGION_ADDR, HEAD_SIZE));
  if (!head?.routeCount) return [];
  return parseRoutes(await readLegacyRegion(ROUTE_REGION_ADDR, regionSize(head.pointCount)));
}
