import { lengthM, type Place } from '../base/geodesy.ts';
import { offLegM, planeOf } from './planeLine.ts';

/**
 * For each place in turn, the point of the line that it belongs to: where the line first comes so near, from the place
 * before on. -1 where it never does.
 */
export function* pointsPast(
  line: readonly Place[],
  places: readonly Place[],
  nearM: number,
): Generator<number> {
  const plane = planeOf([...line, ...places]);
  let next = 0;
  for (let place = line.length; place < line.length + places.length; place++) {
    const offM = (from: number) =>
      from + 1 < line.length ? offLegM(plane, place, from, from + 1) : Number.POSITIVE_INFINITY;
    let leg = next;
    while (leg + 1 < line.length && offM(leg) > nearM) leg++;
    if (leg + 1 >= line.length) {
      yield -1;
      continue;
    }
    while (offM(leg + 1) <= offM(leg)) leg++;
    next = leg;
    yield offLegM(plane, place, leg, leg) <= offLegM(plane, place, leg + 1, leg + 1) ? leg : leg + 1;
  }
}

/** Devices and receivers move a line by so much, and somebody who edits it moves a bend by a fiftieth of the way at most. */
const INEXACT_M = 20;
const EDITED_PART = 0.02;
const MOST_EDITED_M = 200;

/** Whether two routes go the same way, in the same direction. A detour makes another route: nobody loses one by a guess. */
export function isSameWay(one: readonly Place[], other: readonly Place[]): boolean {
  const nearM = Math.min(INEXACT_M + lengthM(one) * EDITED_PART, MOST_EDITED_M);
  return [...pointsPast(one, other, nearM), ...pointsPast(other, one, nearM)].every((at) => at >= 0);
}
