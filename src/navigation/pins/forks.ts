import { angleDiff, degrees360, RAD } from '../../base/geodesy.ts';
import { distanceM, type PlaneLine } from '../planeLine.ts';
import { type PinWord, wordFor } from './pinWords.ts';
import { createPointGrid, type PointGrid } from './pointGrid.ts';
import { STEP_M } from './routeLine.ts';

/** Where a line splits as somebody sees it who follows it on a watch. Indices are of points at even steps. */

export interface Fork {
  at: number;
  word: PinWord;
  /** Metres until the route comes by again, or since it did. */
  loopM: number;
}

/** What a watch shows around its place: bends, roundabouts and short dead ends vanish inside. */
export const SIGHT_M = 60;
/** One road, drawn twice. */
const LANE_M = 5;
/** The two carriageways of one. */
const CARRIAGEWAYS_M = 15;
/** The two ways of a hairpin come as close, but meet within so much of the way. */
const HAIRPIN_M = 1000;
/** Ways that leave the sight this close together are one. */
const ONE_WAY_M = 25;
const ONE_WAY_DEG = (2 * Math.asin(ONE_WAY_M / 2 / SIGHT_M)) / RAD;

/** Looked at over so many points on each side. */
const TIP = 3;

/** A part of the line that lies in sight as a whole. */
interface Stretch {
  from: number;
  to: number;
}

export function findForks(line: PlaneLine): Fork[] {
  const grid = createPointGrid(CARRIAGEWAYS_M);
  for (let at = 0; at < line.x.length; at++) grid.add(at, line.x[at]!, line.y[at]!);
  const candidates = splits(line, grid);
  const forks: Fork[] = [];
  for (let first = 0, next = 0; first < candidates.length; first = next) {
    const { to } = stretchAround(line, candidates[first]!);
    while (next < candidates.length && candidates[next]! <= to) next++;
    const fork = forkAmong(line, grid, candidates.slice(first, next));
    if (!fork) continue;
    forks.push(fork);
    const seen = stretchAround(line, fork.at).to;
    while (next < candidates.length && candidates[next]! <= seen) next++;
  }
  return forks;
}

/** One place on the watch has one fork, as near to the middle as can be. */
function forkAmong(line: PlaneLine, grid: PointGrid, candidates: readonly number[]): Fork | null {
  const middle = (candidates[0]! + candidates.at(-1)!) / 2;
  for (const at of candidates.toSorted((a, b) => Math.abs(a - middle) - Math.abs(b - middle))) {
    const fork = forkAt(line, grid, at);
    if (fork) return fork;
  }
  return null;
}

/** The middle of each place from which the route goes back the way it came, and how many such ways are too short to count. */
export function findTurnarounds(line: PlaneLine): { turnarounds: number[]; spikes: number } {
  const places: Stretch[] = [];
  const tips: number[] = [];
  for (let at = 0; at < line.x.length; at++) {
    if (isTip(line, at) && !isTip(line, at - 1)) tips.push(at);
    if (!goesBack(line, stretchAround(line, at))) continue;
    const last = places.at(-1);
    if (last && (at - last.to) * STEP_M <= SIGHT_M) last.to = at;
    else places.push({ from: at, to: at });
  }
  return {
    turnarounds: places.map(({ from, to }) => (from + to) >> 1),
    spikes: tips.filter((at) => !places.some(({ from, to }) => at >= from && at <= to)).length,
  };
}

/** Where the line bends back onto itself. */
const isTip = (line: PlaneLine, at: number): boolean =>
  at >= TIP && at + TIP < line.x.length && distanceM(line, at - TIP, at + TIP) <= LANE_M;

function stretchAround(line: PlaneLine, at: number): Stretch {
  let [from, to] = [at, at];
  while (from > 0 && distanceM(line, at, from - 1) <= SIGHT_M) from--;
  while (to < line.x.length - 1 && distanceM(line, at, to + 1) <= SIGHT_M) to++;
  return { from, to };
}

const goesBack = (line: PlaneLine, { from, to }: Stretch): boolean =>
  from > 0 &&
  to < line.x.length - 1 &&
  [to - 1, to, to + 1].some((out) => distanceM(line, from, out) <= LANE_M);

const isOneRoad = (line: PlaneLine, a: number, b: number, mostM = CARRIAGEWAYS_M): boolean =>
  distanceM(line, a, b) <= (Math.abs(a - b) * STEP_M < HAIRPIN_M ? LANE_M : mostM);

/** The points at which another part of the line comes beside it, or leaves it. */
function splits(line: PlaneLine, grid: PointGrid): number[] {
  const found: number[] = [];
  let before = [0, 0];
  for (let at = 0; at < line.x.length; at++) {
    const beside = [0, 0];
    grid.around(line.x[at]!, line.y[at]!, CARRIAGEWAYS_M, (other) => {
      if (Math.abs(other - at) * STEP_M <= SIGHT_M) return;
      // Each part counts once, where it begins to be beside.
      const begins = (mostM: number) =>
        isOneRoad(line, at, other, mostM) && (other === 0 || !isOneRoad(line, at, other - 1, mostM));
      if (begins(LANE_M)) beside[0]!++;
      if (begins(CARRIAGEWAYS_M)) beside[1]!++;
    });
    if (beside.some((count, i) => count !== before[i])) found.push(at);
    before = beside;
  }
  return found;
}

function forkAt(line: PlaneLine, grid: PointGrid, at: number): Fork | null {
  const own = stretchAround(line, at);
  const last = line.x.length - 1;
  const isShort = [own.from, own.to].some((end) => distanceM(line, at, end) < ONE_WAY_M);
  if (isShort || goesBack(line, own)) return null;
  const others = stretchesInSight(line, grid, at, own).filter((other) => meets(line, own, other));
  const direction = (to: number) =>
    degrees360(Math.atan2(line.x[to]! - line.x[at]!, line.y[to]! - line.y[at]!) / RAD);
  const ends = others.flatMap(({ from, to }) => [from, to]).filter((end) => end > 0 && end < last);
  const [inbound, outbound] = [direction(own.from), direction(own.to)];
  const ways: number[] = [];
  for (const way of [inbound, outbound, ...ends.map(direction)]) {
    if (ways.every((other) => angleDiff(way, other) >= ONE_WAY_DEG)) ways.push(way);
  }
  if (ways.length < 3) return null;
  const loop = Math.min(...others.map(({ from, to }) => Math.min(Math.abs(from - at), Math.abs(to - at))));
  return { at, word: wordFor(ways, inbound, outbound), loopM: loop * STEP_M };
}

function stretchesInSight(line: PlaneLine, grid: PointGrid, at: number, own: Stretch): Stretch[] {
  const seen: number[] = [];
  grid.around(line.x[at]!, line.y[at]!, SIGHT_M, (other) => {
    if ((other < own.from || other > own.to) && distanceM(line, at, other) <= SIGHT_M) seen.push(other);
  });
  seen.sort((a, b) => a - b);
  const stretches: Stretch[] = [];
  for (const point of seen) {
    const last = stretches.at(-1);
    if (last && point === last.to + 1) last.to = point;
    else stretches.push({ from: point, to: point });
  }
  return stretches;
}

function meets(line: PlaneLine, own: Stretch, other: Stretch): boolean {
  for (let a = own.from; a <= own.to; a++) {
    for (let b = other.from; b <= other.to; b++) if (isOneRoad(line, a, b)) return true;
  }
  return false;
}
