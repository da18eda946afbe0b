import { base64ToBytes, bytesToBase64 } from '../../base/bytes.ts';
import { either } from '../../base/language.ts';
import {
  readLegacyNav,
  readLegacyRegion,
  writeLegacyRegion,
  writeLegacyWaypoints,
} from '../../devices/watch/connector.ts';
import { CodedError } from '../../phone/nativeModules.ts';
import { headOf, POINT_SIZE, POINTS_OFFSET, ROUTE_REGION_ADDR, type RouteRegionHead } from './routeRegion.ts';
import { encodeWaypoints, type LegacyWaypoint, listedWaypoints } from './waypointList.ts';

/** The two places in which a watch of the first generation keeps its navigation, each on a link that is open. */

export interface LegacyRouteRegion extends RouteRegionHead {
  /** From the head through the last point. */
  bytes: Uint8Array;
}

/** Enough to tell how much of the region is in use. */
const HEAD_READ = 64;
const LONGEST_REGION = 0x30000;
/** The watch takes a write only with this value. */
const WRITE_VALUE = 0xffffffff;

/** The watch answered, and didn't take it. */
export const REFUSAL = 'WATCH_REFUSAL';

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

export const readList = async () => listedWaypoints(await readLegacyNav());

/** None where the watch holds no places. */
export async function backupLegacyWaypoints(): Promise<LegacyWaypoint[] | null> {
  const listed = await readList();
  return listed.length ? listed.map(({ index, ...waypoint }) => waypoint) : null;
}

export const readRegionStart = async (length: number): Promise<Uint8Array> =>
  base64ToBytes((await readLegacyRegion(ROUTE_REGION_ADDR, length)) || '');

export async function writeRouteRegion(image: Uint8Array, refusal = routesRefused()): Promise<void> {
  if (await writeLegacyRegion(ROUTE_REGION_ADDR, bytesToBase64(image), WRITE_VALUE)) return;
  throw new CodedError(REFUSAL, refusal);
}

const routesRefused = () =>
  either('The watch did not accept the route write.', 'La montre a refusé l’écriture de la route.');

export async function writeList(
  waypoints: readonly LegacyWaypoint[],
  refusal = either(
    'The watch did not accept the waypoint write.',
    'La montre a refusé l’écriture des waypoints.',
  ),
): Promise<void> {
  if ((await writeLegacyWaypoints(bytesToBase64(encodeWaypoints(waypoints)))) >= 0) return;
  throw new CodedError(REFUSAL, refusal);
}

export async function expectRoutes(written: Uint8Array, failure: string): Promise<void> {
  const head = headOf(await readRegionStart(HEAD_READ));
  if (head?.routeCount !== headOf(written)?.routeCount) throw new Error(failure);
}
