import { isFrench, speakFrench } from './language.ts';

/** Runs one long task in a worker of its own. For many short calls there is `workerCalls`. */

type Work<Input, Output> = (input: Input) => Output | Promise<Output>;

interface Order<Input> {
  input: Input;
  /** Sent along because a worker can't find out the language itself. */
  speaksFrench: boolean;
}

type Reply<Output> = { output: Output } | { failure: string };

/**
 * Each call starts a worker of its own, whose module calls `answerFrom` with the same work. What is in `moved` is
 * handed over instead of copied, and is empty here afterwards. Where there are no workers, as in a test, the work runs
 * here.
 */
export function inWorker<Input, Output>(
  start: () => Worker,
  work: Work<Input, Output>,
): (input: Input, moved?: Transferable[]) => Promise<Output> {
  return async (input, moved = []) => {
    if (typeof Worker === 'undefined') return work(input);
    const worker = start();
    try {
      return await new Promise<Output>((resolve, reject) => {
        worker.onmessage = ({ data }: MessageEvent<Reply<Output>>) =>
          'failure' in data ? reject(new Error(data.failure)) : resolve(data.output);
        worker.onerror = ({ message }) => reject(new Error(message || 'The worker has stopped'));
        const order: Order<Input> = { input, speaksFrench: isFrench };
        worker.postMessage(order, moved);
      });
    } finally {
      worker.terminate();
    }
  };
}

/** For the worker's module. `moved` returns the parts of the output that are handed over instead of copied. */
export function answerFrom<Input, Output>(
  work: Work<Input, Output>,
  moved: (output: Output) => Transferable[] = () => [],
): void {
  addEventListener('message', async ({ data }: MessageEvent<Order<Input>>) => {
    speakFrench(data.speaksFrench);
    const send = (reply: Reply<Output>, transfer: Transferable[] = []) => postMessage(reply, { transfer });
    try {
      const output = await work(data.input);
      send({ output }, moved(output));
    } catch (error) {
      send({ failure: error instanceof Error ? error.message : String(error) });
    }
  });
}
