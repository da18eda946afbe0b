import { base64ToBytes } from '../../base/bytes.ts';
import { getDeviceInfo, readPoiListRaw } from '../../devices/watch/connector.ts';
import { placeOf } from '../../devices/watch/legacyPlaces.ts';
import { isAmbit12 } from '../../devices/watch/models.ts';
import { linkedJob } from '../../devices/watch/watchJobs.ts';
import { cachedPois, type WatchPoi } from '../cachedPois.ts';
import { readWaypointList } from '../legacy/heldNavigation.ts';
import { poiEntries } from './poiList.ts';

/** Reads the POIs on the watch. The map pages show them until the next read. */
export const readOnWatchPois = (): Promise<WatchPoi[]> =>
  linkedJob(async () => {
    const pois = await readPoisFromWatch();
    await cachedPois.keep(pois);
    return pois;
  });

/** Needs an open link. */
export async function readPoisFromWatch(): Promise<WatchPoi[]> {
  const legacy = await readLegacyPois().catch(() => null);
  if (legacy) return legacy;
  const image = base64ToBytes((await readPoiListRaw()) || '');
  return poiEntries(image).flatMap(({ poi }) => poi ?? []);
}

/** Null on a later watch. The first generation's list also holds the waypoints of routes, at least two for each. */
async function readLegacyPois(): Promise<WatchPoi[] | null> {
  if (!isAmbit12(await getDeviceInfo())) return null;
  const listed = await readWaypointList();
  const routeOf = ({ routeName }: { routeName: string }) => routeName.trim();
  return listed
    .filter((place) => !routeOf(place) || listed.filter((one) => routeOf(one) === routeOf(place)).length < 2)
    .map((place) => ({ name: place.name || 'POI', ...placeOf(place) }));
}
