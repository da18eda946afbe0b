import { workerCalls } from '../base/workerCalls.ts';
import type { routeWorkerFunctions } from './routeWorkerFunctions.ts';

/** Runs work on whole files in a worker, so that the screen keeps responding: a long ride has megabytes. */
export const inWorker = workerCalls<typeof routeWorkerFunctions>(
  () => new Worker(new URL('./routeWorker.ts', import.meta.url), { type: 'module' }),
  async () => (await import('./routeWorkerFunctions.ts')).routeWorkerFunctions,
);
