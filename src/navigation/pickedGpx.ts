import { messageOf } from '../app/errors.ts';
import { either } from '../base/language.ts';
import { fileNameOf } from '../phone/files.ts';
import type { WatchRoute } from '../phone/modules/ambitUsb.ts';
import { codeOf } from '../phone/nativeModules.ts';
import { phone } from '../phone/phone.ts';
import { pickGpxFile } from '../phone/userFiles.ts';
import type { GpxWaypoint } from './gpxRoute.ts';
import { inWorker } from './inWorker.ts';
import { saveToLibrary } from './routeLibrary.ts';

export interface PickedGpx {
  bytes: Uint8Array;
  fileName: string;
  /** The file's name without its extension. */
  name: string;
}

/** Lets the user pick a GPX file; null if they cancel. */
export async function pickRouteGpx(): Promise<PickedGpx | null> {
  const path = await pickGpxFile().catch((error) => {
    if (codeOf(error) === 'GPX_PICK_CANCELLED') return null;
    if (messageOf(error)) throw error;
    throw new Error(either('File selection failed', 'La sélection du fichier a échoué'));
  });
  if (path === null) return null;
  const fileName = fileNameOf(path);
  const bytes = await phone().files.readBytes(path);
  return { bytes, fileName, name: fileName.replace(/\.gpx$/i, '') };
}

/** Saves a picked file to the route library. Rejects if it has no route. */
export async function keepInLibrary({ bytes, name }: PickedGpx): Promise<void> {
  const route = await inWorker('openRoute', bytes, name, phone().clock.now());
  await saveToLibrary(route.name, bytes, route);
}

/** All places in a file that the user picks; null if they cancel. */
export async function pickAndParseWaypoints(): Promise<GpxWaypoint[] | null> {
  const picked = await pickRouteGpx();
  return picked && placesInFile(picked.bytes);
}

/** All places in a file. Rejects if there are none. */
export async function placesInFile(file: string | Uint8Array): Promise<GpxWaypoint[]> {
  const waypoints = await inWorker('openPlacesFile', file);
  if (waypoints.length) return waypoints;
  throw new Error(either('There are no POIs in this file.', 'Ce fichier ne contient aucun POI.'));
}

/**
 * The route in a file that the user picks, in the form that a watch accepts; null if they cancel.
 * Nothing in the app calls this yet.
 */
export async function pickAndParseRoute(): Promise<WatchRoute | null> {
  const picked = await pickRouteGpx();
  return picked && inWorker('openRoute', picked.bytes, picked.name, phone().clock.now());
}
