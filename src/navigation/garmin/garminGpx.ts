import { messageOf } from '../../app/errors.ts';
import { either } from '../../base/language.ts';
import {
  type GarminDeviceInfo,
  type GarminVolume,
  listGpxDirFiles,
  readGpxDirFile,
} from '../../devices/garmin/garminStorage.ts';
import { ownNames } from '../../devices/garmin/ownNames.ts';
import { type GpxWaypoint, parseGpxWaypoints } from '../gpxRoute.ts';
import { inWorker } from '../inWorker.ts';
import type { RouteSketch } from '../routeSketch.ts';
import { saveGpx } from '../savedGpx.ts';

/** Reads the GPX files on the drives of a Garmin device. A file that can't be read never stops the others. */

export interface ExportedFile {
  fileName: string;
  /** The app's own copy. */
  localPath: string;
}

export type GarminExportProgress =
  { phase: 'reading' } | { phase: 'done'; count: number } | { phase: 'error'; error: string };

/** Whether a file is of the wanted kind. `ownNames` returns the device's names for itself; none for a card. */
export type IsWanted = (
  fileName: string,
  text: string,
  ownNames: () => Promise<readonly string[]>,
) => boolean | Promise<boolean>;

interface OnVolume {
  fileName: string;
  volumeIndex: number;
}

export type GarminRoutePreview = OnVolume & RouteSketch;

export interface GarminPoiPreview extends OnVolume {
  waypoint: GpxWaypoint;
  /** Its position in the file. */
  position: number;
}

/** The maker's own programs use this name. */
export const isGarminWaypointFile = (fileName: string): boolean => /^waypoints/i.test(fileName);
/** Nothing in the app calls this yet. */
export const isGarminRouteFile = (fileName: string): boolean => !isGarminWaypointFile(fileName);

/** Whatever its name, a file with only places isn't a route, and neither is a track that the device recorded. */
export const holdsPlaces = (fileName: string, text: string): boolean =>
  isGarminWaypointFile(fileName) || (/<(\w+:)?wpt\s/.test(text) && !/<(\w+:)?(rtept|trkpt)\s/.test(text));
export const holdsRoute: IsWanted = async (fileName, text, ownNames) =>
  !holdsPlaces(fileName, text) && !(await inWorker('isRecording', text, await ownNames()));

/** Copies the wanted files on all volumes to the phone's Downloads. */
export async function exportGarminGpxFiles(
  info: GarminDeviceInfo,
  isWanted: IsWanted,
  onProgress: (progress: GarminExportProgress) => void,
): Promise<ExportedFile[]> {
  const exported: ExportedFile[] = [];
  try {
    onProgress({ phase: 'reading' });
    const tags = volumeTags(info.volumes);
    await eachFile(info, isWanted, async (text, { fileName, volumeIndex }) => {
      const name = `${tags.get(volumeIndex)}_${fileName}`;
      exported.push({ fileName: name, localPath: await saveGpx(name, text) });
    });
    onProgress({ phase: 'done', count: exported.length });
  } catch (error) {
    onProgress({
      phase: 'error',
      error: messageOf(error) || either('Export failed', 'L’export a échoué'),
    });
  }
  return exported;
}

/** Names each drive "device", "sdcard" or "sdcard2", which keeps files with the same name apart. */
function volumeTags(volumes: readonly GarminVolume[]): Map<number, string> {
  const counts = { device: 0, sdcard: 0 };
  return new Map(
    volumes.map(({ volumeIndex, hasGarminDeviceXml }) => {
      const tag = hasGarminDeviceXml ? 'device' : 'sdcard';
      const count = ++counts[tag];
      return [volumeIndex, count > 1 ? `${tag}${count}` : tag];
    }),
  );
}

export async function listGarminRoutePreviews(info: GarminDeviceInfo): Promise<GarminRoutePreview[]> {
  const previews: GarminRoutePreview[] = [];
  await eachFile(info, holdsRoute, async (text, file) => {
    previews.push({
      ...file,
      ...(await inWorker('sketchRoute', text, file.fileName.replace(/\.gpx$/i, ''))),
    });
  });
  return previews;
}

export async function listGarminPoiPreviews(info: GarminDeviceInfo): Promise<GarminPoiPreview[]> {
  const previews: GarminPoiPreview[] = [];
  await eachFile(info, holdsPlaces, async (text, file) => {
    previews.push(...parseGpxWaypoints(text).map((waypoint, position) => ({ ...file, waypoint, position })));
  });
  return previews;
}

/**
 * Reads one file after the other, because the device handles one request at a time. Rejects only if nothing could be
 * read, for example because the cable was pulled: it would otherwise look like an empty device.
 */
async function eachFile(
  { volumes }: GarminDeviceInfo,
  isWanted: IsWanted,
  work: (text: string, file: OnVolume) => Promise<void>,
): Promise<void> {
  const unread: unknown[] = [];
  let hasRead = false;
  const tried = <T>(reading: Promise<T>): Promise<T | null> =>
    reading.catch((error) => {
      unread.push(error);
      return null;
    });
  for (const volume of volumes) {
    const { volumeIndex } = volume;
    let known: readonly string[] | undefined;
    const namesOf = async () => {
      // Devices record to their own memory. Files on a card were put there by somebody.
      known ??= volume.hasGarminDeviceXml ? await ownNames(volume) : [];
      return known;
    };
    // The list includes folders.
    const names = ((await tried(listGpxDirFiles(volumeIndex))) ?? []).filter((name) => /\.gpx$/i.test(name));
    for (const fileName of names) {
      const text = await tried(readGpxDirFile(volumeIndex, fileName));
      if (text === null) continue;
      hasRead = true;
      if (!(await isWanted(fileName, text, namesOf))) continue;
      await work(text, { fileName, volumeIndex }).catch((error) =>
        console.warn(`[garmin] ${fileName} was left out:`, error),
      );
    }
  }
  if (unread.length && !hasRead) throw unread[0];
}
