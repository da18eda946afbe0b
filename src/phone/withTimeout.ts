import { either } from '../base/language.ts';
import { phone } from './phone.ts';

/** For a time limit in whole seconds. */
export const noAnswerText = (who: string, ms: number): string =>
  either(`${who}: no answer within ${ms / 1000} s`, `${who} : pas de réponse en ${ms / 1000} s`);

/** Rejects when the time is up. The promise itself continues. */
export function withTimeout<T>(promise: Promise<T>, ms: number, label: string): Promise<T> {
  return new Promise((resolve, reject) => {
    const cancel = phone().clock.after(ms, () => reject(new Error(noAnswerText(label, ms))));
    promise.then(resolve, reject).finally(cancel);
  });
}
