import { type FitParseResult, parseAnyFit, parsedFitToGpx } from '../../library/formats/fitActivity.ts';
import { UNSPECIFIED } from '../../library/sports/sportNames.ts';

/** A ride from a bike computer, read like any other FIT file. */
export type DecodedRide = FitParseResult;

/** Reads a ride. From a file that was cut off or damaged, it takes what is left of the ride. */
export const decodeFit = (bytes: Uint8Array): DecodedRide => parseAnyFit(bytes);

/** Converts the ride to a track file for the library, with the device's own summary. */
export const rideToGpx = (ride: DecodedRide, creator = 'dravik (Magene C406)'): string =>
  parsedFitToGpx(ride, ride.sport ?? UNSPECIFIED, creator);
