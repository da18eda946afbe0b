import { angleDiff, degrees360 } from '../../base/geodesy.ts';

export type PinWord = 'Left' | 'Right' | 'Straight' | 'Slight left' | 'Slight right' | 'Turn back';

/**
 * Pins with the lowest weight are left out first. A fork's weight also includes the metres to its nearest other pass.
 */
export const WEIGHT = { ok: 0, fileTurn: 1, straight: 2, place: 3, back: 4, fork: 5 };

/** A branch within this angle of the heading is straight on. */
const STRAIGHT_DEG = 30;

/** The word for the way to take at a fork of three or more branches. All directions are compass directions. */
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
    // If both bend away about equally, neither is straight on.
    const bendsLess = Math.abs(exits[1 - place]!.turn) - Math.abs(exit.turn) > STRAIGHT_DEG;
    if (isStraight(exit) && bendsLess) return 'Straight';
    return place === 0 ? 'Left' : 'Right';
  }
  if (place === 0) return 'Left';
  if (place === exits.length - 1) return 'Right';
  if (exits.length === 3 || isStraight(exit)) return 'Straight';
  return exit.turn < 0 ? 'Slight left' : 'Slight right';
}

/** The first of several equally near ones. */
const nearestBranch = (branches: readonly number[], direction: number): number =>
  branches.reduce(
    (nearest, branch, at) =>
      angleDiff(branch, direction) < angleDiff(branches[nearest]!, direction) ? at : nearest,
    0,
  );

/** Above -180, up to 180; clockwise is positive. */
function signedTurn(heading: number, direction: number): number {
  const turn = degrees360(direction - heading);
  return turn > 180 ? turn - 360 : turn;
}
