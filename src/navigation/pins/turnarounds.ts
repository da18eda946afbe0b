import { distanceM, type PlaneLine } from '../planeLine.ts';
import { LANE_M, SIGHT_M } from './roads.ts';
import { STEP_M } from './routeLine.ts';

/** Finds the places where a line turns back, by what somebody sees of it on a watch. */

/** A line that stays in sight for this many points is a knot, not a fork: a receiver records such knots in a tent. */
const KNOT = 400;
/** The line bends back if the points this many steps before and after are in the same place. */
const TIP = 3;

/** A part of the line that is completely in sight. */
export interface Stretch {
  from: number;
  to: number;
}

/**
 * The middle of each place where the route turns back the way it came. `spikes` counts those that are too short to
 * matter.
 */
export function findTurnarounds(line: PlaneLine): { turnarounds: number[]; spikes: number } {
  const places: Stretch[] = [];
  const tips: number[] = [];
  for (let at = 0; at < line.x.length; at++) {
    if (isTip(line, at) && !isTip(line, at - 1)) tips.push(at);
    if (!turnsBack(line, stretchAround(line, at))) continue;
    const last = places.at(-1);
    if (last && (at - last.to) * STEP_M <= SIGHT_M) last.to = at;
    else places.push({ from: at, to: at });
  }
  return {
    turnarounds: places.map(({ from, to }) => Math.ceil((from + to) / 2)),
    spikes: tips.filter((at) => !places.some(({ from, to }) => at >= from && at <= to)).length,
  };
}

/** Where the line bends back onto itself. */
const isTip = (line: PlaneLine, at: number): boolean =>
  at >= TIP && at + TIP < line.x.length && distanceM(line, at - TIP, at + TIP) <= LANE_M;

/** The stretch of the line around `at` that is in sight of `seenFrom`. */
export function stretchAround(line: PlaneLine, at: number, seenFrom = at): Stretch {
  let [from, to] = [at, at];
  while (from > 0 && at - from < KNOT && distanceM(line, seenFrom, from - 1) <= SIGHT_M) from--;
  while (to < line.x.length - 1 && to - at < KNOT && distanceM(line, seenFrom, to + 1) <= SIGHT_M) to++;
  return { from, to };
}

export const isKnot = ({ from, to }: Stretch): boolean => to - from >= KNOT;

/** Whether the line leaves the visible circle where it entered it. */
export const turnsBack = (line: PlaneLine, { from, to }: Stretch): boolean =>
  !isKnot({ from, to }) &&
  from > 0 &&
  to < line.x.length - 1 &&
  [to - 1, to, to + 1].some((out) => distanceM(line, from, out) <= LANE_M);
