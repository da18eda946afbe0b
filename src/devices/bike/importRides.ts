import { messageOf } from '../../app/errors.ts';
import { type AddedRecording, addRecording, isNewInList } from '../../library/import/addRecording.ts';
import {
  type OnSyncProgress,
  progressReporter,
  type SyncProgress,
} from '../../library/import/syncProgress.ts';
import { preference, textList } from '../../phone/preferences.ts';
import { keepLatestRide, rideToRecheck } from './latestRide.ts';
import { decodeFit, rideToGpx } from './rideFile.ts';

/** The rides on a bike computer. */
export interface RidesOnDevice {
  /** The ids that their activities have in the library. */
  ids: readonly string[];
  /**
   * Reads a ride's FIT file. Null if it didn't arrive, or once it turns out to have the known size. Fails only if the
   * device is gone.
   */
  read(id: string, knownSize?: number): Promise<Uint8Array | null>;
  /** The program and the device, for the GPX files. */
  creator: string;
}

type Progress = Omit<SyncProgress, 'phase'>;

/** Returns how many rides were new. Failures are reported, not thrown. */
export async function reportedImport(
  onProgress: OnSyncProgress,
  firstPhase: SyncProgress['phase'],
  work: (report: ReturnType<typeof progressReporter>) => Promise<Progress>,
): Promise<number> {
  const report = progressReporter(onProgress);
  report(firstPhase);
  try {
    const end = await work(report);
    report('done', end);
    return end.newCount;
  } catch (error) {
    report('error', { error: messageOf(error) });
    return 0;
  }
}

/** Ids of the rides that needn't be read again, whatever became of them. */
const seenRides = preference('bikeImportSeen.v2', textList, []);
export const forgetSeenRides = (): Promise<void> => seenRides.clear();

/**
 * Imports the new rides, and the rest of one that has continued since. Calls
 * `onStep` before each ride and at the end.
 */
export async function importRides(
  { ids, read, creator }: RidesOnDevice,
  onStep: (progress: Progress) => void,
): Promise<Progress> {
  const seen = new Set(await seenRides.get());
  const wanted = ids.filter((id) => !seen.has(id));
  const progress = { current: 0, total: wanted.length, newCount: 0 };
  const sizes = new Map<string, number>();
  const add = async (id: string, fit: Uint8Array): Promise<void> => {
    const ride = await addRide(id, fit, creator);
    sizes.set(id, fit.length);
    if (ride) seen.add(id);
    if (isNewInList(ride?.outcome)) progress.newCount++;
  };
  try {
    for (const id of wanted) {
      onStep({ ...progress });
      const fit = await read(id);
      if (fit) await add(id, fit);
      progress.current++;
    }
    onStep({ ...progress });
    const latest = await rideToRecheck(ids);
    if (latest && !wanted.includes(latest.id)) {
      const fit = await read(latest.id, latest.size).catch(() => null);
      if (fit && fit.length !== latest.size) await add(latest.id, fit);
    }
    await keepLatestRide(ids, sizes);
  } finally {
    // Another device may have added its own rides meanwhile.
    await seenRides.change((before) => [...new Set([...before, ...seen])]).catch(() => {});
  }
  // The next import tries the missing ones again.
  const missingCount = wanted.filter((id) => !seen.has(id)).length;
  return missingCount ? { ...progress, missingCount } : progress;
}

/** Null for a file that can't be read. Fails only if the phone can't store anything. */
async function addRide(id: string, fit: Uint8Array, creator: string): Promise<AddedRecording | null> {
  let gpx: string;
  try {
    gpx = rideToGpx(decodeFit(fit), creator);
  } catch {
    return null;
  }
  return addRecording({ id, gpx, fit });
}
