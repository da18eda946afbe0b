import type { RoutePoint } from '../base/geodesy.ts';
import { visitPoints } from '../library/formats/gpxPoints.ts';
import { lineMisfit, MOST_MISFIT } from './lineMisfit.ts';

/** A later track replaces an earlier one only if its misfit is lower by this much. */
const CLEAR_ADVANTAGE = 0.01;

/**
 * The line in a GPX text that follows the road. Many planners write a route with only the few places that
 * were clicked. The road between them is in a separate track, or in further points inside the route's own.
 */
export function roadLine(text: string): RoutePoint[] {
  const parts = text.split(/<\/(?:[\w.-]+:)?trk>/).map((track) => pointsOf(track, 'trkpt'));
  const all = parts.flat();
  const tracks = [...parts.filter(({ length }) => length < all.length), all];
  if (pointsOf(text, 'rtept').length < 2) return all;
  const trackAlong = (routes: string) => {
    const clicked = pointsOf(routes, 'rtept');
    const pointCount = pointsOf(routes, 'rtept', 'rpt').length;
    if (clicked.length < 2) return undefined;
    return closest(
      tracks.filter(({ length }) => length > pointCount),
      clicked,
    );
  };
  // Tracks may be in a different order from their routes, and some routes have no track.
  const routes = text.split(/<\/(?:[\w.-]+:)?rte>/);
  return trackAlong(text) ?? routes.flatMap((route) => trackAlong(route) ?? pointsOf(route, 'rtept', 'rpt'));
}

/** The track that best follows the places, if one does. */
function closest(tracks: readonly RoutePoint[][], places: readonly RoutePoint[]): RoutePoint[] | undefined {
  let found: RoutePoint[] | undefined;
  let most = MOST_MISFIT;
  for (const track of tracks) {
    if (most <= 0) break;
    const misfit = lineMisfit(track, places);
    if (misfit <= most) [found, most] = [track, misfit - CLEAR_ADVANTAGE];
  }
  return found;
}

/** The points of all these elements, in the order of the text. */
function pointsOf(text: string, ...elements: ('trkpt' | 'rtept' | 'rpt')[]): RoutePoint[] {
  const points: RoutePoint[] = [];
  const places: number[] = [];
  for (const element of elements) {
    visitPoints(
      text,
      (lat, lon, ele, _time, from) => {
        points.push({ lat, lon, ele: Number.isNaN(ele) ? null : ele });
        places.push(from);
      },
      element,
    );
  }
  if (elements.length < 2) return points;
  return [...points.keys()].sort((a, b) => places[a]! - places[b]!).map((at) => points[at]!);
}
