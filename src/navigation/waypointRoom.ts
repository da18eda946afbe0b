import { leastBy, sumOf } from '../base/lists.ts';
import type { WatchRoute } from '../phone/modules/ambitUsb.ts';
import { optionalPins } from './pins/optionalPins.ts';
import { MAX_TOTAL_WAYPOINTS } from './routeLimits.ts';

/** All routes on a watch share its room for waypoints. */

/** The waypoints of a route that may be left out, by their positions in the list. */
export interface OptionalWaypoints {
  /** The first ones are left out first. */
  order: readonly number[];
  /** The direction pins among them, and how many the route would have if there were room for all. */
  pins: readonly number[];
  allPins: number;
  /** The places from the route's own file. */
  places: readonly number[];
}

/** For a route whose waypoints must all be kept. */
export const NONE_OPTIONAL: OptionalWaypoints = { order: [], pins: [], allPins: 0, places: [] };

/** The waypoints of a route that a watch has room for. */
export interface FittingWaypoints {
  waypoints: WatchRoute['waypoints'];
  /** The number of direction pins among them, and how many the route would have if there were room for all. */
  pins: number;
  allPins: number;
  /** The names of the places for which there is no room. */
  leftOut: readonly string[];
  /** How many direction pins the other routes lose. */
  givenUp: number;
}

/** A route while the room is being shared out. */
interface Sharer {
  route: WatchRoute;
  optional: OptionalWaypoints;
  /** The waypoints that it still has, and those that it may give up, next one first. */
  left: Set<number>;
  order: number[];
}

const sharerOf = (route: WatchRoute, optional: OptionalWaypoints): Sharer => ({
  route,
  optional,
  left: new Set(route.waypoints.keys()),
  order: [...optional.order],
});

function giveUp({ left, order }: Sharer, position: number): void {
  left.delete(position);
  order.splice(order.indexOf(position), 1);
}

const mandatoryCount = ({ left, order }: Sharer): number => left.size - order.length;
const isOk = (position: number, { pins, places }: OptionalWaypoints): boolean =>
  !pins.includes(position) && !places.includes(position);
const waypointsOf = ({ route, left }: Sharer) => route.waypoints.filter((_, at) => left.has(at));
const pinsOf = ({ optional, left }: Sharer): number => optional.pins.filter((at) => left.has(at)).length;

/**
 * Makes room for one more route. "OK" pins are removed first. Then the route with the most waypoints gives up
 * the one that it needs least, until all fit. Unlike pins, places can't be worked out again: those on the
 * watch stay, and new ones get half of the room that is left.
 */
export function shareRoom(
  others: readonly WatchRoute[],
  route: WatchRoute,
  optional: OptionalWaypoints,
  most = MAX_TOTAL_WAYPOINTS,
): { fitting: FittingWaypoints; others: WatchRoute[] } {
  const held = others.map((other) => sharerOf(other, optionalPins(other)));
  const own = sharerOf(route, optional);

  const places = own.order.filter((at) => optional.places.includes(at));
  const roomForPlaces = Math.floor((most - sumOf(held.map(mandatoryCount))) / 2);
  const tooMany = Math.max(0, mandatoryCount(own) + places.length - roomForPlaces);
  for (const place of places.slice(0, tooMany)) giveUp(own, place);

  const sharers = [...held, own];
  for (let count = sumOf(sharers.map(({ left }) => left.size)); count > most; count--) {
    const givers = sharers.filter(({ order }) => order.length);
    const withOk = givers.filter(({ order, optional }) => isOk(order[0]!, optional));
    const giver = leastBy(withOk.length ? withOk : givers, ({ left }) => -left.size);
    if (!giver) break;
    giveUp(giver, giver.order[0]!);
  }
  return {
    fitting: {
      waypoints: waypointsOf(own),
      pins: pinsOf(own),
      allPins: optional.allPins,
      leftOut: optional.places.filter((at) => !own.left.has(at)).map((at) => route.waypoints[at]!.name),
      givenUp: sumOf(held.map((sharer) => sharer.optional.allPins - pinsOf(sharer))),
    },
    others: held.map((sharer) => ({ ...sharer.route, waypoints: waypointsOf(sharer) })),
  };
}
