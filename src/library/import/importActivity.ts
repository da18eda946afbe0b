import { either } from '../../base/language.ts';
import { createQueue } from '../../base/runs.ts';
import { perPhone, phone } from '../../phone/phone.ts';
import { activityExists, copyFitFile, writeGpxFile } from '../files/activityFiles.ts';
import { extractGpxMetadata, parseTrackPoints } from '../formats/activityGpx.ts';
import { parsedFitToGpx, parseFit } from '../formats/fitActivity.ts';
import { isFit } from '../formats/fitRecords.ts';
import { closedGpx } from '../formats/gpxPoints.ts';
import { gpxToPoints } from '../formats/speedPoints.ts';
import { decodeXml } from '../formats/xmlText.ts';
import { attributeMoveToGear } from '../gear/gearAttribution.ts';
import { readArrivals } from '../outings/arrivals.ts';
import { recordingOfFile } from '../outings/wholeTime.ts';
import { canonicalSportName, UNSPECIFIED } from '../sports/sportNames.ts';
import { freeActivityId, getActivity, markActivitySynced } from '../store/activityStore.ts';
import { activityIdAt } from '../store/activityUid.ts';
import { forgetDeletion, isActivityDeleted } from '../store/deletedActivities.ts';
import { meetRecording } from './grownRecording.ts';
import { dropImportedTwins } from './importedTwins.ts';

/** "exists": it is in the library already. "deleted": the user has deleted it there. */
export type FileImportResult =
  | {
      status: 'imported';
      id: string;
      distanceM: number;
      durationS: number;
      /** False when the end of the file is missing. */
      isWhole: boolean;
      /** True when the library had a part of it. */
      isUpdate: boolean;
    }
  | { status: 'exists' | 'deleted'; id: string };

/** Lets the user pick a FIT or GPX file and takes it into the library. `isWantedAgain` is asked if they had deleted it. */
export async function importFitActivity(
  isWantedAgain: () => Promise<boolean> = async () => false,
): Promise<FileImportResult> {
  const path = await phone().fileDialogs.pickFile();
  let result = await importFitFromPath(path);
  if (result.status === 'deleted' && (await isWantedAgain())) result = await importFitFromPath(path, true);
  if (result.status === 'imported') await dropImportedTwins();
  return result;
}

const inTurn = perPhone(createQueue);

/** Imports wait for each other, so that the same file, given twice, is stored once. */
export const importFitFromPath = (path: string, evenDeleted = false): Promise<FileImportResult> =>
  inTurn()(() => importFile(path, evenDeleted));

interface ActivityText {
  gpx: string;
  /** The file itself, if it is a FIT. */
  fit: Uint8Array | null;
  /** False for a file that breaks off: what stands before is taken. */
  isWhole: boolean;
}

async function importFile(path: string, evenDeleted: boolean): Promise<FileImportResult> {
  const { gpx, fit, isWhole } = await readActivity(path);
  const points = parseTrackPoints(gpx);
  const summary = extractGpxMetadata(gpx, points);
  const { date, durationS, distanceM, dPlus, energyKcal, activityType } = summary;
  if (!date)
    throw new Error(
      either('This file has no date of the activity.', 'Ce fichier n’indique pas la date de l’activité.'),
    );
  // Earlier versions took the first place for the start.
  const ids = [activityIdAt(date), activityIdAt(new Date(points[0]!.timestamp).toISOString())];
  const recording = recordingOfFile(summary);
  if (evenDeleted) await forgetDeletion(ids, recording);
  const arrivals = await readArrivals();
  const met = await meetRecording(arrivals, { gpx, fit });
  if (met?.isReplaced) {
    await removePicked(path);
    return { status: 'imported', id: met.id, distanceM, durationS, isWhole, isUpdate: true };
  }
  if (met) return { status: 'exists', id: met.id };
  const found = await arrivals.find(recording);
  if (found) return { status: found, id: ids[0]! };
  for (const known of ids) {
    if (await isActivityDeleted(known)) return { status: 'deleted', id: known };
    // It has yet to become an activity.
    if ((await activityExists(known)) && !(await getActivity(known))) return { status: 'exists', id: known };
  }
  const id = await freeActivityId(ids[0]!);

  // The list adopts every GPX that it finds: the FIT must lie beside it by then.
  if (fit) await copyFitFile(id, path);
  const gpx_path = await writeGpxFile(id, gpx);
  if (!gpx_path) return { status: 'exists', id };
  const sport = canonicalSportName(activityType) || UNSPECIFIED;
  // Before the row, without which the list credits what it finds.
  await attributeMoveToGear(id, sport, distanceM, durationS, date);
  await markActivitySynced({
    id,
    synced_at: phone().clock.now(),
    gpx_path,
    date,
    duration_s: durationS,
    distance_m: distanceM,
    d_plus: dPlus,
    activity_type: sport,
    energy_kcal: energyKcal,
    end_ms: summary.endMs,
  });
  await removePicked(path);
  return { status: 'imported', id, distanceM, durationS, isWhole, isUpdate: false };
}

const removePicked = (path: string): Promise<void> =>
  phone()
    .files.remove(path)
    .catch(() => {});

/** Room for what may stand before a GPX file's first element. */
const HEAD_BYTES = 100_000;

/** What the file is shows in its head: names and endings may tell anything, and a film is long to read. */
async function readActivity(path: string): Promise<ActivityText> {
  const { files } = phone();
  const head = await files.readPart(path, HEAD_BYTES);
  if (isFit(head)) return readFit(await files.readBytes(path));
  if (!GPX_START.test(decodeXml(head))) {
    throw new Error(
      either('This is neither a FIT file nor a GPX file.', 'Ce n’est ni un fichier FIT ni un fichier GPX.'),
    );
  }
  return readGpx(decodeXml(await files.readBytes(path)));
}

function readFit(bytes: Uint8Array): ActivityText {
  try {
    const file = parseFit(bytes);
    const gpx = parsedFitToGpx(file, file.sport ?? UNSPECIFIED);
    return { gpx, fit: bytes, isWhole: file.isWhole };
  } catch {
    throw new Error(
      either(
        'This FIT file has no activity with a GPS track.',
        'Ce fichier FIT ne contient pas d’activité avec une trace GPS.',
      ),
    );
  }
}

const GPX_START = /<(?:[\w.-]+:)?gpx[\s>]/i;

function readGpx(text: string): ActivityText {
  const gpx = closedGpx(text);
  try {
    gpxToPoints(gpx);
  } catch {
    throw new Error(
      either('This GPX file has no track with times.', 'Ce fichier GPX n’a pas de trace avec des heures.'),
    );
  }
  return { gpx, fit: null, isWhole: gpx === text };
}
