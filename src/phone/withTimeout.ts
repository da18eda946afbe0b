import { phone } from './phone.ts';

/** The promise itself goes on when its time is up. */
export function withTimeout<T>(promise: Promise<T>, ms: number, label: string): Promise<T> {
  return new Promise((resolve, reject) => {
    const cancel = phone().clock.after(ms, () => reject(new Error(`${label} timed out after ${ms} ms`)));
    promise.then(resolve, reject).finally(cancel);
  });
}
