import { HOUR_MS } from '../../base/calendarDays.ts';
import { haversineM, type Place } from '../../base/geodesy.ts';
import { areOfTwoKinds, isSpecified, kindOfSport } from '../sports/sportNames.ts';
import { isSimultaneous, lengthOf, type Recording, sharedMs } from './recording.ts';
import type { TrackByMinute } from './trackComparison.ts';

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

export function isSameOuting(one: Recording, other: Recording): boolean {
  if (!isSimultaneous(one, other)) return false;
  const [part, whole] = lengthOf(one) < lengthOf(other) ? [one, other] : [other, one];
  const share = lengthOf(part) / lengthOf(whole);
  const areTwo =
    (share < NEARLY_ALL && areTwoSports(part, whole)) ||
    (share < MOST_OF_LOGGED && isRunInTraining(part, whole));
  return !areTwo && !wereApart(one, other);
}

/** Two devices on one outing record for about the same time, even if they name different sports. */
const NEARLY_ALL = 0.8;

/** For instance a run while the bike computer keeps recording, a run during a gym session, or the ride of a triathlon. */
const areTwoSports = (one: Recording, other: Recording): boolean =>
  areOfTwoKinds(one.sport, other.sport) && !wasRidden(one) && !wasRidden(other);

/**
 * Whether the shorter recording is a run during a gym session. A training log may call the session "Workout". It has no
 * distance, but the run does.
 */
function isRunInTraining(part: Recording, whole: Recording): boolean {
  // A sport of no known kind is a kind of its own.
  const [kind, wholeKind] = [part, whole].map(({ sport }) => kindOfSport(sport) ?? sport);
  const isTraining = isSpecified(whole.sport) && (wholeKind === whole.sport || wholeKind === 'gym');
  const isStill = !whole.distanceM && part.distanceM > 0;
  return (part.isLogged || whole.isLogged) && isTraining && isStill && kind !== wholeKind;
}

const MINUTE_MS = 60_000;
/** Devices this far apart were at different places. */
export const APART_M = 500;

/** Where the device was at that moment; null while it was off. */
function placeAt({ times, latitudes, longitudes }: TrackByMinute, ms: number): Place | null {
  if (ms < times[0]! || ms > times.at(-1)!) return null;
  // Between the first position and the last, there is one for each full minute.
  const minutes = Math.max(0, Math.floor((ms - times[1]!) / MINUTE_MS) + 1);
  const at = Math.min(minutes, times.length - 2);
  const share = (ms - times[at]!) / (times[at + 1]! - times[at]!) || 0;
  const between = (values: readonly number[]) => values[at]! + (values[at + 1]! - values[at]!) * share;
  const [lat, lon] = [between(latitudes), between(longitudes)];
  return Number.isNaN(lat + lon) ? null : { lat, lon };
}

/** Where the device was at that moment, or its last position before it was switched off. */
export function lastPlaceAt(track: TrackByMinute, ms: number): Place {
  const { times, latitudes, longitudes } = track;
  for (let at = Math.min(ms, times.at(-1)!); at > times[0]!; at -= MINUTE_MS) {
    const place = placeAt(track, at);
    if (place) return place;
  }
  return { lat: latitudes[0]!, lon: longitudes[0]! };
}

/** Whether the devices were at different places for most of the minutes that both recorded. */
function wereApart({ track: one }: Recording, { track: other }: Recording): boolean {
  if (!one || !other) return false;
  let [both, apart] = [0, 0];
  const [fromMs, toMs] = [
    Math.max(one.times[0]!, other.times[0]!),
    Math.min(one.times.at(-1)!, other.times.at(-1)!),
  ];
  for (let ms = fromMs; ms <= toMs; ms += MINUTE_MS) {
    const [here, there] = [placeAt(one, ms), placeAt(other, ms)];
    if (!here || !there) continue;
    both++;
    if (haversineM(here.lat, here.lon, there.lat, there.lon) > APART_M) apart++;
  }
  return apart * 2 > both;
}

/** Anything faster was by car. Metres an hour, on foot and for other sports. */
const DRIVEN = { foot: 20_000, other: 50_000 };

interface Step {
  /** When it ended. */
  ms: number;
  metres: number;
  /** Metres an hour. */
  speed: number;
}

/** The steps from minute to minute. */
function* stepsOf({ times, latitudes, longitudes }: TrackByMinute): Generator<Step> {
  for (let at = 1; at < times.length; at++) {
    const ms = times[at]!;
    const metres = haversineM(latitudes[at - 1]!, longitudes[at - 1]!, latitudes[at]!, longitudes[at]!);
    const hours = (ms - times[at - 1]!) / HOUR_MS;
    if (metres > 0 && hours > 0) yield { ms, metres, speed: metres / hours };
  }
}

const isOnFoot = ({ sport }: Recording): boolean => kindOfSport(sport) === 'foot';

/** Metres an hour. The limit is this low because a ride up a mountain is hardly faster. */
const FASTEST_HIKE = 7000;

/** Whether a hike or run was really a ride: handhelds call everything a hike. */
export function wasRidden(one: Recording): boolean {
  if (!isOnFoot(one)) return false;
  const steps = one.track ? [...stepsOf(one.track)] : [{ speed: (one.distanceM / lengthOf(one)) * HOUR_MS }];
  const limit = one.sport === 'Hiking' ? FASTEST_HIKE : DRIVEN.foot;
  return steps.filter(({ speed }) => speed > limit).length * 2 > steps.length;
}

/** If the devices recorded less than this share of a log's activity, the log's activity is listed. */
const MOST_OF_LOGGED = 2 / 3;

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
  const limit = all.every((one) => isOnFoot(one) && !wasRidden(one)) ? DRIVEN.foot : DRIVEN.other;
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
