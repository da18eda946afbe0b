import { drivenFrom, stepsOf } from './movement.ts';
import { lengthOf, type Recording, sharedMs } from './recording.ts';
import { isSameOuting, MOST_OF_LOGGED } from './sameOuting.ts';

/**
 * A watch, a bike computer, a file, a training log and another phone may all have a recording of one outing. The
 * library keeps every recording, but lists the outing once. Which recording is listed depends only on the recordings
 * themselves, never on the order in which they came.
 */

/** What the rules need to know of a recording. */
export interface Outline extends Recording {
  id: string;
  /** A person wants it in the list. */
  isChosen: boolean;
  hasDeviceFile: boolean;
}

/** Maps each recording to the one that is listed in its place; "" for those that are listed themselves. */
export function arrange(recordings: readonly Outline[]): Map<string, string> {
  const inOrder = [...recordings].sort(byPriority);
  let list: Outline[] = [];
  for (const one of inOrder) {
    const isRival = (other: Outline) => other !== one && isSameOuting(one, other);
    // Recordings that follow each other are judged together.
    const rivals = list.filter(isRival);
    const devices = one.isLogged ? recordings.filter((other) => !other.isLogged && isRival(other)) : [];
    const isFirst = devices.length
      ? !coverMostOf(one, devices)
      : !rivals.length || isMoreComplete(one, rivals);
    if (one.isChosen) list.push(one);
    else if (isFirst && !rivals.some(({ isChosen }) => isChosen))
      list = [...list.filter((other) => !rivals.includes(other)), one];
  }
  // A recording is listed again if the one that replaced it has been replaced itself.
  for (const one of inOrder) {
    if (!list.some((other) => other === one || isSameOuting(one, other))) list.push(one);
  }
  return new Map(inOrder.map((one) => [one.id, list.includes(one) ? '' : nearestTo(one, list).id]));
}

/** Chosen recordings come first, those from a log last, and shorter ones before longer ones. */
const byPriority = (one: Outline, other: Outline): number =>
  Number(other.isChosen) - Number(one.isChosen) ||
  Number(one.isLogged) - Number(other.isLogged) ||
  lengthOf(one) - lengthOf(other) ||
  other.startMs - one.startMs ||
  one.distanceM - other.distanceM ||
  (one.id < other.id ? -1 : 1);

const nearestTo = (one: Outline, list: readonly Outline[]): Outline =>
  list
    .filter((other) => isSameOuting(one, other))
    .reduce((best, other) => (sharedMs(one, other) > sharedMs(one, best) ? other : best));

function coverMostOf(logged: Outline, devices: readonly Outline[]): boolean {
  let [known, untilMs] = [0, logged.startMs];
  for (const { startMs, endMs } of [...devices].sort((a, b) => a.startMs - b.startMs)) {
    known += Math.max(0, Math.min(endMs, logged.endMs) - Math.max(startMs, untilMs));
    untilMs = Math.max(untilMs, endMs);
  }
  return known >= lengthOf(logged) * MOST_OF_LOGGED;
}

function isMoreComplete(one: Outline, rivals: readonly Outline[]): boolean {
  const distanceOf = measureFor([one, ...rivals]);
  const [own, theirs] = [distanceOf([one]), distanceOf(rivals)];
  if (isLonger(own, theirs)) return !wasDriven(own, theirs);
  if (isLonger(theirs, own)) return wasDriven(theirs, own);
  // One whole recording is better than its parts.
  return rivals.length > 1 || contentOf(one) >= contentOf(rivals[0]!);
}

/** A distance in metres, and how much of it was driven. */
interface Distance {
  all: number;
  driven: number;
}

const isLonger = (one: Distance, other: Distance): boolean => one.all > other.all * 1.05;

/** Whether the longer one is longer mostly because of the drive home. The shorter one then has most of the rest. */
function wasDriven(longer: Distance, shorter: Distance): boolean {
  const [own, theirs] = [longer, shorter].map(({ all, driven }) => all - driven) as [number, number];
  return longer.driven - shorter.driven > own - theirs && theirs * 2 > own;
}

/** Counts what a recording has: a track, the device's own file, heart rate, cadence and power. */
const contentOf = ({ hasDeviceFile, track }: Outline): number =>
  Number(hasDeviceFile) + (track ? 1 + track.sensors.length : 0);

/**
 * Returns a function that measures distances in a way that all of these recordings allow, so that they can be compared.
 */
function measureFor(all: readonly Outline[]): (side: readonly Outline[]) => Distance {
  const limit = Math.max(...all.map(drivenFrom));
  const areTracked = all.every(({ track }) => track);
  // If none of them has a distance, their times are compared.
  const isStill = all.every(({ distanceM }) => !distanceM);
  return (side) => {
    const distance = { all: 0, driven: 0 };
    let endMs = 0;
    for (const one of [...side].sort((a, b) => a.startMs - b.startMs)) {
      if (isStill) distance.all += lengthOf(one);
      else if (!areTracked) distance.all += one.distanceM;
      else
        for (const { ms, metres, speed } of stepsOf(one.track!)) {
          // What two of them recorded at the same time counts once.
          if (ms <= endMs) continue;
          distance.all += metres;
          if (speed > limit) distance.driven += metres;
        }
      endMs = Math.max(endMs, one.endMs);
    }
    return distance;
  };
}
