import type { Clock } from '../clock.ts';

interface Timer {
  at: number;
  every?: number;
  action: () => void;
}

export interface TestClock extends Clock {
  /**
   * Moves the time forward and runs the timers that fall due, each with everything that follows immediately from it.
   */
  advance(ms: number): Promise<void>;
  /** Moves the time forward second by second until the work is done, because some of it takes real time. */
  during<T>(work: Promise<T>): Promise<T>;
  /**
   * Stops `during` from moving the time while this work runs. A request to a real server would otherwise seem to take
   * minutes.
   */
  outside<T>(work: Promise<T>): Promise<T>;
  /** Sets the time without running anything. */
  set(now: number): void;
}

/** Lets everything run that is only waiting for its turn. */
export const settled = () => new Promise<void>((resolve) => setImmediate(resolve));

export function testClock(start: number): TestClock {
  let now = start;
  const timers = new Set<Timer>();
  let outside = 0;
  const add = (timer: Timer) => {
    timers.add(timer);
    return () => void timers.delete(timer);
  };
  const nextUntil = (end: number) => [...timers].filter(({ at }) => at <= end).sort((a, b) => a.at - b.at)[0];
  const clock: TestClock = {
    now: () => now,
    after: (ms, action) => add({ at: now + Math.max(0, ms), action }),
    every: (ms, action) => add({ at: now + Math.max(1, ms), every: Math.max(1, ms), action }),
    set(time) {
      now = time;
    },
    async advance(ms) {
      const end = now + ms;
      await settled();
      for (let timer = nextUntil(end); timer; timer = nextUntil(end)) {
        now = Math.max(now, timer.at);
        if (timer.every) timer.at += timer.every;
        else timers.delete(timer);
        timer.action();
        await settled();
      }
      now = end;
    },
    async during(work) {
      let isOver = false;
      const over = () => {
        isOver = true;
      };
      work.then(over, over);
      while (!isOver) {
        if (!outside) await clock.advance(1000);
        await new Promise((resolve) => setTimeout(resolve, 1));
      }
      return work;
    },
    outside(work) {
      outside++;
      return work.finally(() => {
        outside--;
      });
    },
  };
  return clock;
}
