import { labelled } from '../../base/language.ts';

/** A workout that didn't make it. */
export interface Failure {
  name: string;
  reason: string;
}

/** "Failed: Tempo (no answer)"; "" when nothing did. */
export const withReasons = (title: string, failures: readonly Failure[]): string =>
  failures.length
    ? ` ${labelled(title, failures.map(({ name, reason }) => `${name} (${reason})`).join(', '))}`
    : '';
