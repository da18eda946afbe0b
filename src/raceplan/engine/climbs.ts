/*
 * Finds the long climbs of a route by walking once over its elevations at even steps. The walk
 * keeps the lowest place since the last climb and, once the road clearly rises, the highest place
 * after it; a clear drop closes the climb. Even steps keep densely recorded stretches from
 * counting for more.
 */
import { filledElevations } from './climbing.ts';
import { roundHalfEven } from './rounding.ts';
import { cumulativeDistances, placeBefore, type RoutePoint, valueAt } from './routePoints.ts';

/** A climb worth knowing about beforehand. */
export interface Climb {
  start_km: number;
  top_km: number;
  gain_m: number;
  /** Percent. */
  avg_grade: number;
}

const STEP_M = 100;
const BEGINS_AFTER_M = 10;
const ENDS_AFTER_DROP_M = 20;
const LEAST_GAIN_M = 120;

interface Height {
  /** Along the route. */
  metres: number;
  elevation: number;
}

export function findClimbs(points: readonly RoutePoint[]): Climb[] {
  const profile = profileOf(points);
  const [first] = profile;
  if (!first || profile.length < 3) return [];
  const climbs: Climb[] = [];
  let low = first;
  let top: Height | null = null;
  const end = () => {
    if (top && top.elevation - low.elevation >= LEAST_GAIN_M) climbs.push(climbBetween(low, top));
  };
  // From a low of 100 m, a height of 110 m starts a climb. If it goes up to 250 m, a dip to 235 m
  // changes nothing, but 230 m ends it with a gain of 150 m.
  for (const here of profile) {
    if (!top) {
      if (here.elevation <= low.elevation) low = here;
      else if (here.elevation >= low.elevation + BEGINS_AFTER_M) top = here;
    } else if (here.elevation >= top.elevation) top = here;
    else if (here.elevation <= top.elevation - ENDS_AFTER_DROP_M) {
      end();
      low = here;
      top = null;
    }
  }
  // A climb may still be going on at the finish.
  end();
  return climbs;
}

function climbBetween(foot: Height, top: Height): Climb {
  const gain = top.elevation - foot.elevation;
  return {
    start_km: foot.metres / 1000,
    top_km: top.metres / 1000,
    gain_m: roundHalfEven(gain),
    avg_grade: roundHalfEven((100 * gain) / (top.metres - foot.metres), 1),
  };
}

/** The elevation every hundred metres; empty for a route without elevations. */
function profileOf(points: readonly RoutePoint[]): Height[] {
  const elevations = filledElevations(points);
  const distances = cumulativeDistances(points);
  if (!elevations.length) return [];
  const profile: Height[] = [];
  let metres = 0;
  // `metres` carries on from one stretch to the next, so the steps stay even across points.
  for (let next = 1; next < distances.along.length; next++) {
    for (; metres <= distances.along[next]!; metres += STEP_M)
      profile.push({ metres, elevation: valueAt(elevations, placeBefore(distances, next, metres)) });
  }
  return profile;
}
