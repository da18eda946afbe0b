import { connectPort } from '../../base/workerCalls.ts';
import { extractGpxMetadata } from '../formats/activityGpx.ts';
import { quickTrack } from './quickTrack.ts';

connectPort(self, { quickTrack, extractGpxMetadata });
