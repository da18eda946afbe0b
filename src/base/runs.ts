/** Keeps jobs from getting in each other's way. */

export type Queue = <T>(job: () => Promise<T>) => Promise<T>;

/** Each job starts when the one before has ended, even if that one failed. */
export function createQueue(): Queue {
  let last: Promise<unknown> = Promise.resolve();
  return (job) => {
    const run = last.then(job);
    last = run.catch(() => {});
    return run;
  };
}

/** Called with true when a job has to wait for another one, and with false when its turn comes. */
export type OnWaiting = (isWaiting: boolean) => void;

export interface JobQueue {
  run<T>(job: () => Promise<T>, onWaiting?: OnWaiting): Promise<T>;
  /** The number of jobs that are running or waiting. */
  open(): number;
}

/** A queue that reports when a job has to wait. */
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

/** Works on all items, a few at a time, so that one can start while others wait for an answer. */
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

/** Does the same, and yields the results one by one in the order of the items. */
export async function* resultsInOrder<Item, Result>(
  items: Iterable<Item>,
  work: (item: Item) => Promise<Result>,
): AsyncGenerator<Result> {
  const begun: Promise<Result>[] = [];
  for (const item of items) {
    const result = work(item);
    // A failure is thrown when its turn comes, if it ever does.
    result.catch(() => {});
    begun.push(result);
    if (begun.length >= AT_ONCE) yield await begun.shift()!;
  }
  for (const result of begun) yield await result;
}

/** Everyone who asks while a run is under way gets its outcome. */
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
  /** Starts a run. The function that it returns says whether this is still the newest run. */
  begin(): () => boolean;
  /** Makes every run so far outdated. */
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
