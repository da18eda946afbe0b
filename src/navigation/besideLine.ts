import { lengthM, type Place } from '../base/geodesy.ts';
import { evenly } from '../base/lists.ts';
import { resample } from './pins/routeLine.ts';
import { apartM, distanceM, type PlaneLine, planeOf } from './planeLine.ts';

/** Whether a line goes the way that places tell. */

/** A line that passes a place this close leads there. */
const NEAR_M = 50;
/** So many places tell enough of a long way. */
const MOST_ASKED = 100;
/** A line that leads around the earth is looked at in longer steps. */
const MOST_STEPS = 50_000;
/** So much of a way may lie elsewhere: hotels and viewpoints among its places are off the road. */
export const MOST_BESIDE = 0.2;

/**
 * How far places lie beside a line that is to pass them in their order: on average, and as a part of what lies between
 * two of them. A place that is somewhere else counts no more than one such way. The first and the last one count in full,
 * and twice: a line that doesn't reach them lacks a part of the way.
 */
export function partBeside(line: readonly Place[], places: readonly Place[]): number {
  const asked = evenly(places, MOST_ASKED);
  const last = asked.length - 1;
  const betweenM = lengthM(places) / places.length || 1;
  const plane = planeOf([...line, ...asked]);
  const way = inSteps({ x: plane.x.subarray(0, line.length), y: plane.y.subarray(0, line.length) });
  /** For each step of the way, how far aside the places so far lie if the last one belongs to it. */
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
  return sum / asked.length / betweenM;
}

function inSteps(line: PlaneLine): PlaneLine {
  const along = new Float64Array(line.x.length);
  for (let at = 1; at < along.length; at++) along[at] = along[at - 1]! + distanceM(line, at - 1, at);
  return resample(line, along, Math.max(NEAR_M, along.at(-1)! / MOST_STEPS)).res;
}
