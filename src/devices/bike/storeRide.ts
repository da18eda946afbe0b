import { activityExists, writeFitFile, writeGpxFile } from '../../library/files/activityFiles.ts';
import { extractGpxMetadata, type GpxMetadata } from '../../library/formats/activityGpx.ts';
import { recordingOfFile } from '../../library/outings/wholeTime.ts';
import { isActivityDeleted } from '../../library/store/deletedActivities.ts';
import type { BikeImportDedup } from './importDedup.ts';
import { decodeFit, rideToGpx } from './rideFile.ts';

const JUNK_S = 60;
const JUNK_M = 100;

export interface RideSource {
  /** The program and the device, as the GPX file names them. */
  creator: string;
  /** When the ride began, in Unix seconds, should its file not tell. */
  startS?: number;
}

/** "known": the library has it, had it, or has no use for it. "unreadable": left for the next import. */
export type StoredRide = 'stored' | 'known' | 'unreadable';

/** Puts the ride's files into the library, in the place of a part of it too. Only fails when the phone can't store anything. */
export async function storeRide(
  dedup: BikeImportDedup,
  id: string,
  fit: Uint8Array,
  source: RideSource,
): Promise<StoredRide> {
  const ride = decoded(fit, source);
  if (!ride) return 'unreadable';
  const isStored = !isJunk(ride.summary) && (await takeIn(dedup, id, fit, ride));
  dedup.markSeen(id);
  return isStored ? 'stored' : 'known';
}

const isJunk = ({ durationS, distanceM }: GpxMetadata) => durationS < JUNK_S && distanceM < JUNK_M;

interface Ride {
  gpx: string;
  summary: GpxMetadata;
}

async function takeIn(dedup: BikeImportDedup, id: string, fit: Uint8Array, { gpx, summary }: Ride) {
  if (await isActivityDeleted(id)) return false;
  const met = await dedup.meet({ gpx, fit });
  if (met) return met.isReplaced;
  const recording = recordingOfFile(summary);
  if ((await dedup.hasRide(recording)) || (await activityExists(id))) return false;
  // Last the GPX file, which makes it an activity: when the app is closed in the middle, the ride comes again.
  await writeFitFile(id, fit, true);
  await writeGpxFile(id, gpx);
  dedup.add(id, recording);
  return true;
}

function decoded(fit: Uint8Array, { creator, startS }: RideSource): Ride | null {
  try {
    const gpx = rideToGpx(decodeFit(fit), creator);
    const summary = extractGpxMetadata(gpx);
    const date = summary.date || (startS === undefined ? '' : new Date(startS * 1000).toISOString());
    return { gpx, summary: { ...summary, date } };
  } catch {
    return null;
  }
}
