/** Time and timers from one source, so that a test can control them. */
export interface Clock {
  now(): number;
  /** Runs `action` once after `ms`. The returned function cancels it. */
  after(ms: number, action: () => void): () => void;
  /** Runs `action` every `ms`. The returned function stops it. */
  every(ms: number, action: () => void): () => void;
}

export const sleep = (clock: Clock, ms: number): Promise<void> =>
  new Promise((resolve) => clock.after(ms, resolve));
