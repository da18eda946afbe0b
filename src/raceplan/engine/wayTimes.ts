import { climbedOn, climbedTo } from './climbing.ts';
import type { Pace } from './pace.ts';
import { cumulativeDistances, firstWhere, type RoutePoint } from './routePoints.ts';

/** How long a rider at full speed takes from the start to any point of the route, and the other way round. */
export interface WayTimes {
  /** Expects the index of a route point. */
  secondsAt(point: number): number;
  secondsTo(km: number): number;
  kmAfter(seconds: number): number;
}

export function wayTimes(points: readonly RoutePoint[], { perKmS, perMetreUpS }: Pace): WayTimes {
  const { along } = cumulativeDistances(points);
  const { up } = climbedOn(points);
  const secondsAt = (i: number) => (along[i]! / 1000) * perKmS + up[i]! * perMetreUpS;
  return {
    secondsAt,
    secondsTo: (km) => km * perKmS + climbedTo(points, km).upM * perMetreUpS,
    kmAfter(seconds) {
      const next = firstWhere(along.length, (i) => secondsAt(i) >= seconds);
      if (next === 0 || next === along.length)
        return (along.at(Math.min(next, along.length - 1)) ?? 0) / 1000;
      const [from, to] = [secondsAt(next - 1), secondsAt(next)];
      return (along[next - 1]! + ((along[next]! - along[next - 1]!) * (seconds - from)) / (to - from)) / 1000;
    },
  };
}
