import { kmAtTime, knotsOf, type PassedControl } from './passings.ts';
import { type GivenRoute, pointFinder, pointsOf } from './routePoints.ts';
import { AstroCache, isDark } from './skyDay.ts';
import { addSeconds, fields } from './wallClock.ts';

interface DarkRequest extends GivenRoute {
  start_dt: string | null;
  controls: readonly PassedControl[];
  /** Hours by which the clock runs ahead of UTC. */
  tz: number;
}

const STEP_S = 60;

/** For how many seconds of the ride the sun is down, without those at a control, at a table and in bed. */
export function darkRidingS(ride: DarkRequest): number {
  const points = pointsOf(ride);
  if (points.length < 2) return 0;
  const pointAt = pointFinder(points);
  const sky = new AstroCache(ride.tz);
  const knots = knotsOf(ride);
  let darkS = 0;
  knots.slice(1).forEach((to, i) => {
    const from = knots[i]!;
    if (to.km <= from.km) return;
    for (let { time } = from; time < to.time; time = addSeconds(time, STEP_S)) {
      const { lat, lon } = pointAt(kmAtTime([from, to], time));
      const { hour, minute } = fields(time);
      if (isDark(sky.get(time, lat, lon), hour * 60 + minute)) darkS += STEP_S;
    }
  });
  return darkS;
}
