import { workerCalls } from '../../base/workerCalls.ts';
import type { garminLogFunctions } from './garminLog.ts';

/**
 * Reads a Garmin device's files in a worker, so that the screen doesn't freeze: a handheld's log may be tens of
 * megabytes long.
 */
export const readGarminFile = workerCalls<typeof garminLogFunctions>(
  () => new Worker(new URL('./garminLogWorker.ts', import.meta.url), { type: 'module' }),
  async () => (await import('./garminLog.ts')).garminLogFunctions,
);
