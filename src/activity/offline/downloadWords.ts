import { messageOf } from '../../app/errors.ts';
import { either } from '../../base/language.ts';
import { type MapProviderKey, mapProviderOf } from '../../maps/mapProvider.ts';
import { NO_NETWORK } from '../../phone/http.ts';
import { codeOf } from '../../phone/nativeModules.ts';

/** Rounded down: what isn't whole is no 100. */
export const percentOf = (part: number, total: number): number =>
  total ? Math.floor((100 * part) / total) : 0;

export function troubleText(provider: MapProviderKey, trouble: unknown): string {
  if (codeOf(trouble) === NO_NETWORK) return messageOf(trouble);
  const { label } = mapProviderOf(provider);
  return either(
    `${label} sends no map right now. Try again later.`,
    `${label} n’envoie pas de carte pour l’instant. Réessayez plus tard.`,
  );
}

/** For a service whose terms forbid it. */
export function noDownloadText(provider: MapProviderKey): string {
  const { label } = mapProviderOf(provider);
  return either(
    `${label} is run on donations and doesn’t let apps download whole areas. What you have looked at stays on this device for a while, also without a network.`,
    `${label} vit de dons et ne permet pas aux apps de télécharger des zones entières. Ce que vous avez regardé reste un temps sur cet appareil, même sans réseau.`,
  );
}
