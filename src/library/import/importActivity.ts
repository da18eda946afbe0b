import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import { phone } from '../../phone/phone.ts';
import { parsedFitToGpx, parseFit } from '../formats/fitActivity.ts';
import { isFit } from '../formats/fitRecords.ts';
import { closedGpx, plainXml, visitPoints } from '../formats/gpxPoints.ts';
import { gpxToPoints } from '../formats/speedPoints.ts';
import { decodeXml } from '../formats/xmlText.ts';
import { readTrack } from '../outings/readTracks.ts';
import { recordingOfFile } from '../outings/recording.ts';
import { UNSPECIFIED } from '../sports/sportNames.ts';
import { activityIdAt } from '../store/activityUid.ts';
import { forgetDeletion } from './deletedActivities.ts';
import { takeRecording } from './takeRecording.ts';

/**
 * "beside": kept, while another recording of its outing stands in the list. "exists": the library has all of it. "deleted": the
 * user has deleted it there. "junk": too short for an activity.
 */
export interface FileImportResult {
  status: 'imported' | 'beside' | 'exists' | 'deleted' | 'junk';
  /** The activity's that has the recording; "" for none. */
  id: string;
  distanceM: number;
  durationS: number;
  /** False when the end of the file is missing. */
  isWhole: boolean;
  /** True when the library had a part of it. */
  isUpdate: boolean;
}

const statuses = {
  new: 'imported',
  more: 'imported',
  beside: 'beside',
  known: 'exists',
  deleted: 'deleted',
  junk: 'junk',
} as const;

/** The file is gone afterwards where the library has taken it. */
export async function importFitFromPath(path: string, evenDeleted = false): Promise<FileImportResult> {
  const { gpx, fit, isWhole } = await readActivity(path);
  const summary = await readTrack('extractGpxMetadata', gpx);
  const { date, distanceM, durationS } = summary;
  if (!date)
    throw new Error(
      either('This file has no date of the activity.', 'Ce fichier n’indique pas la date de l’activité.'),
    );
  if (evenDeleted) await forgetDeletion(activityIdAt(date), recordingOfFile(summary));
  const { taken, id } = await takeRecording({ id: activityIdAt(date), gpx, summary, fit });
  const status = statuses[taken];
  if (status === 'imported' || status === 'beside')
    await phone()
      .files.remove(path)
      .catch(() => {});
  return { status, id, distanceM, durationS, isWhole, isUpdate: taken === 'more' };
}

interface ActivityText {
  gpx: string;
  /** The file itself, if it is a FIT. */
  fit: Uint8Array | null;
  /** False for a file that breaks off: what stands before is taken. */
  isWhole: boolean;
}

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
    throw new Error(isRoute(gpx) ? goesUnderRoutes() : hasNoTrack());
  }
  return { gpx, fit: null, isWhole: gpx === text };
}

const hasNoTrack = () =>
  either('This GPX file has no track with times.', 'Ce fichier GPX n’a pas de trace avec des heures.');

const goesUnderRoutes = () =>
  either(
    `This file has no times: it’s a route, not an activity. You can import it under ${t.routeScreenTitle}.`,
    `Ce fichier n’a pas d’heures : c’est un itinéraire, pas une activité. Vous pouvez l’importer sous ${t.routeScreenTitle}.`,
  );

/** Whether it tells a way, but not when somebody went there. */
function isRoute(gpx: string): boolean {
  const xml = plainXml(gpx);
  let [places, times] = [0, 0];
  visitPoints(xml, () => places++, 'rtept');
  visitPoints(xml, (_latitude, _longitude, _elevation, time) => {
    places++;
    if (!Number.isNaN(time)) times++;
  });
  return places > 1 && !times;
}
