import { afterEach, expect, test } from 'vitest';
import { connectPort } from './workerCalls.ts';

const { port1, port2 } = new MessageChannel();
afterEach(() => port1.close());

test('values go over and come back, functions are called back, failures arrive', async () => {
  connectPort(port2, {
    async total(values: number[], tell: (done: number) => Promise<string>) {
      const told = await Promise.all(values.map((value) => tell(value)));
      return { sum: values.reduce((sum, value) => sum + value, 0), told };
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
    { sum: 3, told: ['a1', 'a2'] },
    { sum: 3, told: ['b3'] },
  ]);
  await expect(app.call('fail')).rejects.toThrow('no such ride');

  const lost = app.call('total', [4], () => new Promise(() => {}));
  app.failAll(new Error('gone'));
  await expect(lost).rejects.toThrow('gone');
});
