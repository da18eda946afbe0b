import { apartM, type PlaneLine } from '../planeLine.ts';
import { LANE_M, layOnRoads, type RoadLine, SIGHT_M } from './roads.ts';
import { STEP_M } from './routeLine.ts';

/** All passes of the roads of a line. */
export interface Passes {
  line: PlaneLine;
  roads: RoadLine;
  /** The last point on each one of a first pass, and for each point the one before it there. */
  newest: Int32Array;
  before: Int32Array;
  /** Points that show a way which no earlier pass showed: after five hundred laps, few of all. */
  isNews: Uint8Array;
  /** Where a pass joins a road or leaves it, by the points of the first pass. */
  isJunction: Uint8Array;
}

/** A later pass skips or repeats so many points of the first one where it cuts a bend. */
const SKIPPED = 4;

export function findPasses(line: PlaneLine): Passes {
  const roads = layOnRoads(line);
  const { first } = roads;
  const newest = new Int32Array(first.length).fill(-1);
  const before = first.map((road, at) => {
    const last = newest[road]!;
    newest[road] = at;
    return last;
  });
  return { line, roads, newest, before, ...findJunctions(line, roads) };
}

function findJunctions(line: PlaneLine, roads: RoadLine): Pick<Passes, 'isNews' | 'isJunction'> {
  const { first } = roads;
  const isNews = Uint8Array.from(first, (road, at) => Number(road === at));
  const isJunction = new Uint8Array(first.length);
  const known = new Set<string>();
  const parts = (at: number) => Math.abs(first[at]! - first[at - 1]!) > SKIPPED;
  /** The road is joined from where the way comes beside it until it is on it. */
  const markFrom = (at: number, step: 1 | -1) => {
    const asideM = (i: number) => apartM(line, i, roads, i);
    isJunction[first[at]!] = 1;
    for (let i = at; asideM(i) > LANE_M && asideM(i + step) < asideM(i); i += step) {
      isJunction[first[i + step]!] = 1;
    }
  };
  for (let at = 1; at < first.length; at++) {
    if (!parts(at)) continue;
    const link = [first[at - 1]!, first[at]!].sort((a, b) => a - b).map((road) => Math.floor(road / SKIPPED));
    if (known.has(link.join())) continue;
    known.add(link.join());
    isNews.fill(1, Math.max(0, at - SIGHT_M / STEP_M), at + SIGHT_M / STEP_M);
    markFrom(at - 1, -1);
    markFrom(at, 1);
  }
  return { isNews, isJunction };
}
