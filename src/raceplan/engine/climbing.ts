import { type Climbed, climbedAlong, filledHeights } from '../../base/climbing.ts';
import { startsAmong } from '../../base/geodesy.ts';
import { cumulativeDistances, placeAlong, type RoutePoint, valueAt } from './routePoints.ts';

const measured = new WeakMap<readonly RoutePoint[], Climbed>();

/** Metres up and down from the start to each point. Worked out once for each list. */
export function climbedOn(points: readonly RoutePoint[]): Climbed {
  const known = measured.get(points);
  if (known) return known;
  const heights = points.map(({ ele }) => ele);
  const climbed = climbedAlong(heights, cumulativeDistances(points).along, startsAmong(points));
  measured.set(points, climbed);
  return climbed;
}

export function ascentDescentM(points: readonly RoutePoint[]): [ascentM: number, descentM: number] {
  const { up, down } = climbedOn(points);
  return [up.at(-1) ?? 0, down.at(-1) ?? 0];
}

/** From the start to any place of the route. */
export function climbedTo(points: readonly RoutePoint[], km: number): { upM: number; downM: number } {
  const { up, down } = climbedOn(points);
  const place = placeAlong(cumulativeDistances(points), km * 1000);
  return { upM: valueAt(up, place), downM: valueAt(down, place) };
}

export const filledElevations = (points: readonly RoutePoint[]): Float64Array =>
  filledHeights(points.map(({ ele }) => ele));
