import { either } from '../base/language.ts';

export const rateLimitText = (service: string): string =>
  either(
    `${service} has had too many requests. Try again in a few minutes.`,
    `${service} a reçu trop de demandes. Réessayez dans quelques minutes.`,
  );

/** For an answer such as a network's sign-in page, which says nothing about what the service has or accepted. */
export const unreadableAnswer = (service: string): string =>
  either(
    `${service} gave an answer that can’t be read. Check your connection and try again.`,
    `${service} a donné une réponse illisible. Vérifiez votre connexion et réessayez.`,
  );

/** For a service that itself fails, whatever the request. */
export const serviceDownText = (service: string, status: number): string =>
  either(
    `${service} isn’t working at the moment (HTTP ${status}).`,
    `${service} est en panne pour le moment (HTTP ${status}).`,
  );
