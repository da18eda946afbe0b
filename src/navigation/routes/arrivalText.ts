import { either } from '../../base/language.ts';
import { counted } from '../../base/plurals.ts';
import type { FittingWaypoints } from '../waypointRoom.ts';
import type { Arrival } from './changeRoutes.ts';

const MOST_NAMED = 5;

/** Says under which name a route was stored on the watch, and what had to be left out. */
export function arrivalText({ routeName, nameOnWatch, fitting }: Arrival & { routeName: string }): string {
  const isShortened = nameOnWatch !== routeName;
  const arrived = isShortened
    ? either(
        `“${routeName}” is on the watch as “${nameOnWatch}”.`,
        `« ${routeName} » est sur la montre sous le nom « ${nameOnWatch} ».`,
      )
    : either(`“${routeName}” is on the watch.`, `« ${routeName} » est sur la montre.`);
  return `${arrived} ${roomText(fitting)}`.trim();
}

/** Says what the watch has no room for, in this route and in the others; "" if everything fits. */
export function roomText({ pins, allPins, leftOut, givenUp }: FittingWaypoints): string {
  const others = leftOut.length - MOST_NAMED;
  const missing = [
    ...leftOut.slice(0, MOST_NAMED),
    ...(others > 0 ? [either(`${others} more`, `${others} de plus`)] : []),
  ].join(', ');
  const lost = counted(givenUp, 'direction pin', 'repère de direction|repères de direction');
  const texts = [
    pins < allPins &&
      either(`Direction pins: ${pins} of ${allPins}.`, `Repères de direction : ${pins} sur ${allPins}.`),
    missing && either(`Left out: ${missing}.`, `Laissés de côté : ${missing}.`),
    givenUp > 0 && either(`Other routes lose ${lost}.`, `D’autres itinéraires perdent ${lost}.`),
  ].filter(Boolean);
  const reason = either(
    'All routes share the watch’s memory.',
    'Tous les itinéraires se partagent la mémoire de la montre.',
  );
  return texts.length ? [...texts, reason].join(' ') : '';
}
