import { toldByTrack, wholeOf } from '../outings/toldByTrack.ts';
import { extractGpxMetadata } from './activityGpx.ts';
import { quickTrack } from './quickTrack.ts';
import { strangeTrack } from './strangeFit.ts';

/** What the app asks of a track file's text, each in one go. */
export const trackFunctions = {
  quickTrack,
  extractGpxMetadata,
  toldByTrack,
  wholeOf,
  strangeTrack,
};
