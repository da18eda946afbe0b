import { activityExists, writeFitFile, writeGpxFile } from '../../library/files/activityFiles.ts';
import { recordingOf } from '../../library/outings/sameOuting.ts';
import type { BikeImportDedup } from './importDedup.ts';
import { type DecodedRide, decodeFit, rideToGpx } from './rideFile.ts';

const JUNK_S = 60;
const JUNK_M = 100;

interface RideSource {
  /** The program and the device, as the GPX file names them. */
  creator: string;
  /** When the ride began, in Unix seconds, should its file not tell. */
  startS?: number;
}

/**
 * Puts the ride's files into the library unless it is junk or known there. Tells whether it was new. What isn't a ride is
 * left for the next import; it only fails when the phone can't store anything.
 */
export async function storeRide(
  dedup: BikeImportDedup,
  id: string,
  fit: Uint8Array,
  { creator, startS }: RideSource,
): Promise<boolean> {
  const ride = decoded(fit);
  if (!ride) return false;
  const { durationSeconds: durationS, distanceMeters: distanceM } = ride;
  const recording = recordingOf({
    date: ride.startTime ?? (startS === undefined ? '' : new Date(startS * 1000).toISOString()),
    duration_s: durationS,
    distance_m: distanceM,
    activity_type: ride.sport,
  });
  const isJunk = durationS < JUNK_S && distanceM < JUNK_M;
  const isNew = !isJunk && !(await dedup.hasRide(recording)) && !(await activityExists(id));
  if (isNew) {
    // Last the GPX file, which makes it an activity: when the app is closed in the middle, the ride comes again.
    await writeFitFile(id, fit);
    await writeGpxFile(id, rideToGpx(ride, creator));
    dedup.add(id, recording);
  }
  dedup.markSeen(id);
  return isNew;
}

function decoded(fit: Uint8Array): DecodedRide | null {
  try {
    return decodeFit(fit);
  } catch {
    return null;
  }
}
