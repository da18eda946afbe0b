import { areOfTwoKinds, isSpecified, kindOfSport } from '../sports/sportNames.ts';
import { wasRidden } from './movement.ts';
import { isSimultaneous, lengthOf, type Recording } from './recording.ts';
import { wereApart } from './whereabouts.ts';

/** If the devices recorded less than this share of a log's activity, the log's activity is listed. */
export const MOST_OF_LOGGED = 2 / 3;

/** Whether two recordings were made at the same time and place, and not by somebody who did two sports at once. */
export function isSameOuting(one: Recording, other: Recording): boolean {
  if (!isSimultaneous(one, other)) return false;
  const [part, whole] = lengthOf(one) < lengthOf(other) ? [one, other] : [other, one];
  const share = lengthOf(part) / lengthOf(whole);
  const areTwo =
    (share < NEARLY_ALL && areTwoSports(part, whole)) ||
    (share < MOST_OF_LOGGED && isRunInTraining(part, whole));
  return !areTwo && !(one.track && other.track && wereApart(one.track, other.track));
}

/** Two devices on one outing record for about the same time, even if they name different sports. */
const NEARLY_ALL = 0.8;

/** For instance a run while the bike computer keeps recording, a run during a gym session, or the ride of a triathlon. */
const areTwoSports = (one: Recording, other: Recording): boolean =>
  areOfTwoKinds(one.sport, other.sport) && !wasRidden(one) && !wasRidden(other);

/**
 * Whether the shorter recording is a run during a gym session, which a training log may call "Workout" or "Other".
 * Nobody gets much farther in a part of an outing than in all of it.
 */
function isRunInTraining(part: Recording, whole: Recording): boolean {
  // A sport of no known kind is a kind of its own.
  const [kind, wholeKind] = [part, whole].map(({ sport }) => kindOfSport(sport) ?? sport);
  const isTraining = wholeKind === whole.sport || wholeKind === 'gym';
  const isSameSport = isSpecified(part.sport) && kind === wholeKind;
  const isFarther = part.distanceM > whole.distanceM * 1.5;
  return (part.isLogged || whole.isLogged) && isTraining && !isSameSport && isFarther;
}
