import type { PlaneLine } from '../planeLine.ts';
import { createPointGrid, type PointGrid } from './pointGrid.ts';
import type { RouteLine } from './routeLine.ts';
import type { Turnaround } from './turnarounds.ts';

export interface PlanePoint {
  x: number;
  y: number;
}

/** The route meets itself where two of its points are this close … */
const NEAR_M = 12;
/** … and this far apart along the way. */
const MIN_APART_M = 60;
/** Meeting places this close form one junction. */
const CLUSTER_M = 35;

/** All points of a line, to be found by their place. */
export function gridOf({ x, y }: PlaneLine): PointGrid {
  const grid = createPointGrid(NEAR_M);
  for (let at = 0; at < x.length; at++) grid.add(at, x[at]!, y[at]!);
  return grid;
}

/** The middles of all junctions. */
export const findJunctions = (
  route: RouteLine,
  grid: PointGrid,
  turnarounds: readonly Turnaround[],
): PlanePoint[] => clustered([...mouths(route.res, turnarounds), ...meetings(route, grid)]);

/** Where the way back leaves the way there. */
const mouths = ({ x, y }: PlaneLine, turnarounds: readonly Turnaround[]): PlanePoint[] =>
  turnarounds.map(({ apex, width }) => ({
    x: (x[apex - width]! + x[apex + width]!) / 2,
    y: (y[apex - width]! + y[apex + width]!) / 2,
  }));

/** The first and the last point of each stretch on which the route runs close to itself. */
function meetings({ res: { x, y }, al }: RouteLine, grid: PointGrid): PlanePoint[] {
  const isNear = (at: number): boolean =>
    grid.some(
      x[at]!,
      y[at]!,
      NEAR_M,
      (other) =>
        Math.abs(al[at]! - al[other]!) >= MIN_APART_M &&
        Math.hypot(x[at]! - x[other]!, y[at]! - y[other]!) <= NEAR_M,
    );
  const ends: PlanePoint[] = [];
  let wasNear = false;
  for (let at = 0; at <= x.length; at++) {
    const near = at < x.length && isNear(at);
    if (near && !wasNear) ends.push({ x: x[at]!, y: y[at]! });
    if (wasNear && !near) ends.push({ x: x[at - 1]!, y: y[at - 1]! });
    wasNear = near;
  }
  return ends;
}

/** Each place joins all groups that it is close to into one, which then stands last. */
function clustered(places: readonly PlanePoint[]): PlanePoint[] {
  const grid = createPointGrid(CLUSTER_M);
  /** Each place's way to the newest one of its group, which holds the group's sums. */
  const joinedBy = places.map((_, at) => at);
  const sums = places.map(({ x, y }) => ({ x, y, count: 1 }));
  const newestOf = (at: number): number => {
    let newest = at;
    while (joinedBy[newest] !== newest) newest = joinedBy[newest]!;
    joinedBy[at] = newest;
    return newest;
  };
  places.forEach(({ x, y }, at) => {
    const sum = sums[at]!;
    grid.around(x, y, CLUSTER_M, (other) => {
      if (Math.hypot(x - places[other]!.x, y - places[other]!.y) > CLUSTER_M) return;
      const group = newestOf(other);
      if (group === at) return;
      joinedBy[group] = at;
      sum.x += sums[group]!.x;
      sum.y += sums[group]!.y;
      sum.count += sums[group]!.count;
    });
    grid.add(at, x, y);
  });
  return sums
    .filter((_, at) => joinedBy[at] === at)
    .map(({ x, y, count }) => ({ x: x / count, y: y / count }));
}
