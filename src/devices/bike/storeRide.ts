import { activityExists, writeFitFile, writeGpxFile } from '../../library/files/activityFiles.ts';
import type { BikeImportDedup } from './importDedup.ts';
import { type DecodedRide, decodeFit, rideToGpx } from './rideFile.ts';
import { routeLengthM } from './routePoints.ts';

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
  const start = ride.startTime ? Date.parse(ride.startTime) / 1000 : (startS ?? null);
  const { durationS, distanceM } = lengthOf(ride);
  const isJunk = durationS < JUNK_S && distanceM < JUNK_M;
  const isKnown = (start !== null && dedup.hasRide(start, durationS)) || (await activityExists(id));
  const isNew = !isJunk && !isKnown;
  if (isNew) {
    // Last the GPX file, which makes it an activity: when the app is closed in the middle, the ride comes again.
    await writeFitFile(id, fit);
    await writeGpxFile(id, rideToGpx(ride, creator));
    if (start !== null) dedup.add(id, start, durationS);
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

/** By the device's own summary. A file that broke off before it still has the track. */
const lengthOf = ({ durationSeconds, distanceMeters, points }: DecodedRide) => ({
  durationS: durationSeconds || (points.at(-1)?.t ?? 0) - (points[0]?.t ?? 0),
  distanceM: distanceMeters || routeLengthM(points),
});
