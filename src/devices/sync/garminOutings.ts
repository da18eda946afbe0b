import { activityExists, writeFitFile, writeGpxFile } from '../../library/files/activityFiles.ts';
import { readTrack } from '../../library/formats/readTracks.ts';
import { mayTellMore } from '../../library/import/fullerFiles.ts';
import { meetRecording } from '../../library/import/grownRecording.ts';
import type { Arrivals } from '../../library/outings/arrivals.ts';
import type { Recording } from '../../library/outings/sameOuting.ts';
import { recordingOfFile } from '../../library/outings/wholeTime.ts';
import { isJunkActivity } from '../../library/sports/sportNames.ts';
import { isActivitySynced } from '../../library/store/activityStore.ts';
import { getDeletedOutings, isActivityDeleted } from '../../library/store/deletedActivities.ts';
import { foldedName, type Stretch } from '../garmin/recordedTracks.ts';

/** The outings of a Garmin handheld on their way into the library. */

const ID_START = 'garmin_';

/** Whether the library has all that the device tells of the outing, or the user deleted it. */
async function isKnown(recording: Recording, arrivals: Arrivals, hasFit = false): Promise<boolean> {
  const found = await arrivals.find(recording);
  return found === 'exists' ? !(await mayTellMore(arrivals, recording, hasFit)) : found !== null;
}

function recordingOfStretch({ startMs, endMs, distanceM }: Stretch): Recording {
  const [date, durationS] = [new Date(startMs).toISOString(), (endMs - startMs) / 1000];
  return recordingOfFile({ date, durationS, endMs, distanceM, activityType: '' });
}

const isJunk = ({ startMs, endMs, distanceM }: Stretch): boolean =>
  isJunkActivity((endMs - startMs) / 1000, distanceM);

/** Whether the library may lack an outing, or a part of it: if not, its files needn't be read again. */
export const isWanted = async (outing: Stretch, arrivals: Arrivals): Promise<boolean> =>
  !isJunk(outing) && !(await isKnown(recordingOfStretch(outing), arrivals));

/** Whether an outing that was read before has gone from the library without being deleted. */
export const isLost = async (outing: Stretch, arrivals: Arrivals): Promise<boolean> =>
  !isJunk(outing) && !(await arrivals.find(recordingOfStretch(outing)));

/**
 * Lays the files of a recording into the library, or gives them to the activity that has a part of it. Tells whether it was
 * new; what the library has, or the user deleted, is not. Only fails when the phone can't store anything.
 */
export async function storeOuting(
  model: string,
  { gpx, fit }: { gpx: string; fit?: Uint8Array },
  arrivals: Arrivals,
): Promise<boolean> {
  const summary = await readTrack('extractGpxMetadata', gpx);
  const recording = recordingOfFile(summary);
  if (isJunkActivity(summary.durationS, summary.distanceM)) return false;
  if (await isKnown(recording, arrivals, Boolean(fit))) return false;
  let id = `${ID_START}${foldedName(model || 'garmin')}_${summary.date.replace(/\D/g, '')}`;
  const isDeleted = (await isActivityDeleted(id)) && !(await isDeletionTimed(summary.date));
  // Who deleted one of two chose the other.
  if (fit && isDeleted) return false;
  const met = await meetRecording(arrivals, { gpx, fit });
  if (met) return met.isReplaced;
  if (isDeleted || (await arrivals.find(recording))) return false;
  // Another recording that began at the same time stays.
  while (await isActivitySynced(id)) id += '_';
  if (await activityExists(id)) return false;
  // Last the GPX file, which makes it an activity.
  await writeFitFile(id, fit, true);
  await writeGpxFile(id, gpx);
  arrivals.add(recording);
  return true;
}

/**
 * Whether it is known how long the activity lasted that began then and was deleted. If so, it was another one than this:
 * a part, or a log of many days that passed for one outing.
 */
const isDeletionTimed = async (date: string): Promise<boolean> =>
  (await getDeletedOutings()).some((outing) => outing.startsWith(`${date}/`));
