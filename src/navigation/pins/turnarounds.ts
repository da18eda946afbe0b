import { distanceM, type PlaneLine } from '../planeLine.ts';

/** A point from which the route goes back the way it came. */
export interface Turnaround {
  apex: number;
  /** How many steps before the apex the way back leaves the way there. */
  width: number;
}

/** Places on the two ways lie this close. */
const SAME_WAY_M = 8;
/** A way that reaches less far is a slip of the pen. */
const SHORTEST_WAY_M = 15;

export function findTurnarounds(line: PlaneLine): { turnarounds: Turnaround[]; spikes: number } {
  const ways = widestFirst(candidates(line), line.x.length);
  const turnarounds = ways.filter((way) => reach(line, way) >= SHORTEST_WAY_M);
  return { turnarounds, spikes: ways.length - turnarounds.length };
}

function candidates(line: PlaneLine): Turnaround[] {
  const last = line.x.length - 1;
  const found: Turnaround[] = [];
  for (let apex = 1; apex < last; apex++) {
    const most = Math.min(apex, last - apex);
    let width = 0;
    while (width < most && distanceM(line, apex - width - 1, apex + width + 1) <= SAME_WAY_M) width++;
    if (width > 1) found.push({ apex, width });
  }
  return found;
}

/** A narrower one counts only where it lies clear of the wider ones. */
function widestFirst(found: Turnaround[], pointCount: number): Turnaround[] {
  const taken = new Uint8Array(pointCount);
  return found
    .sort((a, b) => b.width - a.width)
    .filter(({ apex, width }) => {
      if (taken[apex]) return false;
      taken.fill(1, Math.max(0, apex - width - 2), apex + width + 3);
      return true;
    });
}

function reach(line: PlaneLine, { apex, width }: Turnaround): number {
  let farthest = 0;
  for (let back = 1; back <= width; back++) farthest = Math.max(farthest, distanceM(line, apex, apex - back));
  return farthest;
}
