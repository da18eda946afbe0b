import { either } from '../base/language.ts';

/** For a service that fails itself, whatever it was asked. */
export const outOfOrder = (service: string, status: number): string =>
  either(
    `${service} is out of order at the moment (HTTP ${status}).`,
    `${service} est en panne pour le moment (HTTP ${status}).`,
  );
