import { lengthM, type Place } from '../base/geodesy.ts';
import { evenly } from '../base/lists.ts';
import { resample } from './pins/routeLine.ts';
import { apartM, distancesAlong, type PlaneLine, planeOf } from './planeLine.ts';

/** Measures how well a line fits a list of places that it should pass. */

/** A line that passes this close to a place leads there. */
const NEAR_M = 50;
/** Checking this many places is enough for a long route. */
const MOST_CHECKED = 100;
/** The line is checked in steps. On a very long line they get longer, so that there are no more than this. */
const MOST_STEPS = 50_000;
/**
 * A line with a higher misfit than this doesn't fit. A perfect match isn't needed: hotels and
 * viewpoints among the places are off the road.
 */
export const MOST_MISFIT = 0.2;

/**
 * How far places are from a line that should pass them in this order: the average distance, as a fraction of
 * the average distance between two places. A place that is somewhere else adds no more than one such
 * distance. For the first and the last place, the distance has no such limit and counts twice, because a line
 * that doesn't reach them is incomplete.
 */
export function lineMisfit(line: readonly Place[], places: readonly Place[]): number {
  const checked = evenly(places, MOST_CHECKED);
  const last = checked.length - 1;
  const betweenM = lengthM(places) / places.length || 1;
  const plane = planeOf([...line, ...checked]);
  const way = inSteps({ x: plane.x.subarray(0, line.length), y: plane.y.subarray(0, line.length) });
  /** For each step of the line, the smallest sum of distances so far if the current place belongs to this step. */
  const sums = new Float64Array(way.x.length);
  for (let place = 0; place <= last; place++) {
    let least = Number.POSITIVE_INFINITY;
    for (let step = 0; step < sums.length; step++) {
      least = Math.min(least, sums[step]!);
      const asideM = Math.max(0, apartM(plane, line.length + place, way, step) - NEAR_M);
      sums[step] = least + (place % last ? Math.min(asideM, betweenM) : 2 * asideM);
    }
  }
  const sum = sums.reduce((least, sum) => Math.min(least, sum), Number.POSITIVE_INFINITY);
  return sum / checked.length / betweenM;
}

function inSteps(line: PlaneLine): PlaneLine {
  const along = distancesAlong(line);
  return resample(line, along, Math.max(NEAR_M, along.at(-1)! / MOST_STEPS)).res;
}
