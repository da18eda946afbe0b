import { either } from '../../base/language.ts';
import type { TakenWaypoints } from '../routeLimits.ts';
import type { Arrival } from './changeRoutes.ts';

const MOST_NAMED = 5;

/** Says under which name a route was stored on the watch, and what had to be left out. */
export function arrivalText({ routeName, nameOnWatch, taken }: Arrival & { routeName: string }): string {
  const isShortened = nameOnWatch !== routeName;
  const arrived = isShortened
    ? either(
        `“${routeName}” is on the watch as “${nameOnWatch}”.`,
        `« ${routeName} » est sur la montre sous le nom « ${nameOnWatch} ».`,
      )
    : either(`“${routeName}” is on the watch.`, `« ${routeName} » est sur la montre.`);
  return `${arrived} ${roomText(taken)}`.trim();
}

/** What of a route the watch has no room for; "" when it takes all. */
export function roomText({ pins, allPins, leftOut }: TakenWaypoints): string {
  const others = leftOut.length - MOST_NAMED;
  const missing = [
    ...leftOut.slice(0, MOST_NAMED),
    ...(others > 0 ? [either(`${others} more`, `${others} de plus`)] : []),
  ].join(', ');
  const texts = [
    pins < allPins &&
      either(`${pins} of ${allPins} direction pins.`, `${pins} des ${allPins} repères de direction.`),
    missing && either(`Without: ${missing}.`, `Sans : ${missing}.`),
  ].filter(Boolean);
  const reason = either(
    'Half of the watch’s free room is kept for other routes.',
    'La moitié de la place libre de la montre reste pour d’autres itinéraires.',
  );
  return texts.length ? [...texts, reason].join(' ') : '';
}
