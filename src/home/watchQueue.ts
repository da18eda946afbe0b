import { withWatch } from '../devices/watch/watchJobs.ts';
import type { HomeStore } from './homeState.ts';

/** A job of Home in the queue of all watch jobs; while it waits, the screen says so. */
export const queued = <T>(state: HomeStore, job: () => Promise<T>): Promise<T> =>
  withWatch(job, (isWaiting) => state.set({ isWaiting }));
