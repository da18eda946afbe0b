/*
 * Connects both ends of a message channel in one thread, so that calls, callbacks, failures and
 * long texts pass through real messages without a worker.
 */
import { expect, test } from 'vitest';
import { connectPort } from './workerCalls.ts';

test('values travel both ways, functions are called back, and failures arrive', async () => {
  const { port1, port2 } = new MessageChannel();
  connectPort(port2, {
    async total(values: number[], tell: (done: number) => Promise<string>) {
      // Each `tell` is a call back to the app. Callbacks are named by call and position, here
      // "1.1" and "2.1", so the two open calls don't mix.
      const replies = await Promise.all(values.map((value) => tell(value)));
      return { sum: values.reduce((sum, value) => sum + value, 0), replies };
    },
    fail() {
      throw new Error('no such ride');
    },
  });
  const app = connectPort(port1);
  const answers = await Promise.all([
    app.call('total', [1, 2], (done: number) => `a${done}`),
    app.call('total', [3], async (done: number) => `b${done}`),
  ]);
  expect(answers).toEqual([
    { sum: 3, replies: ['a1', 'a2'] },
    { sum: 3, replies: ['b3'] },
  ]);
  await expect(app.call('fail')).rejects.toThrow('no such ride');

  // This callback never answers, so only `failAll` can end the call.
  const lost = app.call('total', [4], () => new Promise(() => {}));
  app.failAll(new Error('gone'));
  await expect(lost).rejects.toThrow('gone');
  port1.close();
});

test('a long text is sent once and available each time', async () => {
  const { port1, port2 } = new MessageChannel();
  const sizes: number[] = [];
  // Stands between the app's end and its port to measure each message. The setter must pass the
  // listener on, or no answer would arrive.
  const watched = {
    postMessage(message: unknown) {
      sizes.push(JSON.stringify(message).length);
      port1.postMessage(message);
    },
    set onmessage(listen: ((event: MessageEvent) => void) | null) {
      port1.onmessage = listen;
    },
  };
  connectPort(port2, {
    ends: ({ event, gpx }: { event: { gpx: string }; gpx: string }) => event.gpx.at(-1)! + gpx.at(-1),
  });
  const app = connectPort(watched);
  const long = (end: string) => 'x'.repeat(200_000) + end;
  const routes = ['a', 'b', 'c', 'd'].map(long);
  const answers = [];
  // Three texts are kept, and the oldest goes first. Sending "d" drops "z", which is then sent
  // again in the same message: hence the 2 in the fifth place.
  for (const i of [0, 0, 1, 2, 3, 0, 3]) {
    const body = { event: { gpx: routes[i]! }, gpx: long('z') };
    answers.push(await app.call('ends', body));
    // The caller's record must keep its text, although the message holds null there.
    expect(body.event.gpx).toBe(routes[i]);
  }
  expect(answers).toEqual(['az', 'az', 'bz', 'cz', 'dz', 'az', 'dz']);
  expect(sizes.map((size) => Math.round(size / 200_000))).toEqual([2, 0, 1, 1, 2, 1, 0]);
  port1.close();
});
