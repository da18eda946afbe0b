import { haversineM } from '../../base/geodesy.ts';
import { heaviestPath } from './heaviestPath.ts';
import { withoutCopies } from './repeatedTrack.ts';
import { steadyClock } from './steadyClock.ts';

/** What a device wrote, one value per record, in milliseconds and degrees; NaN if missing. */
interface WrittenTrack {
  times: ArrayLike<number>;
  latitudes: ArrayLike<number>;
  longitudes: ArrayLike<number>;
  /** The file is damaged, so its last positions may be anything. */
  isBroken?: boolean;
}

export interface CleanTrack {
  /** Which records count, in the order of their times. */
  kept: number[];
  /** The time of each kept record; NaN if unknown. */
  times: number[];
  /** Whether each kept record has a position at which the device can have been. */
  isPlaced: boolean[];
}

/**
 * Decides which times and positions of a recording are wrong, in every file format: times that no clock gives, and
 * places where nobody was. In doubt, a record is kept.
 */
export function cleanTrack(track: WrittenTrack): CleanTrack {
  const once = withoutCopies(track);
  if (!once) return cleanOnce(track);
  const of = (values: ArrayLike<number>) => Float64Array.from(once, (i) => values[i]!);
  const { times, latitudes, longitudes } = track;
  const clean = cleanOnce({
    ...track,
    times: of(times),
    latitudes: of(latitudes),
    longitudes: of(longitudes),
  });
  return { ...clean, kept: clean.kept.map((at) => once[at]!) };
}

function cleanOnce({ times, latitudes, longitudes, isBroken }: WrittenTrack): CleanTrack {
  const { kept, times: steady } = keptTimes(times);
  const isPlaced = new Array<boolean>(kept.length).fill(false);
  const fixes: Fixes = {
    places: [],
    times: interpolated(steady),
    lat: (at) => latitudes[kept[at]!]!,
    lon: (at) => longitudes[kept[at]!]!,
  };
  let lastTime = Number.NEGATIVE_INFINITY;
  for (let at = 0; at < kept.length; at++) {
    const time = steady[at]!;
    // No distance is covered while the time stands still.
    if (time <= lastTime || !isPlace(fixes.lat(at), fixes.lon(at))) continue;
    if (!Number.isNaN(time)) lastTime = time;
    if (isSpike(fixes, at)) fixes.places.pop();
    fixes.places.push(at);
  }
  for (const at of withoutLeaps(fixes, isBroken)) isPlaced[at] = true;
  return { kept, times: steady, isPlaced };
}

/** Records without a time stay where they are. */
function keptTimes(times: ArrayLike<number>): Omit<CleanTrack, 'isPlaced'> {
  const timed: number[] = [];
  for (let i = 0; i < times.length; i++) if (!Number.isNaN(times[i])) timed.push(i);
  if (timed.length === times.length) return steadyClock(times);
  const clock = steadyClock(timed.map((i) => times[i]!));
  const steady = new Map(clock.kept.map((i, at) => [timed[i]!, clock.times[at]!]));
  const kept: number[] = [];
  for (let i = 0; i < times.length; i++) if (Number.isNaN(times[i]) || steady.has(i)) kept.push(i);
  return { kept, times: kept.map((i) => steady.get(i) ?? Number.NaN) };
}

/** Estimates the times of records without one from those before and after them. At either end, nothing is known. */
function interpolated(times: readonly number[]): number[] {
  const filled = times.slice();
  let last = -1;
  times.forEach((time, at) => {
    if (Number.isNaN(time)) return;
    const [from, steps] = [times[last]!, at - last];
    for (let i = last + 1; last >= 0 && i < at; i++) filled[i] = from + ((time - from) * (i - last)) / steps;
    last = at;
  });
  return filled;
}

/** Degrees around 0° north, 0° east, which devices write without a fix. Only ships go there. */
const NOWHERE = 0.01;

