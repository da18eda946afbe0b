import { clamp } from '../../base/figures.ts';
import { type Alertness, pressureAfterAwake, pressureAfterSleep, RESTED, sleepiness } from './alertness.ts';

/**
 * Shares a rider's sleep out over a ride. Of all ways to do it without missing a control, it takes the one whose worst
 * hours awake are the least bad; that they come at night is the body clock's doing. All times are hours since the start.
 */

/** A place to sleep at. */
export interface Bed {
  /** When the rider gets there without any sleep, and is ready for it. */
  atH: number;
  /** What all sleep up to here may last without a control being missed afterwards. */
  roomH: number;
  isOnTheWay?: boolean;
}

export interface RideWithBeds<Place extends Bed> {
  lengthH: number;
  /** In the order of the way, and often enough to follow the rider from one to the next. */
  beds: readonly Place[];
  /** What the clocks show then. */
  clockHourAt(hours: number): number;
}

/** The worst hours decide: any power from 4 to 10 gives nearly the same plans. */
const badnessOf = (sleepy: number): number => Math.max(0, sleepy) ** 8;
const PART_H = 0.25;
const LEAST_PARTS = 2;
/** A longer sleep is cut into longer parts: the search takes four times as long for twice as many. */
const MOST_PARTS = 48;
/** A quarter of an hour goes by before a tired rider sleeps, and more by day or soon after another sleep. */
const fallAsleepH = (sleepy: number): number => 0.15 / Math.max(0.01, sleepy);
/** On cold ground and without a warm meal, an hour is worth so much of one. */
const ON_THE_WAY_WORTH = 0.25;
/** To lie down once more is as bad as an hour on the bike when tired. */
const LYING_DOWN = badnessOf(0.6);
/** So soon after the start nobody sleeps, so near home nobody beside the road, and half as near nobody at all. */
const NO_BED_H = 5;
/** For a puncture: to go without is as bad as an hour as sleepy as can be. */
const IN_HAND_H = 0.5;
const NOTHING_IN_HAND = badnessOf(1);
/** How finely ways are told apart by the rider's need for sleep. */
const DEGREES = 50;

/** One way to have slept so far. */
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

/** In the order of the way. What no way has room for is slept at the last control with the most room. */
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

/** Whether anybody lies down there. On a short ride, a third of it counts in place of those hours. */
function isUsual({ atH, isOnTheWay }: Bed, lengthH: number): boolean {
  const noBedH = Math.min(NO_BED_H, lengthH / 3);
  return atH >= noBedH && lengthH - atH >= (isOnTheWay ? noBedH : noBedH / 2);
}

function roomiest({ beds, lengthH }: RideWithBeds<Bed>): number {
  const rank = (bed: Bed) => (!isUsual(bed, lengthH) ? 0 : bed.isOnTheWay ? 1 : 2);
  const isBetter = (a: Bed, b: Bed) => rank(a) > rank(b) || (rank(a) === rank(b) && a.roomH >= b.roomH);
  return beds.reduce((best, bed, i) => (isBetter(bed, beds[best]!) ? i : best), 0);
}

/** The best ways to reach the finish, by the parts slept. */
function waysToSleep(
  { beds, lengthH, clockHourAt }: RideWithBeds<Bed>,
  parts: number,
  partH: number,
  rider: Alertness,
): Way[][] {
  let ways: Way[][] = Array.from({ length: parts + 1 }, () => []);
  ways[0]!.push({ badness: 0, pressure: RESTED, last: null });
  let nowH = 0;
  const rideTo = (atH: number) => {
    const awakeH = atH - nowH;
    ways.forEach((among, slept) => {
      const clock = rider.cAtHour(clockHourAt((nowH + atH) / 2 + slept * partH));
      for (const way of among) {
        way.badness += awakeH * badnessOf(sleepiness(way.pressure, clock));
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
    const next = ways.map(byDegree);
    ways.forEach((among, slept) => {
      const clock = rider.cAtHour(clockHourAt(atH + slept * partH));
      for (const way of among) {
        const awakeH = fallAsleepH(sleepiness(way.pressure, clock));
        for (let total = slept + LEAST_PARTS; total <= parts && total * partH <= roomH; total++) {
          const hasTimeInHand = roomH - total * partH >= IN_HAND_H;
          const badness = way.badness + LYING_DOWN / worth + (hasTimeInHand ? 0 : NOTHING_IN_HAND);
          const asleepH = Math.max(0, (total - slept) * partH - awakeH);
          const pressure = pressureAfterSleep(way.pressure, worth * asleepH);
          if (isBetter(next[total]!, badness, pressure)) {
            const last = { bed, parts: total - slept, before: way.last };
            next[total]![degreeOf(pressure)] = { badness, pressure, last };
          }
        }
      }
    });
    ways = next.map(worthwhile);
  });
  rideTo(lengthH);
  return ways;
}

type ByDegree = (Way | undefined)[];

const degreeOf = (pressure: number) => Math.floor(pressure * DEGREES);

const isBetter = (ways: ByDegree, badness: number, pressure: number): boolean =>
  badness < (ways[degreeOf(pressure)]?.badness ?? Number.POSITIVE_INFINITY);

/** The best one for each degree of the need for sleep. */
function byDegree(ways: readonly Way[]): ByDegree {
  const best: ByDegree = new Array(DEGREES).fill(undefined);
  for (const way of ways) if (isBetter(best, way.badness, way.pressure)) best[degreeOf(way.pressure)] = way;
  return best;
}

/** Without those that leave the rider more tired after worse hours than another one. */
function worthwhile(ways: ByDegree): Way[] {
  let least = Number.POSITIVE_INFINITY;
  return ways.flatMap((way) => {
    if (!way || way.badness >= least) return [];
    least = way.badness;
    return [way];
  });
}
