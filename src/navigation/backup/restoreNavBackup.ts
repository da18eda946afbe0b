/*
 * Puts a saved backup back onto the watch in place of what it holds. The files are read and
 * checked first, without the watch. Then a linked job confirms the watch, backs up its present
 * data, clears the cached copies and writes. Legacy backups and later ones take separate paths
 * from the checks on, and the kind follows from which files exist under the prefix.
 */
import { bytesToBase64 } from '../../base/bytes.ts';
import { either } from '../../base/language.ts';
import { type DeviceInfo, writeRoutes } from '../../devices/watch/connector.ts';
import { isWaypoint, type LegacyWaypoint, MAX_LIST_WAYPOINTS } from '../../devices/watch/legacyPlaces.ts';
import { isAmbit12, takesRoutes } from '../../devices/watch/models.ts';
import { withRoutes } from '../../devices/watch/navigationImages.ts';
import { decodeNavigation, navUsedSizes } from '../../devices/watch/navigationRegions.ts';
import { expectShownWatch, shownWatch } from '../../devices/watch/shownWatch.ts';
import { linkedJob } from '../../devices/watch/watchJobs.ts';
import { type PartWrite, watchPart } from '../../devices/watch/watchParts.ts';
import { allOrNothing } from '../../devices/watch/wholeWrites.ts';
import type { WatchRoute } from '../../phone/modules/ambitUsb.ts';
import { phone } from '../../phone/phone.ts';
import { json } from '../../phone/preferences.ts';
import { endsWhole, findMagic } from '../../watchconfig/sbem.ts';
import { cachedPois } from '../cachedPois.ts';
import { damagedBackup, expectRouteRegion, restoreLegacyNavigation } from '../legacy/transfer.ts';
import { poiEntries } from '../pois/poiList.ts';
import { existingRoutesToKeep } from '../routeLimits.ts';
import { cachedNavigation, readUsedRegions } from '../routes/navigationOnWatch.ts';
import { backupPath } from './backupFiles.ts';
import { backUp, LEGACY_ROUTES, LEGACY_WAYPOINTS, POIS, ROUTES, WAYPOINTS } from './navBackups.ts';

/**
 * Replaces all routes and places on the watch, after saving a backup of them. Everything that can be checked is checked
 * before anything is written.
 */
export async function restoreNavBackup(
  prefix: string,
  serial = shownWatch(),
): Promise<{ routeCount: number; waypointCount: number }> {
  const { files } = phone();
  const read = async (ending: string) => {
    const path = backupPath(prefix, ending);
    return (await files.exists(path)) ? files.readBytes(path) : null;
  };
  // An absent file gives null, which is how the kind of backup is told: one of these two files is
  // enough to make it legacy.
  const [legacyRoutes, list] = [await read(LEGACY_ROUTES), await read(LEGACY_WAYPOINTS)];
  const isLegacy = Boolean(legacyRoutes ?? list);
  if (legacyRoutes) expectRouteRegion(legacyRoutes);
  const places = list ? readWaypoints(list) : [];
  const later = isLegacy ? null : readLater(await read(WAYPOINTS), await read(ROUTES), await read(POIS));
  return linkedJob(async () => {
    // Checked inside the job because another watch may have been connected while it waited for its
    // turn. The serial was settled when the restore was called.
    expectSameKind(await expectShownWatch(serial), isLegacy);
    // Must come before any write. If it throws, the restore ends with the watch unchanged.
    await backUp(isLegacy);
    // Cleared before writing, so that a write that fails midway can't leave cached copies of data
    // the watch may no longer hold.
    await Promise.all([cachedNavigation.clear(), cachedPois.clear()]);
    return later ? restoreRoutesAndPois(later) : restoreLegacyNavigation(legacyRoutes, places);
  });
}

interface LaterNavigation {
  routes: WatchRoute[];
  /** Null in a backup that holds only routes. */
  pois: Uint8Array | null;
}

function readLater(
  waypoints: Uint8Array | null,
  routes: Uint8Array | null,
  pois: Uint8Array | null,
): LaterNavigation {
  // Waypoints and routes are both required, even if one is blank. The POI file may be absent or
  // empty, but one with content has to end whole.
  if (!waypoints || !routes || (pois?.length && !endsWhole(pois, findMagic(pois)))) throw damagedBackup();
  const [waypointText, routeText] = [bytesToBase64(waypoints), bytesToBase64(routes)];
  // Infinite limits, so that the file's own length is what the used size is measured against
  // below.
  const endless = Number.POSITIVE_INFINITY;
  const { waypointUsed, routeUsed } = navUsedSizes(waypointText, routeText, endless, endless);
  // A file is whole if it holds all the bytes its contents claim: 5000 used bytes in a file of
  // 4096 mean a damaged one. A region full of 0xff has no meaningful size and passes too. The
  // length test is needed because every() is true for an empty file.
  const isWhole = (file: Uint8Array, used: number) =>
    used <= file.length || (file.length > 0 && file.every((byte) => byte === ERASED));
  if (!isWhole(waypoints, waypointUsed) || !isWhole(routes, routeUsed)) throw damagedBackup();
  const nowSec = Math.floor(phone().clock.now() / 1000);
  return { routes: existingRoutesToKeep(decodeNavigation(waypointText, routeText), '', nowSec), pois };
}

/** Fills a region that was never written to. */
const ERASED = 0xff;

async function restoreRoutesAndPois({ routes, pois }: LaterNavigation) {
  const before = await watchPart('POIs').read(0, 0);
  // Without a POI file the list stays empty, and the watch keeps the POIs it has.
  const list: PartWrite[] = pois ? [{ part: 'POIs', address: 0, before, images: [pois] }] : [];
  const regions = await withRoutes(await readUsedRegions(), routes);
  // The group gets the images of all parts, with the POIs as they were before, while the callback
  // does the actual writing: routes first, then POIs.
  await allOrNothing([...regions, ...list], async () => {
    await writeRoutes(routes);
    if (pois) await watchPart('POIs').write(pois, 0, before);
  });
  // Entries without a readable POI are left out of the reported count, though the file is written
  // in full.
  const places = pois ? poiEntries(pois).filter(({ poi }) => poi) : [];
  return { routeCount: routes.length, waypointCount: places.length };
}

function readWaypoints(file: Uint8Array): LegacyWaypoint[] {
  // Text that fails the check below gives no list and counts as damage. An empty list is valid and
  // passes.
  const waypoints = waypointList.read(new TextDecoder().decode(file));
  if (!waypoints) throw damagedBackup();
  return waypoints;
}

/**
 * One invalid waypoint, or one more than the limit, rejects the whole list, so that no part of it
 * is restored silently.
 */
const waypointList = json(
  (value): value is LegacyWaypoint[] =>
    Array.isArray(value) && value.length <= MAX_LIST_WAYPOINTS && value.every(isWaypoint),
);

/** Each kind of watch has its own format for routes and places. */
function expectSameKind(watch: DeviceInfo, isLegacy: boolean): void {
  // A legacy backup and a later watch give false === true, so it is refused, as is the reverse.
  if (takesRoutes(watch) && isAmbit12(watch) === isLegacy) return;
  throw new Error(
    either(
      `This backup comes from another kind of watch than the connected ${watch.name}. Nothing was written.`,
      `Cette sauvegarde vient d’un autre type de montre que la ${watch.name} connectée. Rien n’a été écrit.`,
    ),
  );
}
