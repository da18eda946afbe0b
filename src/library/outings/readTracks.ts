import { workerCalls } from '../../base/workerCalls.ts';
import type { trackFunctions } from './trackFunctions.ts';

/** Understands track files aside from the screen: a list of them may need hundreds. */
export const readTrack = workerCalls<typeof trackFunctions>(
  () => new Worker(new URL('./trackWorker.ts', import.meta.url), { type: 'module' }),
  async () => (await import('./trackFunctions.ts')).trackFunctions,
);
