import { type Climbed, climbedAlong, filledHeights } from '../../base/climbing.ts';
import { startsAmong } from '../../base/geodesy.ts';
import { oncePer } from '../../base/oncePer.ts';
import { cumulativeDistances, placeAlong, type RoutePoint, valueAt } from './routePoints.ts';

/** Metres up and down from the start to each point. */
export const climbedOn = oncePer((points: readonly RoutePoint[]): Climbed => {
  const heights = points.map(({ ele }) => ele);
  return climbedAlong(heights, cumulativeDistances(points).along, startsAmong(points));
});

export function ascentDescentM(points: readonly RoutePoint[]): [ascentM: number, descentM: number] {
  const { up, down } = climbedOn(points);
  return [up.at(-1) ?? 0, down.at(-1) ?? 0];
}

/** Metres up and down from the start to any point of the route. */
export function climbedTo(points: readonly RoutePoint[], km: number): { upM: number; downM: number } {
  const { up, down } = climbedOn(points);
  const place = placeAlong(cumulativeDistances(points), km * 1000);
  return { upM: valueAt(up, place), downM: valueAt(down, place) };
}

export const filledElevations = (points: readonly RoutePoint[]): Float64Array =>
  filledHeights(points.map(({ ele }) => ele));