/** Whether the numbers can be a place on earth. */
const isPlace = (latitude: number, longitude: number): boolean =>
  Math.abs(latitude) <= 90 &&
  Math.abs(longitude) <= 180 &&
  (Math.abs(latitude) > NOWHERE || Math.abs(longitude) > NOWHERE);

/** Positions, by the index of their record among the kept ones. */
interface Fixes {
  places: number[];
  times: readonly number[];
  lat(at: number): number;
  lon(at: number): number;
}

/** Faster than any sport, in metres per second. */
const TOO_FAST = 400;
/**
 * Metres per second. Nobody is this fast when leaving the place where the device was switched on, or when going aside
 * and coming back at once.
 */
const TOO_FAST_FROM_REST = 60;
/** This many records in one place count as standing still. */
const STANDSTILL = 3;
const METRES_PER_DEGREE = 111_320;
/** This few positions prove nothing. */
const FEW_PLACES = 10;

function isLeap({ times, lat, lon }: Fixes, from: number, to: number, limit: number): boolean {
  const seconds = Math.max(1, (times[to]! - times[from]!) / 1000);
  const degrees = Math.abs(lat(to) - lat(from)) + Math.abs(lon(to) - lon(from));
  // A rough check, which spares most positions the exact distance. Without times, nothing is too fast.
  if (!(degrees * METRES_PER_DEGREE > limit * seconds)) return false;
  return haversineM(lat(from), lon(from), lat(to), lon(to)) > limit * seconds;
}

/** Whether nobody could get to the last position and back in that time. */
function isSpike(fixes: Fixes, next: number): boolean {
  const last = fixes.places.at(-1) ?? next;
  const before = fixes.places.at(-2) ?? last;
  const isTooFar = (from: number, to: number) => isLeap(fixes, from, to, TOO_FAST_FROM_REST);
  return isTooFar(last, next) && isTooFar(before, last) && !isTooFar(before, next);
}

/** The positions between two leaps. */
interface Stretch {
  places: number[];
  /** How often the position changed. */
  moves: number;
}

const speedLimit = ({ places, moves }: Stretch, isFirst: boolean): number =>
  isFirst && moves === 1 && places.length >= STANDSTILL ? TOO_FAST_FROM_REST : TOO_FAST;

/**
 * Keeps the stretches that can follow each other and move most. A device may begin with the place where it was last
 * switched off, or give wrong positions for some records. If too little would be left, the times are made up, as in a
 * drawn route, and every position is kept. The exception is a damaged file with few positions: there, the rest is
 * debris.
 */
function withoutLeaps(fixes: Fixes, isBroken = false): readonly number[] {
  const stretches = stretchesOf(fixes);
  if (stretches.length < 2) return fixes.places;
  const moves = stretches.map((stretch) => stretch.moves);
  const path = heaviestPath(moves, (at, before) => {
    const limit = speedLimit(stretches[before]!, before === 0);
    return !isLeap(fixes, stretches[before]!.places.at(-1)!, stretches[at]!.places[0]!, limit);
  });
  const isDebris = isBroken && fixes.places.length <= FEW_PLACES;
  if (!isDebris && path.weight * 2 <= moves.reduce((all, one) => all + one, 0)) return fixes.places;
  return path.stretches.flatMap((at) => stretches[at]!.places);
}

function stretchesOf(fixes: Fixes): Stretch[] {
  const stretches: Stretch[] = [];
  let open: Stretch | undefined;
  let last = -1;
  for (const at of fixes.places) {
    if (!open || isLeap(fixes, last, at, speedLimit(open, stretches.length === 1))) {
      open = { places: [at], moves: 1 };
      stretches.push(open);
    } else {
      open.places.push(at);
      if (fixes.lat(at) !== fixes.lat(last) || fixes.lon(at) !== fixes.lon(last)) open.moves++;
    }
    last = at;
  }
  return stretches;
}
