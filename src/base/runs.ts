/** Work that must not get in its own way. */

export type Queue = <T>(job: () => Promise<T>) => Promise<T>;

/** Each job begins once the one before has ended, whatever became of it. */
export function createQueue(): Queue {
  let last: Promise<unknown> = Promise.resolve();
  return (job) => {
    const run = last.then(job);
    last = run.catch(() => {});
    return run;
  };
}

/** Hears true when a job has to wait for another one, and false when its turn comes. */
export type OnWaiting = (isWaiting: boolean) => void;

export interface JobQueue {
  run<T>(job: () => Promise<T>, onWaiting?: OnWaiting): Promise<T>;
  /** Jobs that run or wait. */
  open(): number;
}

/** A queue whose jobs can tell that they wait. */
export function createJobQueue(): JobQueue {
  const inTurn = createQueue();
  let open = 0;
  return {
    open: () => open,
    run(job, onWaiting) {
      const waits = open > 0;
      open++;
      if (waits) onWaiting?.(true);
      return inTurn(() => {
        if (waits) onWaiting?.(false);
        return job();
      }).finally(() => {
        open--;
      });
    },
  };
}

const AT_ONCE = 4;

/** Works on all items, a few at a time, so that one's answer is awaited while others are worked on. */
export async function severalAtOnce<Item>(
  items: Iterable<Item>,
  work: (item: Item) => Promise<unknown>,
): Promise<void> {
  const queue = [...items].values();
  const workInTurn = async () => {
    for (const item of queue) await work(item);
  };
  await Promise.all(Array.from({ length: AT_ONCE }, workInTurn));
}

/** The same for whoever takes the results one by one, in the order of the items. */
export async function* resultsInOrder<Item, Result>(
  items: Iterable<Item>,
  work: (item: Item) => Promise<Result>,
): AsyncGenerator<Result> {
  const begun: Promise<Result>[] = [];
  for (const item of items) {
    const result = work(item);
    // Its turn to be heard comes later, if at all.
    result.catch(() => {});
    begun.push(result);
    if (begun.length >= AT_ONCE) yield await begun.shift()!;
  }
  for (const result of begun) yield await result;
}

/** Whoever asks while a run is under way shares its outcome. */
export function shared<Args extends unknown[], T>(
  work: (...args: Args) => Promise<T>,
): (...args: Args) => Promise<T> {
  let running: Promise<T> | undefined;
  return (...args) => {
    running ??= work(...args).finally(() => {
      running = undefined;
    });
    return running;
  };
}

export interface Newest {
  /** Begins a run; the answer tells, at any later time, whether none has begun since. */
  begin(): () => boolean;
  /** Makes every run so far an old one. */
  drop(): void;
}

/** For answers that arrive late: only the newest run may change what is shown. */
export function createNewest(): Newest {
  let count = 0;
  return {
    begin() {
      const own = ++count;
      return () => own === count;
    },
    drop: () => void count++,
  };
}
