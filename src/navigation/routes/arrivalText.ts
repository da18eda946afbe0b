import { either } from '../../base/language.ts';
import type { Arrival } from './changeRoutes.ts';

const MOST_NAMED = 5;

/** Under which name a route stands on the watch, and what had to stay behind. */
export function arrivalText({ routeName, nameOnWatch, leftOut }: Arrival & { routeName: string }): string {
  const isShortened = nameOnWatch !== routeName;
  const arrived = isShortened
    ? either(
        `“${routeName}” is on the watch as “${nameOnWatch}”.`,
        `« ${routeName} » est sur la montre sous le nom « ${nameOnWatch} ».`,
      )
    : either(`“${routeName}” is on the watch.`, `« ${routeName} » est sur la montre.`);
  if (!leftOut.length) return arrived;
  const others = leftOut.length - MOST_NAMED;
  const missing = [
    ...leftOut.slice(0, MOST_NAMED),
    ...(others > 0 ? [either(`${others} more`, `${others} de plus`)] : []),
  ].join(', ');
  return `${arrived} ${either(`It had no room for: ${missing}.`, `Elle n’avait plus de place pour : ${missing}.`)}`;
}
