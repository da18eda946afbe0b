import { either } from '../../base/language.ts';
import { createQueue } from '../../base/runs.ts';
import { perPhone, phone } from '../../phone/phone.ts';
import { activityExists, copyFitFile, writeGpxFile } from '../files/activityFiles.ts';
import { extractGpxMetadata } from '../formats/activityGpx.ts';
import { fitToGpx, gpxToPoints, parseFit } from '../formats/fitActivity.ts';
import { fitEnd, isFit } from '../formats/fitRecords.ts';
import { decodeXml } from '../formats/xmlText.ts';
import { attributeMoveToGear } from '../gear/gearAttribution.ts';
import { canonicalSportName, isKnownSport } from '../sports/sportNames.ts';
import { isActivityDeleted, isActivitySynced, markActivitySynced } from '../store/activityStore.ts';
import { activityIdAt } from '../store/activityUid.ts';
import { dropImportedTwins } from './importedTwins.ts';

/** "exists": it is in the library already. "deleted": the user has deleted it there. */
export type FileImportResult =
  | { status: 'imported'; id: string; distanceM: number; durationS: number }
  | { status: 'exists' | 'deleted'; id: string };

/** Lets the user pick a FIT or GPX file and takes it into the library. */
export async function importFitActivity(): Promise<FileImportResult> {
  const result = await importFitFromPath(await phone().fileDialogs.pickFile());
  if (result.status === 'imported') await dropImportedTwins();
  return result;
}

const inTurn = perPhone(createQueue);

/** Imports wait for each other, so that the same file, given twice, is stored once. */
export const importFitFromPath = (path: string): Promise<FileImportResult> =>
  inTurn()(() => importFile(path));

interface ActivityText {
  gpx: string;
  /** By the FIT file's own word. */
  sport?: string | null;
  /** By the device's own reckoning. */
  distanceM?: number | null;
  ascentM?: number | null;
  isFit: boolean;
}

async function importFile(path: string): Promise<FileImportResult> {
  const { gpx, sport: ownSport, ascentM, isFit: fromFit, ...own } = await readActivity(path);
  const { date, durationS, dPlus, activityType, ...measured } = extractGpxMetadata(gpx);
  const distanceM = Math.round(own.distanceM || measured.distanceM);
  if (!date)
    throw new Error(
      either('This file tells no date of the session.', 'Date de la session introuvable dans ce fichier.'),
    );
  const id = activityIdAt(date);
  if (await isActivityDeleted(id)) return { status: 'deleted', id };
  if ((await isActivitySynced(id)) || (await activityExists(id))) return { status: 'exists', id };

  // The list adopts every GPX that it finds: the FIT must lie beside it by then.
  if (fromFit) await copyFitFile(id, path);
  const gpx_path = await writeGpxFile(id, gpx);
  if (!gpx_path) return { status: 'exists', id };
  const sport = ownSport || sportOf(gpx, activityType);
  // Before the row: what breaks off here comes into the library with its file, and would never be credited.
  await attributeMoveToGear(id, sport, distanceM, durationS, date);
  await markActivitySynced({
    id,
    synced_at: phone().clock.now(),
    gpx_path,
    date,
    duration_s: durationS,
    distance_m: distanceM,
    d_plus: ascentM ?? dPlus,
    activity_type: sport,
  });
  await phone()
    .files.remove(path)
    .catch(() => {});
  return { status: 'imported', id, distanceM, durationS };
}

/** Room for what may stand before a GPX file's first element. */
const HEAD_BYTES = 100_000;

/** What the file is shows in its head: names and endings may tell anything, and a film is long to read. */
async function readActivity(path: string): Promise<ActivityText> {
  const { files } = phone();
  const head = await files.readPart(path, HEAD_BYTES);
  if (isFit(head)) return readFit(await files.readBytes(path));
  if (!GPX_START.test(decodeXml(head))) {
    throw new Error(either('This file is neither a FIT nor a GPX.', "Ce fichier n'est ni un FIT ni un GPX."));
  }
  return readGpx(decodeXml(await files.readBytes(path)));
}

function readFit(bytes: Uint8Array): ActivityText {
  try {
    if (fitEnd(bytes) > bytes.length) throw new Error('cut FIT');
    const { sport, distanceM, ascentM } = parseFit(bytes);
    return { gpx: fitToGpx(bytes, sport ?? 'Unspecified sport'), sport, distanceM, ascentM, isFit: true };
  } catch {
    throw new Error(
      either(
        'This file is no usable FIT (or has no GPS track).',
        "Ce fichier n'est pas un FIT exploitable (ou sans trace GPS).",
      ),
    );
  }
}

const GPX_START = /<(?:[\w.-]+:)?gpx[\s>]/i;
const GPX_END = /^<\/(?:[\w.-]+:)?gpx\s*>/i;

function readGpx(gpx: string): ActivityText {
  const lastEndTag = gpx.slice(gpx.lastIndexOf('</'));
  if (!GPX_END.test(lastEndTag))
    throw new Error(
      either(
        'This GPX is incomplete: the end of the file is missing.',
        'Ce GPX est incomplet : il manque la fin du fichier.',
      ),
    );
  try {
    gpxToPoints(gpx);
  } catch {
    throw new Error(
      either('This GPX holds no track with times.', 'Ce GPX ne contient pas de trace avec horodatage.'),
    );
  }
  return { gpx, isFit: false };
}

const TRACK_TYPE = /<(?:[\w.-]+:)?trk[\s>](?:(?!trkseg)[\s\S])*?<(?:[\w.-]+:)?type>([^<]+)</;

/** Other programs name a track as they like, and tell its sport beside that. */
function sportOf(gpx: string, trackName: string): string {
  if (isKnownSport(trackName)) return trackName;
  const type = canonicalSportName(TRACK_TYPE.exec(gpx)?.[1]);
  return isKnownSport(type) ? type : trackName;
}
