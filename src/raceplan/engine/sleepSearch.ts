import { clamp } from '../../base/figures.ts';
import { type Alertness, pressureAfterAwake, pressureAfterSleep, RESTED, sleepiness } from './alertness.ts';

/**
 * Spreads a rider's sleep over a ride. Of all ways to do it without missing a control, it picks the
 * one whose worst hours awake are the least bad. The body clock makes the hours at night the worst.
 * All times are hours since the start.
 */

/** A place to sleep. */
export interface Bed {
  /** When a rider who hasn't slept yet is there and ready to sleep. */
  atH: number;
  /** How long all sleep up to here may last without making the rider miss a later control. */
  roomH: number;
  isOnTheWay?: boolean;
}

export interface RideWithBeds<Place extends Bed> {
  lengthH: number;
  /** In route order, and close enough together to follow the rider's tiredness from one to the next. */
  beds: readonly Place[];
  /** The hour that clocks show at that time. */
  clockHourAt(hours: number): number;
}

/** A high power, so that the worst hours decide. Any from 4 to 10 gives nearly the same plans. */
function badnessOf(sleepy: number): number {
  const squared = Math.max(0, sleepy) ** 2;
  const fourth = squared * squared;
  return fourth * fourth;
}
/**
 * After this long awake, each further hour is as bad as the greatest sleepiness. Sleep pressure hardly rises any more
 * by then, so it alone would let the rider go on through another night.
 */
const MOST_AWAKE_H = 30;
const PART_H = 0.25;
const LEAST_PARTS = 2;
/** A longer sleep is divided into longer parts, because the search takes four times as long for twice as many. */
const MOST_PARTS = 48;
/** A tired rider falls asleep in a quarter of an hour. It takes longer by day, or soon after another sleep. */
const fallAsleepH = (sleepy: number): number => 0.15 / Math.max(0.01, sleepy);
/** What an hour of sleep on cold ground and without a warm meal is worth, compared with one in a bed. */
const ON_THE_WAY_WORTH = 0.25;
/** Lying down once more is as bad as an hour on the bike when tired. */
const LYING_DOWN = badnessOf(0.6);
/**
 * Nobody sleeps in the first hours of a ride, or beside the road in the last ones. At a control, only half as many
 * hours before the finish are ruled out.
 */
const NO_BED_H = 5;
/** Spare time for a puncture. Having less is as bad as an hour of the greatest sleepiness. */
const IN_HAND_H = 0.5;
const NOTHING_IN_HAND = badnessOf(1);
/** The number of steps by which sleep pressure is compared. */
const DEGREES = 50;

/** One way to have slept so far: how bad it was, and how tired it leaves the rider. */
interface Way {
  badness: number;
  pressure: number;
  last: Sleep | null;
}

interface Sleep {
  bed: number;
  parts: number;
  before: Sleep | null;
}

/**
 * Returns the sleeps in route order. Sleep that doesn't fit anywhere is added at the last control with the most room.
 */
export function searchSleep<Place extends Bed>(
  ride: RideWithBeds<Place>,
  sleepH: number,
  rider: Alertness,
): { bed: Place; hours: number }[] {
  const parts = clamp(Math.round(sleepH / PART_H), LEAST_PARTS, MOST_PARTS);
  const ways = waysToSleep(ride, parts, sleepH / parts, rider);
  const slept = ways.findLastIndex(({ length }) => length);
  const best = ways[slept]!.reduce((a, b) => (b.badness < a.badness ? b : a));
  const partsAt = ride.beds.map(() => 0);
  for (let sleep = best.last; sleep; sleep = sleep.before) partsAt[sleep.bed]! += sleep.parts;
  if (slept < parts) partsAt[roomiest(ride)]! += parts - slept;
  return ride.beds.flatMap((bed, i) => (partsAt[i] ? [{ bed, hours: (partsAt[i]! * sleepH) / parts }] : []));
}

/** Whether riders lie down there at all. On a short ride, a third of its length replaces `NO_BED_H`. */
function isUsual({ atH, isOnTheWay }: Bed, lengthH: number): boolean {
  const noBedH = Math.min(NO_BED_H, lengthH / 3);
  return atH >= noBedH && lengthH - atH >= (isOnTheWay ? noBedH : noBedH / 2);
}

