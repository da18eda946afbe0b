import { fileStamp } from '../../base/dates.ts';
import { either } from '../../base/language.ts';
import { type DeviceInfo, getDeviceInfo } from '../../devices/watch/connector.ts';
import { isAmbit12, watchFamily } from '../../devices/watch/models.ts';
import { expectShownWatch, shownWatch } from '../../devices/watch/shownWatch.ts';
import { linkedJob } from '../../devices/watch/watchJobs.ts';
import { phone } from '../../phone/phone.ts';
import { json } from '../../phone/preferences.ts';
import { saveFileAs } from '../../phone/userFiles.ts';
import { backupLegacyRoutes, backupLegacyWaypoints } from '../legacy/heldNavigation.ts';
import { finishInterruptedTransfer } from '../legacy/interruptedTransfer.ts';
import { damagedBackup, expectRouteRegion, restoreLegacyNavigation } from '../legacy/transfer.ts';
import { isWaypoint, type LegacyWaypoint, MAX_LIST_WAYPOINTS } from '../legacy/waypointList.ts';
import { readNavRegions } from '../routes/navigationOnWatch.ts';
import { backupPath, backupsWith, newPrefix } from './backupFiles.ts';
import { archiveNow } from './dedozevArchive.ts';

/** Copies of what a watch holds of routes and places. Only those of the first generation can be written back. */

const WAYPOINTS = 'waypoints.bin';
const ROUTES = 'routes.bin';
const LEGACY_ROUTES = 'legacy-routes.bin';
const LEGACY_WAYPOINTS = 'legacy-waypoints.json';

export interface NavBackupEntry {
  prefix: string;
  createdAt: number;
  /** Of a watch of the first generation. */
  legacy: boolean;
  legacyRoutes: boolean;
  legacyWaypoints: boolean;
}

/** The newest first. */
export const listNavBackups = async (): Promise<NavBackupEntry[]> =>
  (await backupsWith([WAYPOINTS, ROUTES, LEGACY_ROUTES, LEGACY_WAYPOINTS])).map(
    ({ prefix, createdAt, endings }) => {
      const legacyRoutes = endings.includes(LEGACY_ROUTES);
      const legacyWaypoints = endings.includes(LEGACY_WAYPOINTS);
      return {
        prefix,
        createdAt,
        legacy: legacyRoutes || legacyWaypoints,
        legacyRoutes,
        legacyWaypoints,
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
    if (isAmbit12({ ...watch, model })) {
      if (await backUpLegacy()) return;
      throw new Error(
        either(
          'This watch has no routes or POIs to back up.',
          'Cette montre n’a ni itinéraire ni POI à sauvegarder.',
        ),
      );
    }
    if (watchFamily(model) === 'dedozev') await archiveNow();
    else await backUpRegions();
  });

/** Whether there was anything. */
async function backUpLegacy(): Promise<boolean> {
  const { files } = phone();
  await finishInterruptedTransfer();
  const prefix = await newPrefix();
  const routes = await backupLegacyRoutes();
  if (routes) await files.writeBytes(backupPath(prefix, LEGACY_ROUTES), routes.bytes);
  const waypoints = await backupLegacyWaypoints();
  if (waypoints) await files.writeText(backupPath(prefix, LEGACY_WAYPOINTS), JSON.stringify(waypoints));
  return !!routes || !!waypoints;
}

async function backUpRegions(): Promise<void> {
  const prefix = await newPrefix();
  const [waypoints, routes] = await readNavRegions();
  await phone().files.writeBase64(backupPath(prefix, WAYPOINTS), waypoints);
  await phone().files.writeBase64(backupPath(prefix, ROUTES), routes);
}

/** Lets the user put the whole navigation into one file of their choice. */
export async function backupNavToFile(): Promise<void> {
  const { files, clock } = phone();
  const [waypoints, routes] = await linkedJob(async () => {
    if (!isAmbit12(await getDeviceInfo().catch(() => null))) return readNavRegions();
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
  };
  await files.writeText(path, JSON.stringify(backup));
  try {
    await saveFileAs(path, name, 'application/octet-stream');
  } finally {
    files.remove(path).catch(() => {});
  }
}

/**
 * Replaces all routes and places on a watch of the first generation; those that it has become a backup of their own.
 * Whatever can be checked is checked before.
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
  const [routes, list] = [await read(LEGACY_ROUTES), await read(LEGACY_WAYPOINTS)];
  if (!routes && !list) {
    throw new Error(
      either(
        'This backup can’t be written back: it doesn’t come from an Ambit or Ambit 2.',
        'Cette sauvegarde ne peut pas être réécrite : elle ne vient pas d’une Ambit ou Ambit 2.',
      ),
    );
  }
  if (routes) expectRouteRegion(routes);
  const waypoints = list && readWaypoints(list);
  return linkedJob(async () => {
    expectFirstGeneration(await expectShownWatch(serial));
    await backUpLegacy();
    return restoreLegacyNavigation(routes, waypoints);
  });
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

/** The image would be written over whatever another watch keeps there. */
function expectFirstGeneration(watch: DeviceInfo): void {
  if (isAmbit12(watch)) return;
  throw new Error(
    either(
      `This backup is of an Ambit or Ambit 2, and the connected watch is a ${watch.name}. Nothing was written.`,
      `Cette sauvegarde vient d’une Ambit ou Ambit 2, et la montre connectée est une ${watch.name}. Rien n’a été écrit.`,
    ),
  );
}
