import { type FitParseResult, parseAnyFit, parsedFitToGpx } from '../../library/formats/fitActivity.ts';
import { UNSPECIFIED } from '../../library/sports/sportNames.ts';

/** A ride as a bike computer recorded it, read as any other FIT file. */
export type DecodedRide = FitParseResult;

/** Of a file that was cut or damaged, what belongs to the ride. */
export const decodeFit = (bytes: Uint8Array): DecodedRide => parseAnyFit(bytes);

/** The ride as an activity file of the library, with the device's own summary. */
export const rideToGpx = (ride: DecodedRide, creator = 'dravik (Magene C406)'): string =>
  parsedFitToGpx(ride, ride.sport ?? UNSPECIFIED, creator);
