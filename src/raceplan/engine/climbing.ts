import { cumulativeDistances, type RoutePoint } from './routePoints.ts';

/** Metres up and down from the point before, one for each point. */
export interface ClimbSteps {
  up: Float64Array;
  down: Float64Array;
}

/** Elevations are averaged over so many metres of the way. */
const ASCENT_SMOOTH_M = 200;
/** A change has to exceed this before it counts. */
const ASCENT_HYSTERESIS_M = 3;

const measured = new WeakMap<readonly RoutePoint[], ClimbSteps>();

/** Worked out once for each list. */
export function ascentSteps(points: readonly RoutePoint[]): ClimbSteps {
  const known = measured.get(points);
  if (known) return known;
  const steps = { up: new Float64Array(points.length), down: new Float64Array(points.length) };
  const smoothed = smoothedElevations(points);
  let reference = smoothed[0] ?? 0;
  smoothed.forEach((elevation, i) => {
    const change = elevation - reference;
    if (Math.abs(change) <= ASCENT_HYSTERESIS_M) return;
    (change > 0 ? steps.up : steps.down)[i] = Math.abs(change);
    reference = elevation;
  });
  measured.set(points, steps);
  return steps;
}

export function ascentDescentM(points: readonly RoutePoint[]): [ascentM: number, descentM: number] {
  const { up, down } = ascentSteps(points);
  const sum = (steps: Float64Array) => steps.reduce((total, step) => total + step, 0);
  return [sum(up), sum(down)];
}

/**
 * A point without elevation takes the last one known before it, and those at the start the first one known. None when
 * no point has one.
 */
export function filledElevations(points: readonly RoutePoint[]): Float64Array {
  let last = points.find(({ ele }) => ele !== null)?.ele ?? null;
  if (last === null) return new Float64Array();
  const elevations = new Float64Array(points.length);
  for (let i = 0; i < elevations.length; i++) {
    last = points[i]!.ele ?? last;
    elevations[i] = last;
  }
  return elevations;
}

function smoothedElevations(points: readonly RoutePoint[]): Float64Array {
  const elevations = filledElevations(points);
  const { along } = cumulativeDistances(points);
  if (!elevations.length || !along.length) return new Float64Array();
  const sums = new Float64Array(elevations.length + 1);
  elevations.forEach((elevation, i) => {
    sums[i + 1] = sums[i]! + elevation;
  });
  // Both ends of the window only ever move on.
  let [first, end] = [0, 0];
  return elevations.map((_, i) => {
    while (along[first]! < along[i]! - ASCENT_SMOOTH_M / 2) first++;
    while (end < along.length && along[end]! <= along[i]! + ASCENT_SMOOTH_M / 2) end++;
    return (sums[end]! - sums[first]!) / (end - first);
  });
}
