import { lengthM, type Place } from '../base/geodesy.ts';
import { evenly } from '../base/lists.ts';
import { distanceM, type PlaneLine, planeOf } from './planeLine.ts';

/** Whether two lines go the same way, told by the places of one of them. */

/** A line that passes a place this close leads there. */
const NEAR_M = 50;
/** Of a long list of places, so many tell enough. */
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
  const betweenM = lengthM(places) / places.length || 1;
  const plane = planeOf([...asked, ...line]);
  const way = inSteps(plane, asked.length, Math.max(NEAR_M, lengthM(line) / MOST_STEPS));
  /** For each step of the way, how far aside the places so far lie if the last one belongs to it. */
  const sums = new Float64Array(way.x.length);
  asked.forEach((_, place) => {
    const isEnd = !place || place === asked.length - 1;
    let least = Number.POSITIVE_INFINITY;
    for (let step = 0; step < sums.length; step++) {
      least = Math.min(least, sums[step]!);
      const asideM = Math.max(0, distanceM(plane, place, step, way) - NEAR_M);
      sums[step] = least + (isEnd ? 2 * asideM : Math.min(asideM, betweenM));
    }
  });
  const sum = sums.reduce((least, sum) => Math.min(least, sum), Number.POSITIVE_INFINITY);
  return sum / asked.length / betweenM;
}

/** The line from one of its points on, with further ones on its long legs: places on one leg have an order, too. */
function inSteps({ x, y }: PlaneLine, from: number, stepM: number): PlaneLine {
  const steps = { x: [x[from]!], y: [y[from]!] };
  for (let to = from + 1; to < x.length; to++) {
    const [east, north] = [x[to]! - x[to - 1]!, y[to]! - y[to - 1]!];
    const count = Math.ceil(Math.sqrt(east * east + north * north) / stepM) || 1;
    for (let step = 1; step <= count; step++) {
      steps.x.push(x[to - 1]! + (east * step) / count);
      steps.y.push(y[to - 1]! + (north * step) / count);
    }
  }
  return { x: Float64Array.from(steps.x), y: Float64Array.from(steps.y) };
}
