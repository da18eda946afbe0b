import { workerCalls } from '../../base/workerCalls.ts';
import type { trackFunctions } from './trackFunctions.ts';

/** Reads track files in a worker, so that the screen doesn't freeze: a list may need hundreds of them. */
export const readTrack = workerCalls<typeof trackFunctions>(
  () => new Worker(new URL('./trackWorker.ts', import.meta.url), { type: 'module' }),
  async () => (await import('./trackFunctions.ts')).trackFunctions,
);
