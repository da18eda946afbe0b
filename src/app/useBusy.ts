import { useRef, useState } from 'react';

/** A flag that is on while a job runs, and the way to run one: a second start meanwhile does nothing. */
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
