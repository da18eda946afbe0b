import { extractGpxMetadata } from '../formats/activityGpx.ts';
import { mismatchedTrack } from '../formats/mismatchedFit.ts';
import { quickTrack } from '../formats/quickTrack.ts';
import { findWhole, trackByMinute } from './trackComparison.ts';

/** What the worker can do with the text of a track file. */
export const trackFunctions = {
  quickTrack,
  extractGpxMetadata,
  trackByMinute,
  findWhole,
  mismatchedTrack,
};
