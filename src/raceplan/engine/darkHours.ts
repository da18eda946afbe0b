import { kmAtTime, knotsOf, type PassedControl } from './passings.ts';
import { type GivenRoute, pointFinder, pointsOf } from './routePoints.ts';
import { AstroCache, isDark } from './skyDay.ts';
import { type SleptControl, sleepsOf } from './sleeps.ts';
import { addSeconds, fields } from './wallClock.ts';

interface DarkRequest extends GivenRoute {
  start_dt: string | null;
  controls: readonly (PassedControl & SleptControl)[];
  /** Hours by which the clock runs ahead of UTC. */
  tz: number;
}

const STEP_S = 60;

/** For how many seconds the rider is on the bike or at a stop while the sun is down. */
export function darkSecondsOf(ride: DarkRequest): number {
  const points = pointsOf(ride);
  if (points.length < 2) return 0;
  let darkS = 0;
  const pointAt = pointFinder(points);
  const sky = new AstroCache(ride.tz);
  const sleeps = sleepsOf(ride.controls);
  const knots = knotsOf(ride);
  let next = 1;
  for (let { time } = knots[0]!; time < knots.at(-1)!.time; time = addSeconds(time, STEP_S)) {
    while (knots[next]!.time <= time) next++;
    const { lat, lon } = pointAt(kmAtTime(knots.slice(next - 1, next + 1), time));
    const { hour, minute } = fields(time);
    const isAsleep = sleeps.some(({ start, end }) => start <= time && time < end);
    if (!isAsleep && isDark(sky.get(time, lat, lon), hour * 60 + minute)) darkS += STEP_S;
  }
  return darkS;
}
