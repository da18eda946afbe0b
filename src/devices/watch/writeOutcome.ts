import { either } from '../../base/language.ts';

/** Messages for all kinds of writes to a watch. */

export const REFUSED = either('The watch refused this change.', 'La montre a refusé ce changement.');

/** The watch returned something other than what it was sent. */
export const NOT_KEPT = either(
  'The watch didn’t keep this change.',
  'La montre n’a pas gardé ce changement.',
);

/** The sport mode or its screen has changed since it was shown. */
export const GONE = either(
  'The sport modes of the watch have changed. Open them again, then repeat this.',
  'Les modes sport de la montre ont changé. Rouvrez-les, puis recommencez.',
);

export const NO_ROOM = either(
  'The watch has no room for this. Nothing was written.',
  'La montre n’a pas assez de place pour cela. Rien n’a été écrit.',
);
