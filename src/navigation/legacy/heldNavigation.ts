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
      either(
        'The routes of the watch can’t be read. Connect it again.',
        'Les itinéraires de la montre sont illisibles. Reconnectez-la.',
      ),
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
        'The watch gave only a part of its routes. Connect it again.',
        'La montre n’a donné qu’une partie de ses itinéraires. Reconnectez-la.',
      ),
    );
  }
  return { ...head, bytes: bytes.subarray(0, size) };
}

export const readWaypointList = async () => listedWaypoints(await readLegacyNav());

/** None where the watch holds no places. */
export async function backupLegacyWaypoints(): Promise<LegacyWaypoint[] | null> {
  const listed = await readWaypointList();
  return listed.length ? listed.map(({ index, ...waypoint }) => waypoint) : null;
}

export const readRegionStart = async (length: number): Promise<Uint8Array> =>
  base64ToBytes((await readLegacyRegion(ROUTE_REGION_ADDR, length)) || '');

export async function writeRouteRegion(image: Uint8Array, refusal = routesRefused()): Promise<void> {
  if (await writeLegacyRegion(ROUTE_REGION_ADDR, bytesToBase64(image), WRITE_VALUE)) return;
  throw new CodedError(REFUSAL, refusal);
}

const routesRefused = () =>
  either('The watch didn’t take the route.', 'La montre n’a pas pris l’itinéraire.');

export async function writeWaypointList(
  waypoints: readonly LegacyWaypoint[],
  refusal = either('The watch didn’t take the POIs.', 'La montre n’a pas pris les POI.'),
): Promise<void> {
  if ((await writeLegacyWaypoints(bytesToBase64(encodeWaypoints(waypoints)))) >= 0) return;
  throw new CodedError(REFUSAL, refusal);
}

export async function expectRoutes(written: Uint8Array): Promise<void> {
  const head = headOf(await readRegionStart(HEAD_READ));
  if (head?.routeCount === headOf(written)?.routeCount) return;
  throw new Error(
    either(
      'The watch didn’t keep all of its routes. Look at them there, then try again.',
      'La montre n’a pas gardé tous ses itinéraires. Vérifiez-les sur la montre, puis réessayez.',
    ),
  );
}
