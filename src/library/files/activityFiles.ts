import { caches } from '../../phone/fileStore.ts';
import { phone } from '../../phone/phone.ts';

const activitiesFolder = () => `${phone().files.documents}/activities`;

/** Where a watch sync puts SML logs before they are moved into the library. */
export const SML_TMP_DIR = `${caches}/sml_tmp`;

export const activityFileStem = (id: string): string => id.replace(/[^A-Za-z0-9_.-]/g, '_');

async function pathInActivities(fileName: string): Promise<string> {
  await phone().files.makeFolder(activitiesFolder());
  return `${activitiesFolder()}/${fileName}`;
}

/** Writes nothing and returns null if the activity already has a GPX file. */
export async function writeGpxFile(id: string, gpxText: string, overwrite = false): Promise<string | null> {
  const path = await pathInActivities(`${activityFileStem(id)}.gpx`);
  if (!overwrite && (await phone().files.exists(path))) return null;
  await phone().files.writeText(path, gpxText);
  return path;
}

/**
 * `data`: bytes, or a base64 text. Without data, or if the activity already has a FIT file, nothing is written and the
 * result is null.
 */
export async function writeFitFile(
  id: string,
  data: string | Uint8Array | null | undefined,
  overwrite = false,
): Promise<string | null> {
  if (!data) return null;
  const path = await pathInActivities(`${activityFileStem(id)}.fit`);
  if (!overwrite && (await phone().files.exists(path))) return null;
  await (typeof data === 'string'
    ? phone().files.writeBase64(path, data)
    : phone().files.writeBytes(path, data));
  return path;
}

type Source = string | null | undefined;

/** Nothing in the app calls this yet. */
export const adoptFitFile = (id: string, sourcePath: Source, overwrite = false): Promise<string | null> =>
  adoptFile(`${id}.fit`, sourcePath, overwrite);

/** Nothing in the app calls this yet. */
export const adoptSmlFile = (id: string, sourcePath: Source, overwrite = false): Promise<string | null> =>
  adoptFile(`${id}.sml`, sourcePath, overwrite);

/**
 * Moves a file into the activities folder. If the target exists, it is overwritten or kept (null), and the source is
 * deleted either way. Only a failure leaves both as they were.
 */
async function adoptFile(fileName: string, sourcePath: Source, overwrite: boolean): Promise<string | null> {
  if (!sourcePath) return null;
  const path = await pathInActivities(fileName);
  const { files } = phone();
  const taken = await files.exists(path);
  if (!taken) {
    await files.move(sourcePath, path);
    return path;
  }
  // A copy replaces the target completely or not at all.
  if (overwrite) await files.copy(sourcePath, path);
  await files.remove(sourcePath).catch(() => {});
  return overwrite ? path : null;
}

/**
 * Writes the files of a recording under a free name, because the old files count until a row of the library names the
 * new ones. Returns the path of the track, which is written last because it alone makes an activity.
 */
export async function writeRecordingFiles(
  id: string,
  { gpx, fit, sml }: { gpx: string; fit?: Uint8Array | null; sml?: Uint8Array | null },
): Promise<string> {
  const { files } = phone();
  let stem = await pathInActivities(activityFileStem(id));
  while (await files.exists(`${stem}.gpx`)) stem += '_';
  // Files that a closed app left there would be taken for the recording's own.
  for (const [path, content] of [
    [`${stem}.fit`, fit],
    [`${stem}.sml`, sml],
  ] as const)
    await (content ? files.writeBytes(path, content) : deleteGpxFile(path));
  await files.writeText(`${stem}.gpx`, gpx);
  return `${stem}.gpx`;
}

const ownGpxPath = (id: string): string => `${activitiesFolder()}/${activityFileStem(id)}.gpx`;

/** Nothing in the app calls this yet. */
export const activityExists = (id: string): Promise<boolean> => phone().files.exists(ownGpxPath(id));

export const readGpxFile = (path: string): Promise<string> => phone().files.readText(path);

export const siblingOf = (gpxPath: string, ending: '.fit' | '.sml') => gpxPath.replace(/\.gpx$/, ending);

async function firstExisting(paths: string[]): Promise<string | null> {
  for (const path of paths) if (await phone().files.exists(path)) return path;
  return null;
}

export const fitPathForGpx = (gpxPath: string): Promise<string | null> =>
  firstExisting([siblingOf(gpxPath, '.fit')]);

/** The activity's FIT file. Without a track, the file has the name of the activity's id. */
export const fitPathOf = ({ id, gpx_path }: { id: string; gpx_path: string }): Promise<string | null> =>
  firstExisting([siblingOf(gpx_path || ownGpxPath(id), '.fit')]);

/** The activity's source file: its device's own file, or else the GPX itself. */
export const smlPathForGpx = (gpxPath: string): Promise<string | null> =>
  firstExisting([siblingOf(gpxPath, '.fit'), siblingOf(gpxPath, '.sml'), gpxPath]);

const HEADER_BYTES = 20_000;

/** The sport mode's name in the head of a watch log; "" when there is none. */
export async function readSmlModeName(smlPath: string): Promise<string> {
  try {
    const head = new TextDecoder().decode(await phone().files.readPart(smlPath, HEADER_BYTES));
    const name = /<Activity>([\s\S]*?)<\/Activity>/.exec(head)?.[1] ?? '';
    return name.includes('<') ? '' : name.trim();
  } catch {
    return '';
  }
}

/** The size in bytes of every file in the activities folder, by path. */
export async function activityFileSizes(): Promise<Map<string, number>> {
  await phone().files.makeFolder(activitiesFolder());
  return phone().files.sizesBelow(activitiesFolder());
}

async function listFiles(ending: string): Promise<string[]> {
  await phone().files.makeFolder(activitiesFolder());
  const files = await phone().files.list(activitiesFolder());
  return files.flatMap(({ path }) => (path.endsWith(ending) ? path : []));
}

export const listGpxFiles = (): Promise<string[]> => listFiles('.gpx');
export const listSmlFiles = (): Promise<string[]> => listFiles('.sml');

export async function deleteGpxFile(path: string): Promise<void> {
  if (await phone().files.exists(path)) await phone().files.remove(path);
}

/** Deletes the device's own files first and the GPX file last, because the others are found by its name. */
export async function deleteActivityFiles(gpxPath: string): Promise<void> {
  for (const path of [siblingOf(gpxPath, '.fit'), siblingOf(gpxPath, '.sml'), gpxPath])
    await deleteGpxFile(path);
}

export async function clearSmlTmp(): Promise<void> {
  await phone()
    .files.remove(SML_TMP_DIR)
    .catch(() => {});
}
