/** Time and timers from one source, so that a test can move them. */
export interface Clock {
  now(): number;
  /** Runs `action` once after `ms`; the answer cancels it. */
  after(ms: number, action: () => void): () => void;
  /** Runs `action` every `ms`; the answer stops it. */
  every(ms: number, action: () => void): () => void;
}

export const sleep = (clock: Clock, ms: number): Promise<void> =>
  new Promise((resolve) => clock.after(ms, resolve));
