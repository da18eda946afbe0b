import { withWatch } from '../devices/watch/watchJobs.ts';
import type { HomeStore } from './homeState.ts';

/** Puts a job of Home into the queue of all watch jobs; the screen shows while it is waiting. */
export const queued = <T>(state: HomeStore, job: () => Promise<T>): Promise<T> =>
  withWatch(job, (isWaiting) => state.set({ isWaiting }));
