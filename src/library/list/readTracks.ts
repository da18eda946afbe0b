import { workerCalls } from '../../base/workerCalls.ts';
import type { extractGpxMetadata } from '../formats/activityGpx.ts';
import type { quickTrack } from './quickTrack.ts';

/** Understands track files aside from the screen: a list of them may need hundreds. */
export const readTrack = workerCalls<{
  quickTrack: typeof quickTrack;
  extractGpxMetadata: typeof extractGpxMetadata;
}>(
  () => new Worker(new URL('./trackWorker.ts', import.meta.url), { type: 'module' }),
  async () => ({
    quickTrack: (await import('./quickTrack.ts')).quickTrack,
    extractGpxMetadata: (await import('../formats/activityGpx.ts')).extractGpxMetadata,
  }),
);
