/*
 * Puts the outcome of a download into words: its percentage, the reason why tiles are missing, and
 * the notice for a provider that allows no downloads. `downloadArea` throws `troubleText` when
 * nothing could be saved, and `downloadAndReport` shows it together with the percentage when a
 * part was.
 */
import { messageOf } from '../../app/errors.ts';
import { either } from '../../base/language.ts';
import { type MapProviderKey, mapProviderOf } from '../../maps/mapProvider.ts';
import { NO_NETWORK } from '../../phone/http.ts';
import { codeOf } from '../../phone/nativeModules.ts';

/** Rounded down, so that only a complete one shows 100. */
export const percentOf = (part: number, total: number): number =>
  total ? Math.floor((100 * part) / total) : 0;

export function troubleText(provider: MapProviderKey, trouble: unknown): string {
  // Only a missing network keeps its own message. Any other trouble, such as a 503 reply, is put
  // down to the provider by name.
  if (codeOf(trouble) === NO_NETWORK) return messageOf(trouble);
  const { label } = mapProviderOf(provider);
  return either(
    `${label} isn’t sending any maps right now. Try again later.`,
    `${label} n’envoie pas de carte pour l’instant. Réessayez plus tard.`,
  );
}

/** For a service whose terms forbid downloads. */
export function noDownloadText(provider: MapProviderKey): string {
  const { label } = mapProviderOf(provider);
  return either(
    `${label} is run on donations and doesn’t let apps download whole areas. Maps you have already viewed stay on this device for a while, and also work without a network.`,
    `${label} vit de dons et ne permet pas aux apps de télécharger des zones entières. Les cartes déjà affichées restent quelque temps sur cet appareil, même sans réseau.`,
  );
}
