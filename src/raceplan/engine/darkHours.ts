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

/** For how many seconds of the ride the sun is down. */
export interface DarkHours {
  /** On the bike or at a stop: where the stops are makes no difference. */
  awakeS: number;
  asleepS: number;
}

const STEP_S = 60;

export function darkHoursOf(ride: DarkRequest): DarkHours {
  const dark = { awakeS: 0, asleepS: 0 };
  const points = pointsOf(ride);
  if (points.length < 2) return dark;
  const pointAt = pointFinder(points);
  const sky = new AstroCache(ride.tz);
  const sleeps = sleepsOf(ride.controls);
  const knots = knotsOf(ride);
  let next = 1;
  for (let { time } = knots[0]!; time < knots.at(-1)!.time; time = addSeconds(time, STEP_S)) {
    while (knots[next]!.time <= time) next++;
    const { lat, lon } = pointAt(kmAtTime(knots.slice(next - 1, next + 1), time));
    const { hour, minute } = fields(time);
    if (!isDark(sky.get(time, lat, lon), hour * 60 + minute)) continue;
    dark[sleeps.some(({ start, end }) => start <= time && time < end) ? 'asleepS' : 'awakeS'] += STEP_S;
  }
  return dark;
}
