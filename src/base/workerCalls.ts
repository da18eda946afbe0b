import { speakFrench } from './language.ts';
import { createTextReceiver, createTextSender, type LongText } from './longTexts.ts';

/**
 * Calls between the app and a worker. All values that can be cloned may be passed. Functions that are passed are called
 * back.
 */

type Functions = Record<string, (...values: never[]) => unknown>;

/** Calls a function on the other side by its name. */
export type RemoteCall<Offered extends Functions> = <Name extends keyof Offered & string>(
  name: Name,
  ...values: Parameters<Offered[Name]>
) => Promise<Awaited<ReturnType<Offered[Name]>>>;

type Message =
  | {
      call: number;
      name: string;
      values: unknown[];
      texts: LongText[];
      callbacks: Callback[];
      /** Sent along because a worker can't find out the language itself. */
      speaksFrench: boolean | undefined;
    }
  | { answered: number; value?: unknown; failure?: unknown };

interface Callback {
  /** The position of the function among the values. */
  at: number;
  name: string;
}

interface Port {
  postMessage(message: Message): void;
  onmessage: ((event: MessageEvent) => void) | null;
}

interface Waiting {
  resolve(value: unknown): void;
  reject(reason: unknown): void;
}

/** Connects one end of a port. Each side does so, and offers the functions that the other may call. */
export function connectPort(port: Port, offered: Functions = {}) {
  const functions = new Map(Object.entries(offered) as [string, (...values: unknown[]) => unknown][]);
  const waiting = new Map<number, Waiting>();
  const takeTexts = createTextSender();
  const putTexts = createTextReceiver();
  let calls = 0;

  const call = async (name: string, ...values: unknown[]): Promise<unknown> => {
    const id = ++calls;
    const callbacks: Callback[] = [];
    const sent = values.map((value, at) => {
      if (typeof value !== 'function') return value;
      const callback = { at, name: `${id}.${at}` };
      callbacks.push(callback);
      functions.set(callback.name, value as () => unknown);
      return null;
    });
    try {
      return await new Promise((resolve, reject) => {
        waiting.set(id, { resolve, reject });
        port.postMessage({
          call: id,
          name,
          ...takeTexts(sent),
          callbacks,
          speaksFrench: globalThis.speaksFrench,
        });
      });
    } finally {
      waiting.delete(id);
      for (const callback of callbacks) functions.delete(callback.name);
    }
  };

  const answer = async (asked: Extract<Message, { call: number }>) => {
    const { call: answered, name, values, texts, callbacks, speaksFrench } = asked;
    if (speaksFrench !== undefined) speakFrench(speaksFrench);
    putTexts(values, texts);
    for (const callback of callbacks) {
      values[callback.at] = (...own: unknown[]) => call(callback.name, ...own);
    }
    try {
      port.postMessage({ answered, value: await functions.get(name)?.(...values) });
    } catch (failure) {
      port.postMessage({ answered, failure });
    }
  };

  port.onmessage = ({ data }: MessageEvent<Message>) => {
    if ('call' in data) answer(data);
    else if ('failure' in data) waiting.get(data.answered)?.reject(data.failure);
    else waiting.get(data.answered)?.resolve(data.value);
  };
  return {
    call,
    /** For a port that has died and will answer no more. */
    failAll(reason: unknown): void {
      for (const { reject } of waiting.values()) reject(reason);
    },
  };
}

/**
 * Calls functions in a worker. The first call starts the worker, and so does the next call after it has died. Where
 * there are no workers, as in tests, the functions run right here.
 */
export function workerCalls<Offered extends Functions>(
  start: () => Worker,
  here: () => Promise<Offered>,
): RemoteCall<Offered> {
  let link: ReturnType<typeof connectPort> | undefined;
  const connect = () => {
    const worker = start();
    const own = connectPort(worker);
    worker.onerror = ({ message }) => {
      if (link === own) link = undefined;
      worker.terminate();
      own.failAll(new Error(message || 'The worker has stopped'));
    };
    return own;
  };
  const call = async (name: string, ...values: unknown[]) => {
    if (typeof Worker === 'undefined') {
      const functions = await here();
      return functions[name]?.(...(values as never[]));
    }
    link ??= connect();
    return link.call(name, ...values);
  };
  return call as RemoteCall<Offered>;
}
