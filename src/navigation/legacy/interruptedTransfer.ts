import { messageOf } from '../../app/errors.ts';
import { base64ToBytes, bytesToBase64, sameBytes } from '../../base/bytes.ts';
import { either } from '../../base/language.ts';
import { unfinishedWrites } from '../../devices/watch/unfinishedWrites.ts';
import { codeOf } from '../../phone/nativeModules.ts';
import {
  backupLegacyRoutes,
  REFUSAL,
  readWaypointList,
  writeRouteRegion,
  writeWaypointList,
} from './heldNavigation.ts';
import { isWholeRegion } from './routeRegion.ts';
import type { LegacyWaypoint } from './waypointList.ts';

/**
 * A route of the first generation has its line among the routes and its waypoints among the places, written one after the
 * other. When the link breaks in between, the watch keeps half of it. So what it held and what it is to hold stay on the
 * phone until all is written, and the next job with this watch writes the rest.
 */

export interface LegacyNavigation {
  /** None where the watch holds no routes, or those that it holds stay. */
  routes: Uint8Array | null;
  places: readonly LegacyWaypoint[];
}

/** Routes as base64 text. */
interface Stored {
  routes: string;
  places: readonly LegacyWaypoint[];
}

const interrupted = unfinishedWrites<{ before: Stored; after: Stored }>('ambit.interruptedRoutesWrite.v1');

const stored = ({ routes, places }: LegacyNavigation): Stored => ({
  routes: routes ? bytesToBase64(routes) : '',
  places,
});

export async function writeWhole<T>(
  before: LegacyNavigation,
  after: LegacyNavigation,
  write: () => Promise<T>,
): Promise<T> {
  const { forget } = await interrupted.begin({ before: stored(before), after: stored(after) });
  try {
    const result = await write();
    await forget();
    return result;
  } catch (error) {
    if (codeOf(error) !== REFUSAL) throw brokenOff(error);
    await forget();
    throw error;
  }
}

const brokenOff = (error: unknown) =>
  new Error(
    either(
      `The link to the watch broke off (${messageOf(error)}). Connect it again: if it has only a part of this, the app then writes the rest.`,
      `La liaison avec la montre s’est interrompue (${messageOf(error)}). Reconnectez-la : si elle n’en a qu’une partie, l’app écrit alors le reste.`,
    ),
  );

/** What an earlier job left half written on this watch; on a link that is open. */
export async function finishInterruptedTransfer(): Promise<void> {
  const unfinished = await interrupted.find();
  if (!unfinished) return;
  const { before, after } = unfinished.value;
  if (await isHalf(before, after)) {
    try {
      await writeWaypointList(after.places);
      if (after.routes) await writeRouteRegion(base64ToBytes(after.routes));
    } catch (error) {
      if (codeOf(error) === REFUSAL) await unfinished.forget();
      throw error;
    }
  }
  await unfinished.forget();
}

/** Whether the watch holds neither state, and nothing that came to it since. */
async function isHalf(before: Stored, after: Stored): Promise<boolean> {
  const routes = (await backupLegacyRoutes())?.bytes;
  const places = (await readWaypointList()).map(keyOf);
  const hasRoutes = (state: Stored) => sameBytes(routes ?? new Uint8Array(), base64ToBytes(state.routes));
  const hasPlaces = (state: Stored) => String(places) === String(state.places.map(keyOf));
  if ([before, after].some((state) => hasRoutes(state) && hasPlaces(state))) return false;
  const known = new Set([...before.places, ...after.places].map(keyOf));
  const areRoutesOurs = !routes || !isWholeRegion(routes) || hasRoutes(before) || hasRoutes(after);
  return areRoutesOurs && places.every((place) => known.has(place));
}

const keyOf = ({ name, routeName, lat_e7, lon_e7 }: LegacyWaypoint): string =>
  [name, routeName, lat_e7, lon_e7].join('\t');
