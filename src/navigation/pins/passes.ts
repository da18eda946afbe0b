import { apartM, distanceM, type PlaneLine } from '../planeLine.ts';
import { CARRIAGEWAYS_M, LANE_M, type RoadLine, SIGHT_M, snapToRoads } from './roads.ts';
import { STEP_M } from './routeLine.ts';

/** All passes of a line over each of its roads. */
export interface Passes {
  line: PlaneLine;
  roads: RoadLine;
  /** The newest point on each piece of road, and for each point the previous one on that piece. */
  newest: Int32Array;
  before: Int32Array;
  /** Points that show a branch for the first time. Even after five hundred laps, these are few. */
  isNewBranch: Uint8Array;
  /**
   * For each point at a junction, how far apart its branches are, but at least `CARRIAGEWAYS_M`; `Infinity` for all
   * others.
   */
  splitM: Float64Array;
}

/** A pass that cuts a bend skips at most as many points of a road as are in sight. */
const POINTS_IN_SIGHT = SIGHT_M / STEP_M;

/** Four points of a road make a piece: later passes rarely come by every single point. */
export const pieceOf = (road: number): number => road >> 2;

export function findPasses(line: PlaneLine): Passes {
  const roads = snapToRoads(line);
  const { first } = roads;
  const newest = new Int32Array(first.length).fill(-1);
  const before = first.map((road, at) => {
    const last = newest[pieceOf(road)]!;
    newest[pieceOf(road)] = at;
    return last;
  });
  return { line, roads, newest, before, ...findJunctions(line, roads) };
}

function findJunctions(line: PlaneLine, roads: RoadLine): Pick<Passes, 'isNewBranch' | 'splitM'> {
  const { first } = roads;
  const isNewBranch = Uint8Array.from(first, (road, at) => Number(road === at));
  const known = new Set<string>();
  /** By the points of the first pass. */
  const splits = new Float64Array(first.length).fill(Number.POSITIVE_INFINITY);
  const asideM = (at: number) => apartM(line, at, roads, at);
  const mark = (at: number, metres: number) => {
    const road = first[at]!;
    splits[road] = Math.min(splits[road]!, Math.max(CARRIAGEWAYS_M, metres));
  };
  /** Marks the points where the line approaches the road, until it is on it. */
  const markFrom = (at: number, step: 1 | -1) => {
    for (let i = at; asideM(i) > LANE_M && asideM(i + step) < asideM(i); i += step) {
      mark(i + step, asideM(i + step));
    }
  };
  const changesRoad = (at: number) => Math.abs(first[at]! - first[at - 1]!) > POINTS_IN_SIGHT;
  for (let at = 1; at < first.length; at++) {
    if (!changesRoad(at)) continue;
    for (const end of [at - 1, at]) mark(end, distanceM(roads, at - 1, at));
    markFrom(at - 1, -1);
    markFrom(at, 1);
    const link = [first[at - 1]!, first[at]!].sort((a, b) => a - b).map(pieceOf);
    if (known.has(link.join())) continue;
    known.add(link.join());
    isNewBranch.fill(1, Math.max(0, at - POINTS_IN_SIGHT), at + POINTS_IN_SIGHT);
  }
  const splitM = Float64Array.from(first, (road, at) => {
    const last = at && !changesRoad(at) ? first[at - 1]! : road;
    return Math.min(...splits.subarray(Math.min(last, road), Math.max(last, road) + 1));
  });
  return { isNewBranch, splitM };
}
