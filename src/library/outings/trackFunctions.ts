import { extractGpxMetadata } from '../formats/activityGpx.ts';
import { quickTrack } from '../formats/quickTrack.ts';
import { strangeTrack } from '../formats/strangeFit.ts';
import { toldByTrack, wholeOf } from './toldByTrack.ts';

/** What the app asks of a track file's text, each in one go. */
export const trackFunctions = {
  quickTrack,
  extractGpxMetadata,
  toldByTrack,
  wholeOf,
  strangeTrack,
};
