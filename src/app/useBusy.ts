import { useRef, useState } from 'react';

/**
 * Returns a flag that is true while a job runs, and a function that runs a job. Starting another one meanwhile does
 * nothing.
 */
export function useBusy(): [busy: boolean, run: (job: () => Promise<void>) => Promise<void>] {
  const [busy, setBusy] = useState(false);
  const running = useRef(false);
  const run = async (job: () => Promise<void>) => {
    if (running.current) return;
    running.current = true;
    setBusy(true);
    try {
      await job();
    } finally {
      running.current = false;
      setBusy(false);
    }
  };
  return [busy, run];
}
