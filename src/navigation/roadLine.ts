import { lengthM, type RoutePoint } from '../base/geodesy.ts';
import { visitPoints } from '../library/formats/gpxPoints.ts';
import { pointsPast } from './alongLine.ts';

/** A way that passes the places of a route this close leads the same way, or at a tenth of what lies between them. */
const NEAR_M = 50;

/**
 * The line of a GPX text that tells the road. Many planners write a route of the few places that were clicked, and the way
 * between them as a track beside it, or as further points inside the route's own.
 */
export function roadLine(text: string): RoutePoint[] {
  const tracks = text.split(/<\/(?:[\w.-]+:)?trk>/).map((track) => pointsOf(track, 'trkpt'));
  const all = tracks.flat();
  if (pointsOf(text, 'rtept').length < 2) return all;
  const trackAlong = (routes: string) => {
    const clicked = pointsOf(routes, 'rtept');
    const told = pointsOf(routes, 'rtept', 'rpt').length;
    if (clicked.length < 2) return undefined;
    return [...tracks, all].find((track) => track.length > told && leadsPast(track, clicked));
  };
  // Tracks may stand in another order than their routes, and some routes have none.
  const routes = text.split(/<\/(?:[\w.-]+:)?rte>/);
  return trackAlong(text) ?? routes.flatMap((route) => trackAlong(route) ?? pointsOf(route, 'rtept', 'rpt'));
}

function leadsPast(track: readonly RoutePoint[], places: readonly RoutePoint[]): boolean {
  for (const at of pointsPast(track, places, Math.max(NEAR_M, lengthM(places) / places.length / 10))) {
    if (at < 0) return false;
  }
  return true;
}

/** In the order of the text. */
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
