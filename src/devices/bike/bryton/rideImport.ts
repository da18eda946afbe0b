import { messageOf } from '../../../app/errors.ts';
import { type OnSyncProgress, progressReporter } from '../../../library/import/syncProgress.ts';
import { BikeImportDedup } from '../importDedup.ts';
import { storeRide } from '../storeRide.ts';
import { connectBryton, isFitName, listFolder, readFile } from './brytonUsb.ts';

const ROOT = '';
const ID_START = 'bryton_';

export const brytonActivityId = (fileName: string): string => ID_START + fileName.replace(/\.fit$/i, '');

/**
 * Copies the Aero 60's new rides into the library's files; the activity list adopts them when it next loads. Answers how
 * many there were. Failures are reported, not thrown.
 */
export async function syncBrytonRides(onProgress: OnSyncProgress): Promise<number> {
  const report = progressReporter(onProgress);
  report('reading');
  try {
    await connectBryton();
    const files = (await listFolder(ROOT)).filter(isFitName).sort();
    const dedup = await BikeImportDedup.load();
    const wanted: string[] = [];
    for (const name of files) if (!(await dedup.hasId(brytonActivityId(name)))) wanted.push(name);

    const total = wanted.length;
    let newCount = 0;
    for (const [current, name] of wanted.entries()) {
      report('writing', { current, total, newCount });
      const fit = await readFile(name).catch(async (error) => {
        // One file may be left out till the next import, but not all that come after the cable was pulled.
        await listFolder(ROOT).catch(() => {
          throw error;
        });
      });
      const source = { creator: 'dravik (Bryton Aero 60)' };
      if (fit && (await storeRide(dedup, brytonActivityId(name), fit, source))) newCount++;
    }
    await dedup.save();
    report('done', { current: total, total, newCount });
    return newCount;
  } catch (error) {
    report('error', { error: messageOf(error) });
    return 0;
  }
}
