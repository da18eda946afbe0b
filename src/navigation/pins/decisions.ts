import { angleDiff, degrees360, RAD } from '../../base/geodesy.ts';
import type { PlaneLine } from '../planeLine.ts';
import type { PlanePoint } from './junctions.ts';
import type { PointGrid } from './pointGrid.ts';

export type PinWord = 'Left' | 'Right' | 'Straight' | 'Slight left' | 'Slight right' | 'Turn back';

/** Where the route passes a junction, and which way it takes there. */
export interface Decision {
  /** Index of the resampled point. */
  at: number;
  word: PinWord;
}

/** The route passes a junction when it comes this close. */
const PASS_M = 25;
/** Two near points belong to one pass unless the route leaves this much farther in between. */
const SAME_PASS_M = 8;
/** The way in and the way out are looked at over so many points. */
const ARM_POINTS = 5;
/** A point nearer than this gives no direction. */
const ARM_MIN_M = 6;
/** Directions this close are one branch. */
const BRANCH_DEG = 35;
/** A branch this close to the heading is straight on. */
const STRAIGHT_DEG = 30;

/** None where fewer than three ways meet. */
export function decisionsAt(line: PlaneLine, grid: PointGrid, junction: PlanePoint): Decision[] {
  const passes = findPasses(line, grid, junction).map((at) => ({
    at,
    inbound: armDirection(line, junction, at, -1),
    outbound: armDirection(line, junction, at, 1),
  }));
  const branches: number[] = [];
  for (const { inbound, outbound } of passes) {
    for (const direction of [inbound, outbound]) {
      if (direction === null) continue;
      if (branches.every((branch) => angleDiff(branch, direction) > BRANCH_DEG)) branches.push(direction);
    }
  }
  if (branches.length < 3) return [];
  return passes.flatMap(({ at, inbound, outbound }) =>
    inbound === null || outbound === null ? [] : [{ at, word: wordFor(branches, inbound, outbound) }],
  );
}

/** The nearest point of each pass. */
function findPasses(line: PlaneLine, grid: PointGrid, { x, y }: PlanePoint): number[] {
  const away = (at: number) => Math.hypot(line.x[at]! - x, line.y[at]! - y);
  const close: number[] = [];
  grid.around(x, y, PASS_M, (at) => {
    if (away(at) <= PASS_M) close.push(at);
  });
  close.sort((a, b) => a - b);

  const passes: number[] = [];
  /** The farthest that the route went since the last pass; endless once it left. */
  let farthest = 0;
  close.forEach((at, i) => {
    const distance = away(at);
    farthest = close[i - 1] === at - 1 ? Math.max(farthest, distance) : Number.POSITIVE_INFINITY;
    const isNearest =
      (at === 0 || distance <= away(at - 1)) && (at === line.x.length - 1 || distance < away(at + 1));
    if (!isNearest) return;
    const last = passes.at(-1);
    const isSamePass = last !== undefined && farthest - Math.max(away(last), distance) <= SAME_PASS_M;
    if (isSamePass && distance >= away(last)) return;
    if (isSamePass) passes.pop();
    passes.push(at);
    farthest = distance;
  });
  return passes;
}

/** Compass direction from the junction to the farthest of the next points on one side of a pass. */
function armDirection(line: PlaneLine, { x, y }: PlanePoint, pass: number, side: 1 | -1): number | null {
  let direction: number | null = null;
  let farthest = 0;
  for (let step = 1; step <= ARM_POINTS; step++) {
    const at = pass + side * step;
    if (at < 0 || at >= line.x.length) break;
    const east = line.x[at]! - x;
    const north = line.y[at]! - y;
    const distance = Math.hypot(east, north);
    if (distance <= farthest) continue;
    farthest = distance;
    direction = degrees360(Math.atan2(east, north) / RAD);
  }
  return farthest < ARM_MIN_M ? null : direction;
}

function wordFor(branches: readonly number[], inbound: number, outbound: number): PinWord {
  const [from, to] = [nearestBranch(branches, inbound), nearestBranch(branches, outbound)];
  if (from === to) return 'Turn back';
  const exits = branches
    .map((direction, branch) => ({ branch, turn: signedTurn(inbound + 180, direction) }))
    .filter(({ branch }) => branch !== from)
    .sort((a, b) => a.turn - b.turn);
  const place = exits.findIndex(({ branch }) => branch === to);
  const isStraight = ({ turn }: { turn: number }) => Math.abs(turn) <= STRAIGHT_DEG;
  const exit = exits[place]!;
  if (exits.length === 2) {
    if (isStraight(exit) && !isStraight(exits[1 - place]!)) return 'Straight';
    return place === 0 ? 'Left' : 'Right';
  }
  if (place === 0) return 'Left';
  if (place === exits.length - 1) return 'Right';
  if (exits.length === 3 || isStraight(exit)) return 'Straight';
  return exit.turn < 0 ? 'Slight left' : 'Slight right';
}

/** The first of equally near ones. */
const nearestBranch = (branches: readonly number[], direction: number): number =>
  branches.reduce(
    (nearest, branch, at) =>
      angleDiff(branch, direction) < angleDiff(branches[nearest]!, direction) ? at : nearest,
    0,
  );

/** Above -180, up to 180; clockwise counts up. */
function signedTurn(heading: number, direction: number): number {
  const turn = degrees360(direction - heading);
  return turn > 180 ? turn - 360 : turn;
}
