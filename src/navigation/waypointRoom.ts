import { leastBy, sumOf } from '../base/lists.ts';
import type { WatchRoute } from '../phone/modules/ambitUsb.ts';
import { optionalPins } from './pins/optionalPins.ts';
import { MAX_TOTAL_WAYPOINTS } from './routeLimits.ts';

/** All routes on a watch share its room for waypoints. */

/** A waypoint that may be left out. */
export interface OptionalWaypoint {
  /** Its position in the route's list. */
  at: number;
  /** An "ok" pin only confirms the way. A place comes from the route's own file. */
  kind: 'direction' | 'ok' | 'place';
}

export interface OptionalWaypoints {
  /** The first ones are left out first. */
  order: readonly OptionalWaypoint[];
  /** How many direction pins the route would have if there were room for all. */
  allPins: number;
}

/** For a route whose waypoints must all be kept. */
export const NONE_OPTIONAL: OptionalWaypoints = { order: [], allPins: 0 };

/** The waypoints of a route that a watch has room for. */
export interface FittingWaypoints {
  waypoints: WatchRoute['waypoints'];
  /** The number of direction pins among them, and how many the route would have if there were room for all. */
  pins: number;
  allPins: number;
  /** The names of the places for which there is no room. */
  leftOut: readonly string[];
  /** The other routes that lose direction pins, and how many each. */
  givenUp: readonly { name: string; pins: number }[];
}

/** A route while the room is being shared out. */
interface Sharer {
  route: WatchRoute;
  optional: OptionalWaypoints;
  /** What it may still give up, next one first. */
  left: OptionalWaypoint[];
}

const sharerOf = (route: WatchRoute, optional: OptionalWaypoints): Sharer => ({
  route,
  optional,
  left: [...optional.order],
});

const isPlace = ({ kind }: OptionalWaypoint): boolean => kind === 'place';
const mandatoryCount = ({ route, optional }: Sharer): number =>
  route.waypoints.length - optional.order.length;
const countOf = (sharer: Sharer): number => mandatoryCount(sharer) + sharer.left.length;
const pinsOf = ({ left }: Sharer): number => left.filter(({ kind }) => kind === 'direction').length;

/** What it has given up, in the order of the route. */
const goneFrom = ({ optional, left }: Sharer): OptionalWaypoint[] =>
  optional.order.filter((one) => !left.includes(one)).sort((a, b) => a.at - b.at);

function waypointsOf(sharer: Sharer): WatchRoute['waypoints'] {
  const gone = new Set(goneFrom(sharer).map(({ at }) => at));
  return sharer.route.waypoints.filter((_, at) => !gone.has(at));
}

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

  const places = own.left.filter(isPlace);
  const roomForPlaces = Math.floor((most - sumOf(held.map(mandatoryCount))) / 2);
  const tooMany = Math.max(0, mandatoryCount(own) + places.length - roomForPlaces);
  const excess = new Set(places.slice(0, tooMany));
  own.left = own.left.filter((one) => !excess.has(one));

  const sharers = [...held, own];
  for (let count = sumOf(sharers.map(countOf)); count > most; count--) {
    const givers = sharers.filter(({ left }) => left.length);
    const withOk = givers.filter(({ left }) => left[0]!.kind === 'ok');
    const giver = leastBy(withOk.length ? withOk : givers, (sharer) => -countOf(sharer));
    if (!giver) break;
    giver.left.shift();
  }
  return {
    fitting: {
      waypoints: waypointsOf(own),
      pins: pinsOf(own),
      allPins: optional.allPins,
      leftOut: goneFrom(own)
        .filter(isPlace)
        .map(({ at }) => route.waypoints[at]!.name),
      givenUp: held
        .map((sharer) => ({ name: sharer.route.name, pins: sharer.optional.allPins - pinsOf(sharer) }))
        .filter(({ pins }) => pins),
    },
    others: held.map((sharer) => ({ ...sharer.route, waypoints: waypointsOf(sharer) })),
  };
}
