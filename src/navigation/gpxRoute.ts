import { longitudeBeside, type Place } from '../base/geodesy.ts';
import { either } from '../base/language.ts';
import { childText } from '../base/xml.ts';
import { plainXml, visitPoints } from '../library/formats/gpxPoints.ts';

/** The one reader for the routes and places that the user brings as GPX. */

interface Position {
  /** Degrees. */
  latitude: number;
  longitude: number;
}

export interface GpxRoutePoint extends Position {
  /** Metres. */
  elevation: number | null;
}

export interface GpxWaypoint extends Position {
  name: string;
}

export interface GpxRoute {
  name: string;
  /** Two or more. */
  points: GpxRoutePoint[];
  /** One or more: the file's own, or the route's start and end. */
  waypoints: GpxWaypoint[];
}

/** The file's route, or else its tracks as one. */
export function parseRouteGpx(xml: string, fallbackName: string): GpxRoute {
  const text = gpxText(xml);
  const onRoute = pointsOf(text, 'rtept');
  const points = onRoute.length ? onRoute : pointsOf(text, 'trkpt');
  const [start, end] = [points[0], points.at(-1)];
  if (!start || !end || points.length < 2) {
    throw new Error(either('There is no route in this file.', 'Ce fichier ne contient aucun itinéraire.'));
  }
  const waypoints = waypointsOf(text, isRouteWaypoint);
  return {
    name: asOneLine(nameOf(text) || fallbackName),
    points,
    waypoints: waypoints.length ? waypoints : [named('Start', start), named('End', end)],
  };
}

/** In the order of travel. */
export function placesOf(
  points: readonly GpxRoutePoint[],
  reverse = false,
): (Place & { ele: number | null })[] {
  const places = points.map(({ latitude, longitude, elevation }) => ({
    lat: latitude,
    lon: longitude,
    ele: elevation,
  }));
  return reverse ? places.reverse() : places;
}

const named = (name: string, { latitude, longitude }: Position): GpxWaypoint => ({
  latitude,
  longitude,
  name,
});

/**
 * The places that a route takes along: those that the file calls its waypoints or, where it calls none so, all of which it
 * tells no type. Others are turns, summits and the like.
 */
export function placesOnRoute(xml: string): GpxWaypoint[] {
  const text = gpxText(xml);
  const typed = waypointsOf(text, isRouteWaypoint);
  return typed.length ? typed : waypointsOf(text, (type) => !type?.trim());
}

const isRouteWaypoint = (type?: string): boolean => type?.toLowerCase() === 'waypoint';

/** All places of the file, whatever their type. */
export const parseGpxWaypoints = (xml: string): GpxWaypoint[] => waypointsOf(gpxText(xml), () => true);

/** By plain degrees; the first of equally near ones, and 0 without any point. */
export function nearestPointIndex(points: readonly Position[], { latitude, longitude }: Position): number {
  let nearest = 0;
  let least = Number.POSITIVE_INFINITY;
  for (let at = 0; at < points.length; at++) {
    const point = points[at]!;
    const east = longitudeBeside(point.longitude, longitude) - longitude;
    const apart = (point.latitude - latitude) ** 2 + east ** 2;
    if (apart < least) [nearest, least] = [at, apart];
  }
  return nearest;
}

function gpxText(xml: string): string {
  const text = plainXml(xml);
  const isEmpty = /<gpx\s*(\/>|>\s*<\/gpx)/.test(text);
  if (isEmpty || !/<gpx[\s>]/.test(text)) {
    throw new Error(either('Invalid GPX file', 'Ce fichier n’est pas un GPX valide'));
  }
  return text;
}

function pointsOf(text: string, element: 'rtept' | 'trkpt'): GpxRoutePoint[] {
  const points: GpxRoutePoint[] = [];
  visitPoints(
    text,
    (latitude, longitude, elevation) =>
      points.push({ latitude, longitude, elevation: Number.isNaN(elevation) ? null : elevation }),
    element,
  );
  return points;
}

function waypointsOf(text: string, isWanted: (type?: string) => boolean): GpxWaypoint[] {
  const waypoints: GpxWaypoint[] = [];
  visitPoints(
    text,
    (latitude, longitude, _elevation, _time, from, to) => {
      if (!isWanted(childText(text, 'type', from, to))) return;
      const name = asOneLine(childText(text, 'name', from, to) || `POI ${waypoints.length + 1}`);
      waypoints.push({ latitude, longitude, name });
    },
    'wpt',
  );
  return waypoints;
}

/** Devices show one line, and no letter whose accent stands apart, as some computers write them. */
const asOneLine = (name: string): string => name.normalize().replace(/\s+/g, ' ').trim();

/** The first name that there is, an empty one too. */
const nameOf = (text: string): string | undefined =>
  nameIn(text, 'metadata') ?? nameIn(text, 'rte') ?? (hasOneTrack(text) ? nameIn(text, 'trk') : undefined);

/** The element's own name, which stands before its points. */
function nameIn(text: string, element: 'metadata' | 'rte' | 'trk'): string | undefined {
  const tag = new RegExp(`<${element}(\\s[^<>]*)?>`).exec(text);
  if (!tag) return undefined;
  const from = tag.index + tag[0].length;
  const ends = [`</${element}`, '<rtept', '<trkseg'].map((end) => text.indexOf(end, from));
  return childText(text, 'name', from, Math.min(...ends.filter((end) => end >= 0), text.length));
}

const hasOneTrack = (text: string): boolean => text.indexOf('</trk>') === text.lastIndexOf('</trk>');
