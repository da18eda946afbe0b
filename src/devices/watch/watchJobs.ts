/**
 * One queue for whole watch jobs, from the first `connect` to the last `disconnect`, whatever screen
 * or timer starts them and whatever the transport. Jobs never nest: what runs inside one calls its
 * steps directly.
 */
let last: Promise<unknown> = Promise.resolve();
let open = 0;
const listeners = new Set<() => void>();

const changed = () => {
  for (const listener of [...listeners]) listener();
};

/** Runs `job` once every earlier job has ended, and passes its outcome on. */
export function withWatch<T>(job: () => Promise<T>): Promise<T> {
  open++;
  changed();
  const run = last.then(job).finally(() => {
    open--;
    changed();
  });
  last = run.catch(() => {});
  return run;
}

/** Jobs that run or wait. */
export const openWatchJobs = (): number => open;

export function onWatchJobs(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
