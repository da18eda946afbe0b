import { angleDiff, degrees360, RAD } from '../../base/geodesy.ts';
import { distanceM } from '../planeLine.ts';
import { type Passes, pieceOf } from './passes.ts';
import { type PinWord, wordFor } from './pinWords.ts';
import { CARRIAGEWAYS_M, SAME_BRANCH_M, SIGHT_M } from './roads.ts';
import { STEP_M } from './routeLine.ts';
import { isKnot, type Stretch, stretchAround, turnsBack } from './turnarounds.ts';

/**
 * Finds the forks of a line as they look to somebody who follows it on a watch. All
 * indices refer to points at even steps.
 */

export interface Fork {
  at: number;
  word: PinWord;
  /** Metres along the route to its nearest other pass of this place. */
  loopM: number;
}

/** Branches that leave the visible circle with a smaller angle between them count as one. */
const SAME_BRANCH_DEG = (2 * Math.asin(SAME_BRANCH_M / 2 / SIGHT_M)) / RAD;

export function findForks(passes: Passes): Fork[] {
  const { roads, splitM } = passes;
  const candidates = [...splitM.keys()].filter((at) => splitM[at]! < Number.POSITIVE_INFINITY);
  const forks: Fork[] = [];
  /** Where branches separate slowly, one fork can be longer than what is in sight. */
  const isOnePlace = (next: number, to: number) => {
    const [before, at] = [candidates[next - 1]!, candidates[next]!];
    return at <= to || (at === before + 1 && Math.max(splitM[before]!, splitM[at]!) > CARRIAGEWAYS_M);
  };
  for (let first = 0, next = 0; first < candidates.length; first = next) {
    const { to } = stretchAround(roads, candidates[first]!);
    while (next < candidates.length && isOnePlace(next, to)) next++;
    const fork = chooseFork(passes, candidates.slice(first, next));
    if (!fork) continue;
    forks.push(fork);
    const seen = stretchAround(roads, fork.at).to;
    while (next < candidates.length && isOnePlace(next, seen)) next++;
  }
  return forks;
}

/**
 * Each place gets one fork: at the point where the branches are closest together. Of several such points, the one
 * nearest to the middle counts.
 */
function chooseFork(passes: Passes, candidates: readonly number[]): Fork | null {
  const { splitM } = passes;
  const middle = (candidates[0]! + candidates.at(-1)!) / 2;
  const inOrder = candidates.toSorted(
    (a, b) => splitM[a]! - splitM[b]! || Math.abs(a - middle) - Math.abs(b - middle),
  );
  for (const at of inOrder) {
    const fork = forkAt(passes, at);
    if (fork) return fork;
  }
  return null;
}

function forkAt(passes: Passes, at: number): Fork | null {
  const { line, roads } = passes;
  const own = stretchAround(roads, at);
  const last = line.x.length - 1;
  const isShort = [own.from, own.to].some((end) => distanceM(line, at, end) < SAME_BRANCH_M);
  if (isShort || isKnot(own) || turnsBack(roads, own)) return null;
  const { others, loopM } = otherPasses(passes, at, own);
  const direction = (to: number) =>
    degrees360(Math.atan2(line.x[to]! - line.x[at]!, line.y[to]! - line.y[at]!) / RAD);
  const ends = others.flatMap(({ from, to }) => [from, to]).filter((end) => end > 0 && end < last);
  const [inbound, outbound] = [direction(own.from), direction(own.to)];
  const ways: number[] = [];
  for (const way of [inbound, outbound, ...ends.map(direction)]) {
    if (ways.every((other) => angleDiff(way, other) >= SAME_BRANCH_DEG)) ways.push(way);
  }
  return ways.length < 3 ? null : { at, word: wordFor(ways, inbound, outbound), loopM };
}

/**
 * Returns the other passes of the roads at this place that show new branches, and the distance along the route to the
 * nearest pass of all.
 */
function otherPasses({ roads, newest, before, isNewBranch }: Passes, at: number, own: Stretch) {
  const others: Stretch[] = [];
  const pieces = new Set(roads.first.subarray(own.from, own.to + 1).map(pieceOf));
  let loop = Number.POSITIVE_INFINITY;
  for (const piece of pieces) {
    for (let other = newest[piece]!; other >= 0; other = before[other]!) {
      if (other >= own.from && other <= own.to) continue;
      loop = Math.min(loop, Math.abs(other - at));
      if (!isNewBranch[other] || others.some(({ from, to }) => other >= from && other <= to)) continue;
      others.push(stretchAround(roads, other, at));
    }
  }
  return { others, loopM: loop * STEP_M };
}
