import { either } from '../base/language.ts';

export const askedTooOften = (service: string): string =>
  either(
    `${service} has had too many requests. Try again in a few minutes.`,
    `${service} a reçu trop de demandes. Réessayez dans quelques minutes.`,
  );

/** For a service that fails itself, whatever it was asked. */
export const outOfOrder = (service: string, status: number): string =>
  either(
    `${service} is out of order at the moment (HTTP ${status}).`,
    `${service} est en panne pour le moment (HTTP ${status}).`,
  );
