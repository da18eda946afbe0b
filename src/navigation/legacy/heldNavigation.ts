import { readLegacyNav } from '../../devices/watch/connector.ts';
import { type LegacyWaypoint, listedWaypoints } from '../../devices/watch/legacyPlaces.ts';
import { watchPart } from '../../devices/watch/watchParts.ts';
import { headOf, ROUTE_REGION_ADDR, type RouteRegionHead, regionSize } from './routeRegion.ts';

/** Reads the two parts of memory where a first-generation watch keeps its navigation. The link must be open. */

export interface LegacyRouteRegion extends RouteRegionHead {
  /** From the head to the end of the last point. */
  bytes: Uint8Array;
}

/** Enough to see how much of the region is in use. */
const HEAD_READ = 64;
const LONGEST_REGION = 0x30000;

/** Null when the watch has no routes. */
export async function backupLegacyRoutes(): Promise<LegacyRouteRegion | null> {
  const { read } = watchPart('LegacyRoutes');
  const head = headOf(await read(ROUTE_REGION_ADDR, HEAD_READ));
  if (!head?.pointCount) return null;
  const size = regionSize(head.pointCount);
  return size > LONGEST_REGION ? null : { ...head, bytes: await read(ROUTE_REGION_ADDR, size) };
}

export const readWaypointList = async () => listedWaypoints(await readLegacyNav());

/** Null when the watch has no places. */
export async function backupLegacyWaypoints(): Promise<LegacyWaypoint[] | null> {
  const listed = await readWaypointList();
  return listed.length ? listed.map(({ index, ...waypoint }) => waypoint) : null;
}
