import { lengthM, type Place } from '../base/geodesy.ts';
import { offLegM, planeOf } from './planeLine.ts';

/**
 * For each place in turn, yields the point of the line that it belongs to: where the line first passes within
 * `nearM` of it, searching onwards from the previous place. -1 if the line never does.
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

/**
 * Devices and receivers shift a line by a few metres, and an edit moves a bend by a small part of the route's
 * length.
 */
const INEXACT_M = 20;
const EDITED_PART = 0.02;
const MOST_EDITED_M = 200;

/**
 * Whether two routes follow the same line in the same direction. One with a detour is a different route, so
 * that neither replaces the other by mistake.
 */
export function isSameLine(one: readonly Place[], other: readonly Place[]): boolean {
  const nearM = Math.min(INEXACT_M + lengthM(one) * EDITED_PART, MOST_EDITED_M);
  return [...pointsPast(one, other, nearM), ...pointsPast(other, one, nearM)].every((at) => at >= 0);
}
