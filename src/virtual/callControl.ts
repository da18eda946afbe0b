import { base64ToBytes, bytesToBase64 } from '../base/bytes.ts';
import { addTo } from '../base/lists.ts';
import { sleep } from '../phone/clock.ts';
import { CodedError } from '../phone/nativeModules.ts';
import { phone } from '../phone/phone.ts';

export interface CallRecord {
  operation: string;
  args: readonly unknown[];
  atMs: number;
}

interface Plan {
  error?: Error;
  /** Returned without doing anything. For a write, false is a refusal, and true a success that never happened. */
  answer?: { value: unknown };
  /** Cuts a base64 answer after this many bytes. */
  keepBytes?: number;
}

/** Lets a test see the calls to a device and make them fail. */
export interface CallControl {
  calls: CallRecord[];
  /** The names of the operations called so far, in order. */
  operations(): string[];
  /** Makes the next call of the operation reject. */
  failNext(operation: string, error: Error | string, code?: string): void;
  /** Makes the next call do nothing and return this value. */
  answerNext(operation: string, value: unknown): void;
  cutNext(operation: string, keepBytes: number): void;
  /** Sets how long each call takes on the phone's clock, or only the calls of one operation. */
  delay(ms: number, operation?: string): void;
}

/** The desk may run for days, and tests need far fewer calls. */
const MOST_CALLS = 1000;

export interface CallRunner extends CallControl {
  run<T>(operation: string, args: readonly unknown[], work: () => T | Promise<T>): Promise<T>;
}

export function createCallRunner(usualDelayMs = 0): CallRunner {
  const plans = new Map<string, Plan[]>();
  const delays = new Map<string, number>();
  const plan = (operation: string, next: Plan) => addTo(plans, operation, next);
  const calls: CallRecord[] = [];
  let everyDelay = usualDelayMs;

  return {
    calls,
    operations: () => calls.map(({ operation }) => operation),
    failNext(operation, error, code) {
      const text = error instanceof Error ? error.message : error;
      plan(operation, { error: code ? new CodedError(code, text) : new Error(text) });
    },
    answerNext: (operation, value) => plan(operation, { answer: { value } }),
    cutNext: (operation, keepBytes) => plan(operation, { keepBytes }),
    delay(ms, operation) {
      if (operation) delays.set(operation, ms);
      else everyDelay = ms;
    },
    async run<T>(operation: string, args: readonly unknown[], work: () => T | Promise<T>): Promise<T> {
      const { clock } = phone();
      calls.push({ operation, args, atMs: clock.now() });
      if (calls.length > MOST_CALLS) calls.shift();
      const next = plans.get(operation)?.shift();
      const ms = delays.get(operation) ?? everyDelay;
      if (ms > 0) await sleep(clock, ms);
      if (next?.error) throw next.error;
      if (next?.answer) return next.answer.value as T;
      const result = await work();
      if (next?.keepBytes === undefined || typeof result !== 'string') return result;
      return bytesToBase64(base64ToBytes(result).subarray(0, next.keepBytes)) as T;
    },
  };
}
