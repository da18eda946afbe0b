/*
 * Reads routes and places from the connected watch and keeps them as files that share a prefix, or
 * as one file that the user saves elsewhere. Which files a backup has depends on the kind of
 * watch, and the listing tells the kinds apart by these file endings alone. Reading from the watch
 * happens within a linked job. The restore also calls the saving function, from a job of its own,
 * to keep what it is about to replace.
 */
import { base64ToBytes, concat } from '../../base/bytes.ts';
import { fileStamp } from '../../base/dates.ts';
import { either } from '../../base/language.ts';
import { getDeviceInfo, readPoiListRaw } from '../../devices/watch/connector.ts';
import { isAmbit12, watchFamily } from '../../devices/watch/models.ts';
import { linkedJob } from '../../devices/watch/watchJobs.ts';
import { watchPart } from '../../devices/watch/watchParts.ts';
import { phone } from '../../phone/phone.ts';
import { saveFileAs } from '../../phone/userFiles.ts';
import { backupLegacyRoutes, backupLegacyWaypoints } from '../legacy/heldNavigation.ts';
import { readNavRegions } from '../routes/navigationOnWatch.ts';
import { backupPath, backupsWith, newPrefix } from './backupFiles.ts';
import { archiveNow } from './dedozevArchive.ts';

/** Backups of a watch's routes and places. */

export const WAYPOINTS = 'waypoints.bin';
export const ROUTES = 'routes.bin';
export const POIS = 'pois.bin';
export const LEGACY_ROUTES = 'legacy-routes.bin';
export const LEGACY_WAYPOINTS = 'legacy-waypoints.json';

export interface NavBackupEntry {
  prefix: string;
  createdAt: number;
  /** From a first-generation watch. */
  legacy: boolean;
  legacyRoutes: boolean;
  legacyWaypoints: boolean;
  /** From a later watch; earlier versions of the app didn't save them. */
  pois: boolean;
}

/** Newest first. */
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

/** The file in a backup that is worth sharing. */
export function sharedFileOf({ prefix, legacy, legacyRoutes }: NavBackupEntry): string {
  // A later watch's backup is shared by its routes file. A legacy one may hold only waypoints, so
  // its routes file is chosen only if it exists.
  if (!legacy) return backupPath(prefix, ROUTES);
  return backupPath(prefix, legacyRoutes ? LEGACY_ROUTES : LEGACY_WAYPOINTS);
}

/** Saves a backup in the format of the connected watch. `codename` is used only if the watch doesn't report its own. */
export const createNavBackup = (codename?: string): Promise<void> =>
  linkedJob(async () => {
    // A failed query doesn't stop the backup: the model then comes from the codename, which also
    // replaces an empty model.
    const watch = await getDeviceInfo().catch(() => null);
    const model = watch?.model || codename;
    // This already runs in a linked job, so it calls the plain archive function and not the one
    // that would start another job inside this one.
    if (watchFamily(model) === 'dedozev') {
      await archiveNow();
      return;
    }
    if (await backUp(isAmbit12({ ...watch, model }))) return;
    throw new Error(
      either(
        'This watch has no routes or POIs to back up.',
        'Cette montre n’a ni itinéraire ni POI à sauvegarder.',
      ),
    );
  });

/** Returns whether there was anything to save. */
export async function backUp(isLegacy: boolean): Promise<boolean> {
  const { files } = phone();
  // Everything is read before the first file is written, so a failed read leaves no files behind.
  const held = isLegacy ? await readLegacy() : await readRegions();
  const prefix = await newPrefix();
  // The paths are fixed before writing so that the cleanup also covers the file whose write failed
  // halfway. Removing a path that was not reached yet may fail, which is ignored.
  const paths = held.map(([ending]) => backupPath(prefix, ending));
  try {
    for (const [at, [, bytes]] of held.entries()) await files.writeBytes(paths[at]!, bytes);
  } catch (error) {
    // An incomplete backup would look complete, and restoring it would remove the rest from the watch.
    for (const path of paths) await files.remove(path).catch(() => {});
    // The caller gets the error of the write, not one from the cleanup.
    throw error;
  }
  // False is possible only for a legacy watch that holds neither routes nor waypoints: for a later
  // one the list has three entries, even if they hold no places.
  return held.length > 0;
}

type BackupFile = [ending: string, bytes: Uint8Array<ArrayBuffer>];

async function readLegacy(): Promise<BackupFile[]> {
  // The awaits stand in one array but run one after the other: the waypoints are asked for once
  // the routes have arrived. A part the watch doesn't hold gets no file at all, rather than an
  // empty one.
  const [routes, waypoints] = [await backupLegacyRoutes(), await backupLegacyWaypoints()];
  return [
    ...(routes ? [[LEGACY_ROUTES, concat(routes.bytes)] satisfies BackupFile] : []),
    ...(waypoints
      ? [[LEGACY_WAYPOINTS, new TextEncoder().encode(JSON.stringify(waypoints))] satisfies BackupFile]
      : []),
  ];
}

/**
 * Routes and waypoints arrive as base64 and are stored as raw bytes; the restore encodes them
 * again before it decodes the navigation.
 */
async function readRegions(): Promise<BackupFile[]> {
  const [waypoints, routes] = await readNavRegions();
  return [
    [WAYPOINTS, base64ToBytes(waypoints)],
    [ROUTES, base64ToBytes(routes)],
    [POIS, concat(await watchPart('POIs').read(0, 0))],
  ];
}

/** Saves all routes and places to one file, where the user chooses. */
export async function backupNavToFile(): Promise<void> {
  const { files, clock } = phone();
  // The job covers only the reading, so the watch isn't held while the user chooses where to save.
  // The three values stay base64 text here, because they go into JSON.
  const [waypoints, routes, pois] = await linkedJob(async () => {
    if (!isAmbit12(await getDeviceInfo().catch(() => null))) {
      return [...(await readNavRegions()), (await readPoiListRaw()) || ''];
    }
    throw new Error(
      either(
        'This doesn’t work with an Ambit or Ambit 2. Use “Create backup now” instead.',
        'Cela ne fonctionne pas avec une Ambit ou une Ambit 2. Utilisez plutôt « Créer une sauvegarde ».',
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
  // The file is first written to the caches folder, as saving works from a path.
  await files.writeText(path, JSON.stringify(backup));
  try {
    await saveFileAs(path, name, 'application/octet-stream');
  } finally {
    // The temporary copy goes whether saving worked or failed. This isn't awaited, and a failed
    // removal doesn't hide the outcome of saving.
    files.remove(path).catch(() => {});
  }
}
