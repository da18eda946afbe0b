import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import { phone } from '../../phone/phone.ts';
import { type FitParseResult, parsedFitToGpx, parseFit } from '../formats/fitActivity.ts';
import { isFit } from '../formats/fitRecords.ts';
import { closedGpx, plainXml, visitPoints } from '../formats/gpxPoints.ts';
import { gpxToPoints } from '../formats/speedPoints.ts';
import { decodeXml } from '../formats/xmlText.ts';
import { readTrack } from '../outings/readTracks.ts';
import { recordingOfFile } from '../outings/recording.ts';
import { UNSPECIFIED } from '../sports/sportNames.ts';
import { activityIdAt } from '../store/activityUid.ts';
import { addRecording } from './addRecording.ts';
import { forgetDeletion } from './deletedActivities.ts';

/**
 * "beside": kept, but another recording of its outing is listed. "exists": the library already has all of it.
 * "deleted": the user deleted it. "junk": too short for an activity.
 */
export interface FileImportResult {
  status: 'imported' | 'beside' | 'exists' | 'deleted' | 'junk';
  /** The id of the activity that has the recording; "" if there is none. */
  id: string;
  distanceM: number;
  durationS: number;
  /** False if the end of the file is missing. */
  isWhole: boolean;
  /** True if the library already had a part of it. */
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

/** Imports a file, and deletes it if the library has taken it. */
export async function importFitFromPath(path: string, includeDeleted = false): Promise<FileImportResult> {
  const { gpx, fit, isWhole } = await readActivity(path);
  const summary = await readTrack('extractGpxMetadata', gpx);
  const { date, distanceM, durationS } = summary;
  if (!date)
    throw new Error(
      either('This file has no date for the activity.', 'Ce fichier n’indique pas la date de l’activité.'),
    );
  if (includeDeleted) await forgetDeletion(activityIdAt(date), recordingOfFile(summary));
  const { outcome, id } = await addRecording({ id: activityIdAt(date), gpx, summary, fit });
  const status = statuses[outcome];
  if (status === 'imported' || status === 'beside')
    await phone()
      .files.remove(path)
      .catch(() => {});
  return { status, id, distanceM, durationS, isWhole, isUpdate: outcome === 'more' };
}

interface ActivityText {
  gpx: string;
  /** The file itself, if it is a FIT file. */
  fit: Uint8Array | null;
  /** False for a truncated file. What comes before the break is imported. */
  isWhole: boolean;
}

/** Enough for what may come before a GPX file's first element. */
const HEAD_BYTES = 100_000;

/** Recognises the format by the first bytes: the name may be wrong, and a whole film takes long to read. */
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
  const file = parsedFit(bytes);
  if (file.isPlanned) {
    throw new Error(
      either(
        `This is a planned route, not an activity. You can import it under ${t.routeScreenTitle} as a GPX file.`,
        `C’est un itinéraire à suivre, pas une activité. Vous pouvez l’importer dans ${t.routeScreenTitle} au format GPX.`,
      ),
    );
  }
  const gpx = parsedFitToGpx(file, file.sport ?? UNSPECIFIED);
  return { gpx, fit: bytes, isWhole: file.isWhole };
}

function parsedFit(bytes: Uint8Array): FitParseResult {
  try {
    return parseFit(bytes);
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
    throw new Error(isRoute(gpx) ? routeText() : noTrackText());
  }
  return { gpx, fit: null, isWhole: gpx === text };
}

const noTrackText = () =>
  either('This GPX file has no track with times.', 'Ce fichier GPX ne contient pas de trace horodatée.');

const routeText = () =>
  either(
    `This is a planned route, not an activity. You can import it under ${t.routeScreenTitle}.`,
    `C’est un itinéraire à suivre, pas une activité. Vous pouvez l’importer dans ${t.routeScreenTitle}.`,
  );

/** Whether the file leads from place to place, but not through time. Some planners write one time everywhere. */
function isRoute(gpx: string): boolean {
  const xml = plainXml(gpx);
  let places = 0;
  const times = new Set<number>();
  visitPoints(xml, () => places++, 'rtept');
  visitPoints(xml, (_latitude, _longitude, _elevation, time) => {
    places++;
    if (!Number.isNaN(time)) times.add(time);
  });
  return places > 1 && times.size < 2;
}
