import { messageOf } from '../../app/errors.ts';
import { either } from '../../base/language.ts';
import { writeGpxFile } from '../../library/files/activityFiles.ts';
import { extractGpxMetadata } from '../../library/formats/activityGpx.ts';
import { type OnSyncProgress, progressReporter } from '../../library/import/syncProgress.ts';
import { type Arrivals, readArrivals } from '../../library/outings/arrivals.ts';
import type { Recording } from '../../library/outings/sameOuting.ts';
import { recordingOfFile } from '../../library/outings/wholeTime.ts';
import { isActivitySynced } from '../../library/store/activityStore.ts';
import { textHash } from '../../library/store/activityUid.ts';
import {
  type GarminDeviceInfo,
  type GarminVolume,
  listActivityFiles,
  readActivityFile,
} from '../garmin/garminStorage.ts';

/**
 * Copies the device's GPX activities into the library's files; the activity list adopts them when it next loads.
 * Answers how many were new. Failures are reported, not thrown.
 */
export async function syncGarminActivities(
  info: GarminDeviceInfo,
  onProgress: OnSyncProgress,
): Promise<number> {
  const report = progressReporter(onProgress);

  const volume = info.volumes.find(
    ({ hasGarminDeviceXml, activityPath }) => hasGarminDeviceXml && activityPath,
  );
  if (!volume) {
    report('error', {
      error: either('No activity folder found on this device', 'Aucun dossier d’activités sur cet appareil'),
    });
    return 0;
  }
  report('reading');
  let names: string[];
  try {
    names = (await listActivityFiles(volume.volumeIndex)).filter((name) => /\.gpx$/i.test(name));
  } catch (error) {
    report('error', {
      error: messageOf(error) || either('Failed to list activities', 'Impossible de lister les activités'),
    });
    return 0;
  }

  const arrivals = await readArrivals();
  const total = names.length;
  let newCount = 0;
  report('writing', { total });
  for (const [index, name] of names.entries()) {
    let file: NewFile | null = null;
    try {
      file = await readFile(volume, name, arrivals);
    } catch (error) {
      // One file may be left out, but not all that come after the cable was pulled.
      if (!(await isReachable(volume))) {
        report('error', {
          current: index,
          total,
          newCount,
          error: messageOf(error) || either('Connection lost', 'Connexion perdue'),
        });
        return newCount;
      }
    }
    try {
      if (file && (await writeGpxFile(file.id, file.gpx))) {
        arrivals.add(file.recording);
        newCount++;
      }
    } catch (error) {
      // No room on the phone: the next one would find none either.
      const reason = messageOf(error);
      const text = either(
        `${name} could not be stored: ${reason}`,
        `${name} n’a pas pu être enregistré : ${reason}`,
      );
      report('error', { current: index, total, newCount, error: text });
      return newCount;
    }
    report('writing', { current: index + 1, total, newCount });
  }
  report('done', { current: total, total, newCount });
  return newCount;
}

const isReachable = ({ volumeIndex }: GarminVolume): Promise<boolean> =>
  listActivityFiles(volumeIndex).then(
    () => true,
    () => false,
  );

interface NewFile {
  id: string;
  gpx: string;
  recording: Recording;
}

/** None for an activity that the library has, or that the user deleted. */
async function readFile(volume: GarminVolume, name: string, arrivals: Arrivals): Promise<NewFile | null> {
  const gpx = await readActivityFile(volume.volumeIndex, name);
  const summary = extractGpxMetadata(gpx);
  const id = `garmin_${modelSlug(volume)}_${summary.date.replace(/\D/g, '') || textHash(gpx)}`;
  if (await isActivitySynced(id)) return null;
  const recording = recordingOfFile(summary);
  return (await arrivals.find(recording)) ? null : { id, gpx: withTrackName(gpx, 'Hiking'), recording };
}

const modelSlug = ({ model }: GarminVolume) => (model || 'garmin').toLowerCase().replace(/[^a-z0-9]+/g, '');

/** Renames the first track that begins with its name; else the first track gets one. */
export function withTrackName(gpx: string, name: string): string {
  const named = /(<trk(?:\s[^<>]*)?>\s*<name(?:\s[^<>]*)?>)[\s\S]*?(<\/name>)/;
  if (named.test(gpx)) return gpx.replace(named, (_, before, after) => `${before}${name}${after}`);
  return gpx.replace(/<trk(?:\s[^<>]*)?>/, (tag) => `${tag}<name>${name}</name>`);
}
