import { base64ToBytes, bytesToBase64, concat } from '../../base/bytes.ts';
import { fileStamp } from '../../base/dates.ts';
import { either } from '../../base/language.ts';
import {
  type DeviceInfo,
  getDeviceInfo,
  readPoiListRaw,
  writeRoutes,
} from '../../devices/watch/connector.ts';
import { isWaypoint, type LegacyWaypoint, MAX_LIST_WAYPOINTS } from '../../devices/watch/legacyPlaces.ts';
import { isAmbit12, takesRoutes, watchFamily } from '../../devices/watch/models.ts';
import { decodeNavigation, navUsedSizes } from '../../devices/watch/navigationRegions.ts';
import { expectShownWatch, shownWatch } from '../../devices/watch/shownWatch.ts';
import { linkedJob } from '../../devices/watch/watchJobs.ts';
import { watchPart } from '../../devices/watch/watchParts.ts';
import { allOrNothing, type Covered } from '../../devices/watch/wholeWrites.ts';
import type { WatchRoute } from '../../phone/modules/ambitUsb.ts';
import { phone } from '../../phone/phone.ts';
import { json } from '../../phone/preferences.ts';
import { saveFileAs } from '../../phone/userFiles.ts';
import { endsWhole, findMagic } from '../../watchconfig/sbem.ts';
import { backupLegacyRoutes, backupLegacyWaypoints } from '../legacy/heldNavigation.ts';
import { damagedBackup, expectRouteRegion, restoreLegacyNavigation } from '../legacy/transfer.ts';
import { poiEntries } from '../pois/poiList.ts';
import { existingRoutesToKeep } from '../routeLimits.ts';
import { readNavRegions, readUsedRegions } from '../routes/navigationOnWatch.ts';
import { backupPath, backupsWith, newPrefix } from './backupFiles.ts';
import { archiveNow } from './dedozevArchive.ts';

/** Copies of what a watch holds of routes and places. */

const WAYPOINTS = 'waypoints.bin';
const ROUTES = 'routes.bin';
const POIS = 'pois.bin';
const LEGACY_ROUTES = 'legacy-routes.bin';
const LEGACY_WAYPOINTS = 'legacy-waypoints.json';

export interface NavBackupEntry {
  prefix: string;
  createdAt: number;
  /** Of a watch of the first generation. */
  legacy: boolean;
  legacyRoutes: boolean;
  legacyWaypoints: boolean;
  /** Of a later watch; earlier versions of the app left them out. */
  pois: boolean;
}

/** The newest first. */
export const listNavBackups = async (): Promise<NavBackupEntry[]> =>
  (await backupsWith([WAYPOINTS, ROUTES, POIS, LEGACY_ROUTES, LEGACY_WAYPOINTS])).map(
    ({ prefix, createdAt, endings }) => {
      const legacyRoutes = endings.includes(LEGACY_ROUTES);
      const legacyWaypoints = endings.includes(LEGACY_WAYPOINTS);
      return {
        prefix,
        createdAt,
        legacy: legacyRoutes || legacyWaypoints,
        legacyRoutes,
        legacyWaypoints,
        pois: endings.includes(POIS),
      };
    },
  );

/** The one file of a backup that is worth handing on. */
export function sharedFileOf({ prefix, legacy, legacyRoutes }: NavBackupEntry): string {
  if (!legacy) return backupPath(prefix, ROUTES);
  return backupPath(prefix, legacyRoutes ? LEGACY_ROUTES : LEGACY_WAYPOINTS);
}

/** In the form of the watch that is connected; the codename counts where that one doesn't tell its own. */
export const createNavBackup = (codename?: string): Promise<void> =>
  linkedJob(async () => {
    const watch = await getDeviceInfo().catch(() => null);
    const model = watch?.model || codename;
    if (watchFamily(model) === 'dedozev') return archiveNow().then(() => {});
    if (await backUp(isAmbit12({ ...watch, model }))) return;
    throw new Error(
      either(
        'This watch has no routes or POIs to back up.',
        'Cette montre n’a ni itinéraire ni POI à sauvegarder.',
      ),
    );
  });

/** Whether there was anything. */
async function backUp(isLegacy: boolean): Promise<boolean> {
  const { files } = phone();
  const held = isLegacy ? await readLegacy() : await readRegions();
  const prefix = await newPrefix();
  const paths = held.map(([ending]) => backupPath(prefix, ending));
  try {
    for (const [at, [, bytes]] of held.entries()) await files.writeBytes(paths[at]!, bytes);
  } catch (error) {
    // A part of a backup would pass for the whole, and a restore would take the rest off the watch.
    for (const path of paths) await files.remove(path).catch(() => {});
    throw error;
  }
  return held.length > 0;
}

type BackupFile = [ending: string, bytes: Uint8Array<ArrayBuffer>];

async function readLegacy(): Promise<BackupFile[]> {
  const [routes, waypoints] = [await backupLegacyRoutes(), await backupLegacyWaypoints()];
  return [
    ...(routes ? [[LEGACY_ROUTES, concat(routes.bytes)] satisfies BackupFile] : []),
    ...(waypoints
      ? [[LEGACY_WAYPOINTS, new TextEncoder().encode(JSON.stringify(waypoints))] satisfies BackupFile]
      : []),
  ];
}

