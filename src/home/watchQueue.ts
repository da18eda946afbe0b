import { openWatchJobs, withWatch } from '../devices/watch/watchJobs.ts';
import type { HomeStore } from './homeState.ts';

/** A job of Home in the queue of all watch jobs; while it waits, the screen says so. */
export function queued<T>(state: HomeStore, job: () => Promise<T>): Promise<T> {
  if (openWatchJobs() > 0) state.set({ isWaiting: true });
  return withWatch(() => {
    if (state.get().isWaiting) state.set({ isWaiting: false });
    return job();
  });
}
