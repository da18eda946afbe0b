/*
 * Lists the device's rides, turns each number into a library id by adding a prefix, and hands
 * those ids with a reader to the shared importer, all within one connection. The reader strips the
 * prefix again to download the ride, so both conversions must change together.
 */
import type { OnSyncProgress } from '../../../library/import/syncProgress.ts';
import { importRides, reportedImport } from '../importRides.ts';
import { withMagene } from './device.ts';
import { downloadRide, rideList } from './rides.ts';
import { getMtu } from './transport.ts';

const ID_START = 'c406_';

const mageneActivityId = (rideId: number): string => ID_START + rideId;
const rideIdOf = (activityId: string): number => Number(activityId.slice(ID_START.length));

/** Imports the C406's new rides into the library over one connection. */
export const syncMageneRides = (address: string, onProgress: OnSyncProgress): Promise<number> =>
  reportedImport(onProgress, 'connecting', (report) =>
    withMagene(address, async () => {
      report('reading');
      // Without `mustAnswer`, a device that stays silent would look like one that has no rides.
      const ids = (await rideList({ mustAnswer: true })).map(mageneActivityId);
      const rides = { ids, read: readRide, creator: 'dravik (Magene C406)' };
      return importRides(rides, (progress) => report('writing', progress));
    }),
  );

async function readRide(id: string, knownSize?: number): Promise<Uint8Array | null> {
  const fit = await downloadRide(rideIdOf(id), { knownSize });
  // Throws if nothing arrived because the connection is gone.
  if (!fit) await getMtu();
  // Null with a working link means that the file hasn't grown or didn't arrive whole.
  return fit;
}
