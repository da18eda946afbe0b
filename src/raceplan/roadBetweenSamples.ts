import { simplifyRoute } from '../navigation/simplifyRoute.ts';
import { cumulativeDistances, type RoutePoint } from './engine/routePoints.ts';
import type { RouteWeather, WeatherSegment } from './engine/routeWeather.ts';

/** More than a map of that size can show. */
const MOST_POINTS = 4000;
/** A point this close to a sample of the forecast counts as that sample. */
const SAME_M = 1;

/** The coloured stretches of a forecast, drawn along the road and not straight from sample to sample. */
export function segmentsOnRoad(
  points: readonly RoutePoint[],
  { segments, profile }: RouteWeather,
): WeatherSegment[] {
  const { along } = cumulativeDistances(points);
  const shape = simplifyRoute(points, MOST_POINTS) ?? [];
  let sample = 0;
  let next = 0;
  return segments.map((segment) => ({
    ...segment,
    coords: segment.coords.flatMap((place) => {
      sample++;
      const from = profile[sample - 1]!.dist_m;
      const until = profile[sample]?.dist_m ?? Number.POSITIVE_INFINITY;
      const road: WeatherSegment['coords'] = [place];
      for (; next < shape.length && along[shape[next]!]! < until; next++) {
        const [at, { lat, lon }] = [along[shape[next]!]!, points[shape[next]!]!];
        if (at > from + SAME_M && at < until - SAME_M) road.push([lat, lon]);
      }
      return road;
    }),
  }));
}
