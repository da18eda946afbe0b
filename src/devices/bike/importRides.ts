import type { SyncProgress } from '../../library/import/syncProgress.ts';
import { BikeImportDedup } from './importDedup.ts';
import { keepLatestRide, rideToLookAtAgain } from './latestRide.ts';
import { type RideSource, type StoredRide, storeRide } from './storeRide.ts';

/** The rides that a bike computer has. */
export interface RidesOnDevice {
  /** As the library names their activities. */
  ids: readonly string[];
  /**
   * A ride's FIT file; none when it didn't arrive, or as soon as its size turns out to be the known one. Only fails when
   * the device is gone.
   */
  read(id: string, knownSize?: number): Promise<Uint8Array | null>;
  sourceOf(id: string): RideSource;
}

type Progress = Omit<SyncProgress, 'phase'>;

/** Brings the new rides into the library's files, and the rest of one that went on. `onStep` hears before each and at the end. */
export async function importRides(
  { ids, read, sourceOf }: RidesOnDevice,
  onStep: (progress: Progress) => void,
): Promise<Progress> {
  const dedup = await BikeImportDedup.load();
  const wanted: string[] = [];
  for (const id of ids) if (!(await dedup.hasId(id))) wanted.push(id);

  const progress = { current: 0, total: wanted.length, newCount: 0 };
  let missingCount = 0;
  const sizes = new Map<string, number>();
  const store = async (id: string, fit: Uint8Array): Promise<StoredRide> => {
    const stored = await storeRide(dedup, id, fit, sourceOf(id));
    sizes.set(id, fit.length);
    if (stored === 'stored') progress.newCount++;
    return stored;
  };
  for (const id of wanted) {
    onStep({ ...progress });
    const fit = await read(id);
    // The next import tries it again.
    if (!fit || (await store(id, fit)) === 'unreadable') missingCount++;
    progress.current++;
  }
  onStep({ ...progress });

  const latest = await rideToLookAtAgain(ids);
  if (latest && !wanted.includes(latest.id)) {
    const fit = await read(latest.id, latest.size).catch(() => null);
    if (fit && fit.length !== latest.size) await store(latest.id, fit);
  }
  await keepLatestRide(ids, sizes);
  await dedup.save();
  return missingCount ? { ...progress, missingCount } : progress;
}
