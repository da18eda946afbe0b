import { angleDiff, degrees360 } from '../../base/geodesy.ts';

export type PinWord = 'Left' | 'Right' | 'Straight' | 'Slight left' | 'Slight right' | 'Turn back';

/** In the order in which they may be missed. A fork also weighs the metres until its next pass. */
export const WEIGHT = { told: 1, straight: 2, place: 3, back: 4, fork: 5 };

/** A branch this close to the heading is straight on. */
const STRAIGHT_DEG = 30;

/** The way to take at a fork of three or more branches, told by compass directions. */
export function wordFor(branches: readonly number[], inbound: number, outbound: number): PinWord {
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
    // Where both bend away about as much, neither is the way straight on.
    const bendsLess = Math.abs(exits[1 - place]!.turn) - Math.abs(exit.turn) > STRAIGHT_DEG;
    if (isStraight(exit) && bendsLess) return 'Straight';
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