async function readRegions(): Promise<BackupFile[]> {
  const [waypoints, routes] = await readNavRegions();
  return [
    [WAYPOINTS, base64ToBytes(waypoints)],
    [ROUTES, base64ToBytes(routes)],
    [POIS, concat(await watchPart('POIs').read(0, 0))],
  ];
}

/** Lets the user put the whole navigation into one file of their choice. */
export async function backupNavToFile(): Promise<void> {
  const { files, clock } = phone();
  const [waypoints, routes, pois] = await linkedJob(async () => {
    if (!isAmbit12(await getDeviceInfo().catch(() => null))) {
      return [...(await readNavRegions()), (await readPoiListRaw()) || ''];
    }
    throw new Error(
      either(
        'An Ambit or Ambit 2 can’t be saved in this form. “Create backup now” keeps its routes and POIs.',
        'Une Ambit ou Ambit 2 ne peut pas être enregistrée sous cette forme. « Créer une sauvegarde » garde ses itinéraires et ses POI.',
      ),
    );
  });
  const createdAt = clock.now();
  const name = `dravik-nav-backup-${fileStamp(createdAt)}.ambitbak`;
  const path = `${files.caches}/${name}`;
  const backup = {
    format: 'ambit-nav-backup',
    version: 1,
    createdAt,
    routes_b64: routes,
    waypoints_b64: waypoints,
    pois_b64: pois,
  };
  await files.writeText(path, JSON.stringify(backup));
  try {
    await saveFileAs(path, name, 'application/octet-stream');
  } finally {
    files.remove(path).catch(() => {});
  }
}

/**
 * Replaces all routes and places on the watch; those that it has become a backup of their own. Whatever can be checked is
 * checked before.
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
  const [legacyRoutes, list] = [await read(LEGACY_ROUTES), await read(LEGACY_WAYPOINTS)];
  const isLegacy = Boolean(legacyRoutes ?? list);
  if (legacyRoutes) expectRouteRegion(legacyRoutes);
  const places = list ? readWaypoints(list) : [];
  const later = isLegacy ? null : readLater(await read(WAYPOINTS), await read(ROUTES), await read(POIS));
  return linkedJob(async () => {
    expectSameKind(await expectShownWatch(serial), isLegacy);
    await backUp(isLegacy);
    return later ? restoreRoutesAndPois(later) : restoreLegacyNavigation(legacyRoutes, places);
  });
}

interface LaterNavigation {
  routes: WatchRoute[];
  /** None in a backup that holds only routes. */
  pois: Uint8Array | null;
}

function readLater(
  waypoints: Uint8Array | null,
  routes: Uint8Array | null,
  pois: Uint8Array | null,
): LaterNavigation {
  if (!waypoints || !routes || (pois?.length && !endsWhole(pois, findMagic(pois)))) throw damagedBackup();
  const [waypointText, routeText] = [bytesToBase64(waypoints), bytesToBase64(routes)];
  const endless = Number.POSITIVE_INFINITY;
  const { waypointUsed, routeUsed } = navUsedSizes(waypointText, routeText, endless, endless);
  const isWhole = (file: Uint8Array, used: number) =>
    used <= file.length || (file.length > 0 && file.every((byte) => byte === ERASED));
  if (!isWhole(waypoints, waypointUsed) || !isWhole(routes, routeUsed)) throw damagedBackup();
  const nowSec = Math.floor(phone().clock.now() / 1000);
  return { routes: existingRoutesToKeep(decodeNavigation(waypointText, routeText), '', nowSec), pois };
}

/** Of a region to which nothing was ever written. */
const ERASED = 0xff;

async function restoreRoutesAndPois({ routes, pois }: LaterNavigation) {
  const before = await watchPart('POIs').read(0, 0);
  const list: Covered[] = pois ? [{ part: 'POIs', address: 0, before, images: [pois] }] : [];
  await allOrNothing([...(await readUsedRegions()), ...list], async () => {
    await writeRoutes(routes);
    if (pois) await watchPart('POIs').write(pois, 0, before);
  });
  const places = pois ? poiEntries(pois).filter(({ poi }) => poi) : [];
  return { routeCount: routes.length, waypointCount: places.length };
}

function readWaypoints(file: Uint8Array): LegacyWaypoint[] {
  const waypoints = waypointList.read(new TextDecoder().decode(file));
  if (!waypoints) throw damagedBackup();
  return waypoints;
}

const waypointList = json(
  (value): value is LegacyWaypoint[] =>
    Array.isArray(value) && value.length <= MAX_LIST_WAYPOINTS && value.every(isWaypoint),
);

/** Each kind keeps them in a form of its own. */
function expectSameKind(watch: DeviceInfo, isLegacy: boolean): void {
  if (takesRoutes(watch) && isAmbit12(watch) === isLegacy) return;
  throw new Error(
    either(
      `This backup comes from another kind of watch than the connected ${watch.name}. Nothing was written.`,
      `Cette sauvegarde vient d’un autre type de montre que la ${watch.name} connectée. Rien n’a été écrit.`,
    ),
  );
}
