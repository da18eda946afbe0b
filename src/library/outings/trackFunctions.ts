import { extractGpxMetadata } from '../formats/activityGpx.ts';
import { quickTrack } from '../formats/quickTrack.ts';
import { strangeTrack } from '../formats/strangeFit.ts';
import { toldByTrack, wholeOf } from './toldByTrack.ts';

/** What the worker can do with the text of a track file. */
export const trackFunctions = {
  quickTrack,
  extractGpxMetadata,
  toldByTrack,
  wholeOf,
  strangeTrack,
};
