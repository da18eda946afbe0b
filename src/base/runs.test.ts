/*
 * Checks how jobs wait for each other, share a run or become outdated. `openJob` gives promises
 * that stay open until the test ends or fails them, so the order of events is set by hand, without
 * timers.
 */
import { expect, test } from 'vitest';
import { createNewest, createQueue, shared } from './runs.ts';

const openJob = () => {
  let end = (_?: unknown) => {};
  let fail = (_: Error) => {};
  const job = new Promise<unknown>((resolve, reject) => {
    [end, fail] = [resolve, reject];
  });
  return { job, end, fail };
};

test('a queue continues after a failed job, and starts no job before its turn', async () => {
  const inTurn = createQueue();
  const first = openJob();
  const begun: string[] = [];
  const failing = inTurn(() => first.job);
  const next = inTurn(async () => begun.push('next'));
  // Gives a job that starts too early the chance to show up in `begun`.
  await Promise.resolve();
  expect(begun).toEqual([]);
  first.fail(new Error('pulled'));
  await expect(failing).rejects.toThrow('pulled');
  // `push` returns the new length, 1.
  expect(await next).toBe(1);
});

test('everyone who asks during a shared run gets its outcome, and a new run starts after a failure', async () => {
  const runs = [openJob(), openJob()];
  let begun = 0;
  const ask = shared(() => runs[begun++]!.job);
  const both = [ask(), ask()];
  runs[0]!.fail(new Error('no answer'));
  for (const one of both) await expect(one).rejects.toThrow('no answer');
  runs[1]!.end('done');
  // The failed run was cleared before its callers heard of the failure, so this call starts the
  // second job.
  expect(await ask()).toBe('done');
  expect(begun).toBe(2);
});

test('only the newest run counts', () => {
  const newest = createNewest();
  const first = newest.begin();
  const second = newest.begin();
  expect([first(), second()]).toEqual([false, true]);
  newest.drop();
  expect(second()).toBe(false);
});
