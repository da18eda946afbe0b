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
  /** Given without doing anything: false is a refusal, true a write that never happened. */
  answer?: { value: unknown };
  /** A base64 answer ends after so many bytes. */
  keepBytes?: number;
}

/** What a test sees of the calls to a device, and lets go wrong in them. */
export interface CallControl {
  calls: CallRecord[];
  /** The names of the operations called so far, in order. */
  operations(): string[];
  /** The next call of the operation rejects. */
  failNext(operation: string, error: Error | string, code?: string): void;
  /** The next call does nothing and gives this answer. */
  answerNext(operation: string, value: unknown): void;
  cutNext(operation: string, keepBytes: number): void;
  /** How long each call takes, or each call of one operation, on the phone's clock. */
  delay(ms: number, operation?: string): void;
}

/** The desk runs for days; a test looks at far fewer. */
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
