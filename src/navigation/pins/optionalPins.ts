import type { WatchRoute } from '../../phone/modules/ambitUsb.ts';
import { distancesAlong, offLegM, type PlaneLine, planeOf } from '../planeLine.ts';
import type { OptionalWaypoint, OptionalWaypoints } from '../waypointRoom.ts';
import { pinWordsIn } from './pinNames.ts';
import { WEIGHT } from './pinWords.ts';
import { SIGHT_M } from './roads.ts';

/**
 * Recognises our own direction pins among the waypoints of a route on the watch by their names. All other waypoints
 * stay.
 */
export function optionalPins({ points, waypoints }: WatchRoute): OptionalWaypoints {
  const plane = planeOf(points);
  const along = distancesAlong(plane);
  const pins = waypoints.flatMap(({ name, pointIndex }, at): WeighedWaypoint[] => {
    const words = pinWordsIn(name);
    if (!words || words.includes('Start') || words.includes('End')) return [];
    const weight = Math.max(...words.map((word) => WEIGHT_OF[word] ?? forkWeight(plane, along, pointIndex)));
    return [{ at, weight, kind: weight === WEIGHT.ok ? 'ok' : 'direction' }];
  });
  return {
    order: leastNeededFirst(pins),
    allPins: pins.filter(({ kind }) => kind === 'direction').length,
  };
}

export type WeighedWaypoint = OptionalWaypoint & { weight: number };

/** Of waypoints with the same weight, the last one on the route is left out first. */
export const leastNeededFirst = (waypoints: readonly WeighedWaypoint[]): OptionalWaypoint[] =>
  waypoints.toSorted((a, b) => a.weight - b.weight || b.at - a.at);

const WEIGHT_OF: Readonly<Record<string, number>> = {
  OK: WEIGHT.ok,
  Straight: WEIGHT.straight,
  'Turn back': WEIGHT.back,
};

/**
 * The weight grows with the distance along the route to the nearest other pass. If there is none, the turn came from
 * the route's file.
 */
function forkWeight(plane: PlaneLine, along: Float64Array, at: number): number {
  let loopM = Number.POSITIVE_INFINITY;
  for (let leg = 0; leg < along.length - 1; leg++) {
    const awayM = Math.min(...[leg, leg + 1].map((end) => Math.abs(along[end]! - along[at]!)));
    if (awayM > 2 * SIGHT_M && awayM < loopM && offLegM(plane, at, leg, leg + 1) <= SIGHT_M) loopM = awayM;
  }
  return loopM < Number.POSITIVE_INFINITY ? WEIGHT.fork + loopM : WEIGHT.fileTurn;
}
