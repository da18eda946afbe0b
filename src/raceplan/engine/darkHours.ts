/*
 * Walks through a ride minute by minute, from its first knot to its last, and adds up the minutes
 * when the rider is awake and the sun is down at that place.
 */
import { kmAtTime, knotsOf } from './passings.ts';
import { type GivenRoute, pointFinder, pointsOf } from './routePoints.ts';
import { AstroCache } from './skyDay.ts';
import type { TimedRide } from './sleepOnRide.ts';
import { sleepsOf } from './sleeps.ts';
import { addSeconds } from './wallClock.ts';

const STEP_S = 60;

/** The seconds that the rider spends riding or at stops, but not asleep, while the sun is down. */
export function darkSecondsOf(ride: GivenRoute & TimedRide): number {
  const points = pointsOf(ride);
  if (points.length < 2) return 0;
  let darkS = 0;
  const pointAt = pointFinder(points);
  const sky = new AstroCache(ride.tz);
  const sleeps = sleepsOf(ride);
  const knots = knotsOf(ride);
  // A part of a minute at the end counts as a full step.
  for (let { time } = knots[0]!; time < knots.at(-1)!.time; time = addSeconds(time, STEP_S)) {
    const place = pointAt(kmAtTime(knots, time));
    // The end is exclusive, so the minute of waking counts again.
    const isAsleep = sleeps.some(({ start, end }) => start <= time && time < end);
    if (!isAsleep && sky.isDark(time, place)) darkS += STEP_S;
  }
  return darkS;
}
