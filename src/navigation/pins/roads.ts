import { distanceM, type PlaneLine } from '../planeLine.ts';
import { createPointGrid } from './pointGrid.ts';
import { STEP_M } from './routeLine.ts';

/** What a watch shows around the user. Smaller bends, roundabouts and dead ends can't be made out. */
export const SIGHT_M = 60;
/** Two lines this close are one road, drawn twice. */
export const LANE_M = 5;
/** Two lines this close may be the carriageways of one road. */
export const CARRIAGEWAYS_M = 15;
/** The two legs of a hairpin may be just as close, but they are connected within this distance along the route. */
const HAIRPIN_M = 1000;
/** Branches this close together count as one. */
export const SAME_BRANCH_M = 25;

/**
 * A line whose later passes of a road are moved onto the first one, whichever carriageway they used and however badly
 * they were recorded. The legs of a hairpin stay apart, so that the way down a mountain matches the way up.
 */
export interface RoadLine extends PlaneLine {
  /** For each point, the point of the first pass that it was moved to; itself where the road is new. */
  first: Int32Array;
}

export function snapToRoads(line: PlaneLine): RoadLine {
  const roads = {
    x: Float64Array.from(line.x),
    y: Float64Array.from(line.y),
    first: Int32Array.from(line.x, (_, at) => at),
  };
  const { x, y, first } = roads;
  const known = createPointGrid(SAME_BRANCH_M);
  for (let at = 1; at < first.length; at++) {
    const behind = at - SIGHT_M / STEP_M - 1;
    if (first[behind] === behind) known.add(behind, x[behind]!, y[behind]!);
    const wasKnown = first[at - 1] !== at - 1;
    let least = Number.POSITIVE_INFINITY;
    known.around(line.x[at]!, line.y[at]!, SAME_BRANCH_M, (road) => {
      const asideM = distanceM(line, at, road);
      if (asideM > SAME_BRANCH_M) return;
      const leapM = distanceM(roads, at - 1, road);
      const goesOn = wasKnown && leapM <= 2 * STEP_M;
      const mostM = (at - road) * STEP_M < HAIRPIN_M ? LANE_M : CARRIAGEWAYS_M;
      // The next leg of a hairpin may be nearer for a moment, but the line must not jump to it.
      const cost = asideM ** 2 + leapM ** 2 / 2;
      if ((!goesOn && asideM > mostM) || cost >= least) return;
      least = cost;
      first[at] = road;
    });
    x[at] = line.x[first[at]!]!;
    y[at] = line.y[first[at]!]!;
  }
  return roads;
}
