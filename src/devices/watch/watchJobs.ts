/**
 * One queue for whole watch jobs, from the first `connect` to the last `disconnect`, whatever screen
 * or timer starts them and whatever the transport. Jobs never nest: what runs inside one calls its
 * steps directly.
 */
let last: Promise<unknown> = Promise.resolve();
let open = 0;

/** Runs `job` once every earlier job has ended, and passes its outcome on. */
export function withWatch<T>(job: () => Promise<T>): Promise<T> {
  open++;
  const run = last.then(job).finally(() => {
    open--;
  });
  last = run.catch(() => {});
  return run;
}

/** Jobs that run or wait. */
export const openWatchJobs = (): number => open;
