import { messageOf } from '../../../app/errors.ts';
import { type OnSyncProgress, progressReporter } from '../../../library/import/syncProgress.ts';
import { BikeImportDedup } from '../importDedup.ts';
import { storeRide } from '../storeRide.ts';
import { withMagene } from './device.ts';
import { downloadRide, rideList } from './rides.ts';
import { getMtu } from './transport.ts';

const ID_START = 'c406_';

const mageneActivityId = (rideId: number): string => ID_START + rideId;

/**
 * Copies the C406's new rides into the library's files over one connection; the activity list adopts them when it next
 * loads. Answers how many there were. Failures are reported, not thrown.
 */
export async function syncMageneRides(address: string, onProgress: OnSyncProgress): Promise<number> {
  const report = progressReporter(onProgress);
  report('connecting');
  try {
    return await withMagene(address, async () => {
      report('reading');
      const ids = await rideList({ mustAnswer: true });
      const dedup = await BikeImportDedup.load();
      // Whether another device has told of a ride only shows once its length is known.
      const wanted: number[] = [];
      for (const rideId of ids) if (!(await dedup.hasId(mageneActivityId(rideId)))) wanted.push(rideId);

      const total = wanted.length;
      let newCount = 0;
      report('writing', { total });
      for (const [index, rideId] of wanted.entries()) {
        const fit = await downloadRide(rideId);
        // Fails when nothing came because the link is gone.
        if (!fit) await getMtu();
        const source = { creator: 'dravik (Magene C406)', startS: rideId };
        // What didn't arrive is tried again by the next import.
        if (fit && (await storeRide(dedup, mageneActivityId(rideId), fit, source))) newCount++;
        report('writing', { current: index + 1, total, newCount });
      }
      await dedup.save();
      report('done', { current: total, total, newCount });
      return newCount;
    });
  } catch (error) {
    report('error', { error: messageOf(error) });
    return 0;
  }
}
