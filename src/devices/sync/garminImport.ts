import { messageOf } from '../../app/errors.ts';
import { base64ToBytes } from '../../base/bytes.ts';
import { either } from '../../base/language.ts';
import { addTo } from '../../base/lists.ts';
import { counted } from '../../base/plurals.ts';
import { type OnSyncProgress, progressReporter } from '../../library/import/syncProgress.ts';
import { adoptOrphanGpx } from '../../library/list/adoptOrphanGpx.ts';
import { type Arrivals, readArrivals } from '../../library/outings/arrivals.ts';
import {
  type GarminDeviceInfo,
  type GarminVolume,
  listActivityFiles,
  readActivityFile,
} from '../garmin/garminStorage.ts';
import {
  type CutPart,
  type LoggedOuting,
  outingGpx,
  outingsOf,
  type Part,
  type Stretch,
} from './garminLog.ts';
import { isWanted, storeOuting } from './garminOutings.ts';
import { readGarminFile } from './readGarminFile.ts';

/** What a handheld records is walked, unless its file tells better. */
const SPORT = 'Hiking';

/** What became of the files so far. */
interface Tally {
  current: number;
  total: number;
  newCount: number;
  /** Without a single place. */
  trackless: number;
  unreadable: number;
}

/**
 * Copies what Garmin devices have recorded into the library's files; the activity list adopts them when it next loads.
 * Answers how many were new. Failures are reported, not thrown.
 */
export async function syncGarminActivities(
  info: GarminDeviceInfo,
  onProgress: OnSyncProgress,
): Promise<number> {
  const report = progressReporter(onProgress);
  const volumes = info.volumes.filter(
    ({ hasGarminDeviceXml, activityPath }) => hasGarminDeviceXml && activityPath,
  );
  if (!volumes.length) {
    report('error', {
      error: either('No activity folder found on this device', 'Aucun dossier d’activités sur cet appareil'),
    });
    return 0;
  }
  report('reading');
  // What the last time left behind is to be known as an activity.
  await adoptOrphanGpx().catch(() => {});
  const arrivals = await readArrivals();
  const tally: Tally = { current: 0, total: 0, newCount: 0, trackless: 0, unreadable: 0 };
  const tell = () => {
    const { current, total, newCount } = tally;
    report('writing', { current, total, newCount });
  };
  const failures: string[] = [];
  for (const volume of volumes) {
    // One device may be unplugged while the other one is read.
    await readDevice(volume, arrivals, tally, tell).catch((error) =>
      failures.push(messageOf(error) || either('Connection lost', 'Connexion perdue')),
    );
  }
  const { current, total, newCount } = tally;
  if (failures.length) report('error', { current, total, newCount, error: failures.join('\n') });
  else report('done', { current: total, total, newCount, note: noteOf(tally) });
  return newCount;
}

const noteOf = ({ trackless, unreadable }: Tally): string =>
  [
    trackless &&
      counted(
        trackless,
        'recording has no GPS track|recordings have no GPS track',
        'enregistrement est sans trace GPS|enregistrements sont sans trace GPS',
      ),
    unreadable &&
      counted(
        unreadable,
        'file can’t be read|files can’t be read',
        'fichier est illisible|fichiers sont illisibles',
      ),
  ]
    .filter(Boolean)
    .join(', ');

/** Fails when the device has gone, or when the phone can't store anything. */
async function readDevice(volume: GarminVolume, arrivals: Arrivals, tally: Tally, tell: () => void) {
  const { volumeIndex, model } = volume;
  const names = await listActivityFiles(volumeIndex).catch((error) => {
    throw new Error(
      messageOf(error) || either('Failed to list activities', 'Impossible de lister les activités'),
    );
  });
  const [fitNames, gpxNames] = [/\.fit$/i, /\.gpx$/i].map((ending) =>
    names.filter((name) => ending.test(name)),
  ) as [string[], string[]];
  tally.total += fitNames.length + gpxNames.length;
  tell();

  /** One file may be left out, but not all that come after the cable was pulled. */
  const read = async <T>(name: string, use: (content: string) => Promise<T>): Promise<T | null> => {
    try {
      return await use(await readActivityFile(volumeIndex, name));
    } catch (error) {
      await listActivityFiles(volumeIndex).catch(() => {
        throw error;
      });
      tally.unreadable++;
      return null;
    }
  };
  const store = async (name: string, gpx: string, fit?: Uint8Array) => {
    try {
      if (await storeOuting(model, { gpx, fit }, arrivals)) tally.newCount++;
    } catch (error) {
      // No room on the phone: the next one would find none either.
      const reason = messageOf(error);
      throw new Error(
        either(`${name} could not be stored: ${reason}`, `${name} n’a pas pu être enregistré : ${reason}`),
      );
    }
  };

  // They tell more than the log does of the same outing.
  for (const name of fitNames) {
    const found = await read(name, async (base64) => {
      const fit = base64ToBytes(base64);
      return { fit, gpx: await readGarminFile('fitTrack', fit) };
    });
    if (found?.gpx) await store(name, found.gpx, found.fit);
    else if (found) tally.trackless++;
    tally.current++;
    tell();
  }

  const stretches: (Stretch & { fileName: string })[] = [];
  for (const fileName of gpxNames) {
    const found = await read(fileName, (gpx) => readGarminFile('stretchesIn', gpx, model));
    for (const stretch of found ?? []) stretches.push({ ...stretch, fileName });
    tally.current++;
    tell();
  }
  const wanted: LoggedOuting[] = [];
  for (const outing of outingsOf(stretches)) if (await isWanted(outing, arrivals)) wanted.push(outing);

  const missing = new Map<string, Part[]>();
  for (const part of wanted.flatMap(({ parts }) => parts)) addTo(missing, part.fileName, part);
  const cut = new Map<number, CutPart>();
  for (const [fileName, parts] of missing) {
    const found = await read(fileName, (gpx) => readGarminFile('cutOut', gpx, model, parts));
    for (const part of found ?? []) cut.set(part.startMs, part);
  }
  for (const { parts } of wanted) {
    const found = parts.flatMap(({ startMs }) => cut.get(startMs) ?? []);
    if (found.length === parts.length) await store(parts[0]!.fileName, outingGpx(model, SPORT, found));
    tell();
  }
}