function roomiest({ beds, lengthH }: RideWithBeds<Bed>): number {
  const rank = (bed: Bed) => (!isUsual(bed, lengthH) ? 0 : bed.isOnTheWay ? 1 : 2);
  const isBetter = (a: Bed, b: Bed) => rank(a) > rank(b) || (rank(a) === rank(b) && a.roomH >= b.roomH);
  return beds.reduce((best, bed, i) => (isBetter(bed, beds[best]!) ? i : best), 0);
}

/** The best ways to reach the finish, for each number of parts slept. */
function waysToSleep(
  { beds, lengthH, clockHourAt }: RideWithBeds<Bed>,
  parts: number,
  partH: number,
  rider: Alertness,
): Way[][] {
  const known = Array.from({ length: parts + 1 }, () => new BestWays());
  known[0]!.add({ badness: 0, pressure: RESTED, last: null });
  const clocksAt = (hours: number) =>
    known.map((_, slept) => rider.cAtHour(clockHourAt(hours + slept * partH)));
  let nowH = 0;
  const rideTo = (atH: number) => {
    const awakeH = atH - nowH;
    const clocks = clocksAt((nowH + atH) / 2);
    known.forEach(({ ways }, slept) => {
      const clock = clocks[slept]!;
      for (const way of ways) {
        const wokeH = way.last ? beds[way.last.bed]!.atH : 0;
        way.badness += awakeH * badnessOf(atH - wokeH > MOST_AWAKE_H ? 1 : sleepiness(way.pressure, clock));
        way.pressure = pressureAfterAwake(way.pressure, awakeH);
      }
    });
    nowH = atH;
  };
  beds.forEach((place, bed) => {
    const { atH, roomH, isOnTheWay } = place;
    rideTo(atH);
    if (!isUsual(place, lengthH)) return;
    const worth = isOnTheWay ? ON_THE_WAY_WORTH : 1;
    const lyingDown = LYING_DOWN / worth;
    // The share of sleep pressure that would be left if the rider fell asleep at once.
    const leastLeft = known.map((_, asleep) => pressureAfterSleep(1, worth * asleep * partH));
    const most = known.findLastIndex((_, total) => total * partH <= roomH);
    const arrived = known.map((best) => best.sortOut());
    const clocks = clocksAt(atH);
    arrived.forEach((among, slept) => {
      const clock = clocks[slept]!;
      for (const way of among) {
        for (let total = slept + LEAST_PARTS; total <= most; total++) {
          const hasTimeInHand = roomH - total * partH >= IN_HAND_H;
          const badness = way.badness + lyingDown + (hasTimeInHand ? 0 : NOTHING_IN_HAND);
          const best = known[total]!;
          // This rules out nearly all of some hundred thousand ways before the slower steps below.
          if (!best.lacks(badness, way.pressure * leastLeft[total - slept]!)) continue;
          const awakeH = fallAsleepH(sleepiness(way.pressure, clock));
          const asleepH = Math.max(0, (total - slept) * partH - awakeH);
          const pressure = pressureAfterSleep(way.pressure, worth * asleepH);
          best.add({ badness, pressure, last: { bed, parts: total - slept, before: way.last } });
        }
      }
    });
  });
  rideTo(lengthH);
  return known.map(({ ways }) => ways);
}

const degreeOf = (pressure: number) => Math.floor(pressure * DEGREES);

/** The best ways to have slept for a certain time: no other way was less bad and also leaves the rider more rested. */
class BestWays {
  /** From the way that leaves the rider most rested to the least bad one. */
  ways: Way[] = [];
  /** For each step of sleep pressure: how bad the best way is that leaves the rider with no more than that. */
  private readonly least = new Float64Array(DEGREES).fill(Number.POSITIVE_INFINITY);

  lacks(badness: number, pressure: number): boolean {
    return badness < this.least[degreeOf(pressure)]!;
  }

  add(way: Way): void {
    const { badness, pressure } = way;
    if (!this.lacks(badness, pressure)) return;
    const { ways } = this;
    const degree = degreeOf(pressure);
    let at = ways.length;
    while (at > 0 && degreeOf(ways[at - 1]!.pressure) >= degree) at--;
    let end = at;
    while (end < ways.length && ways[end]!.badness >= badness) end++;
    this.least.fill(badness, degree, end < ways.length ? degreeOf(ways[end]!.pressure) : DEGREES);
    ways.splice(at, end - at, way);
  }

  /** Drops the ways that are no longer among the best after some hours awake. Returns all that there were before. */
  sortOut(): Way[] {
    const all = this.ways;
    this.ways = [];
    this.least.fill(Number.POSITIVE_INFINITY);
    for (const way of all) this.add(way);
    return all;
  }
}
