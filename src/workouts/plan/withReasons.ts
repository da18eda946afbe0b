import { labelled } from '../../base/language.ts';

/** A workout that couldn't be imported or sent. */
export interface Failure {
  name: string;
  reason: string;
}

/** Returns "Failed: Tempo (no answer)", or "" when there were no failures. */
export const withReasons = (title: string, failures: readonly Failure[]): string =>
  failures.length
    ? ` ${labelled(title, failures.map(({ name, reason }) => `${name} (${reason})`).join(', '))}`
    : '';
