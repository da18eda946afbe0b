import { either } from '../../base/language.ts';
import { sumOf } from '../../base/lists.ts';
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

/** Names the first few. */
function someOf(names: readonly string[]): string {
  const rest = names.length - MOST_NAMED;
  return [...names.slice(0, MOST_NAMED), ...(rest > 0 ? [counted(rest, 'other', 'autre')] : [])].join(', ');
}

/** Says which direction pins the other routes lose; "" if they keep all. */
export function lossText({ givenUp }: FittingWaypoints): string {
  if (!givenUp.length) return '';
  const lost = counted(
    sumOf(givenUp.map(({ pins }) => pins)),
    'direction pin',
    'repère de direction|repères de direction',
  );
  const routes = someOf(givenUp.map(({ name, pins }) => `${name}\u00a0(${pins})`));
  return either(`Other routes lose ${lost}: ${routes}.`, `D’autres itinéraires perdent ${lost} : ${routes}.`);
}

/** Says what the watch has no room for, in this route and in the others; "" if everything fits. */
export function roomText(fitting: FittingWaypoints): string {
  const { pins, allPins, leftOut } = fitting;
  const texts = [
    pins < allPins &&
      either(`Direction pins: ${pins} of ${allPins}.`, `Repères de direction : ${pins} sur ${allPins}.`),
    leftOut.length > 0 && either(`Left out: ${someOf(leftOut)}.`, `Laissés de côté : ${someOf(leftOut)}.`),
    lossText(fitting),
  ].filter(Boolean);
  const reason = either(
    'All routes share the watch’s memory.',
    'Tous les itinéraires se partagent la mémoire de la montre.',
  );
  return texts.length ? [...texts, reason].join(' ') : '';
}
