import { longitudeBeside, type Place, type RoutePoint } from '../base/geodesy.ts';
import { either } from '../base/language.ts';
import { childText } from '../base/xml.ts';
import { plainXml, visitPoints } from '../library/formats/gpxPoints.ts';
import type { PinWord } from './pins/pinWords.ts';
import { readTurn } from './readTurn.ts';
import { roadLine } from './roadLine.ts';

/** The only reader for routes and places that the user imports as GPX. */

export interface GpxWaypoint extends Place {
  name: string;
}

/** A turn that the file describes. */
export interface GpxTurn extends Place {
  word: PinWord;
}

export interface GpxRoute {
  name: string;
  /** Two or more. */
  points: RoutePoint[];
  /** One or more: the places in the file, or else the route's start and end. */
  waypoints: GpxWaypoint[];
  /** In the order of the route. */
  turns: GpxTurn[];
}

export function parseRouteGpx(xml: string, fallbackName: string): GpxRoute {
  const text = gpxText(xml);
  const points = roadLine(text);
  const [start, end] = [points[0], points.at(-1)];
  if (!start || !end || points.length < 2) {
    throw new Error(either('There is no route in this file.', 'Ce fichier ne contient aucun itinéraire.'));
  }
  const places = waypointsOf(text, isPlace);
  return {
    name: asOneLine(nameOf(text) || fallbackName),
    points,
    waypoints: places.length ? places : [named('Start', start), named('End', end)],
    turns: turnsOf(text),
  };
}

const named = (name: string, { lat, lon }: Place): GpxWaypoint => ({ lat, lon, name });

/** The places in the file. Unlike a route's `waypoints`, they never include its start and end. */
export const placesOnRoute = (xml: string): GpxWaypoint[] => waypointsOf(gpxText(xml), isPlace);

/**
 * Not every waypoint is a place: some planners also write the points that were clicked, without a name, and
 * others write the turns.
 */
const isPlace = (point: string, name: string): boolean => name !== '' && !readTurn(point, 'wpt');

/** All waypoints in the file, whatever their type. */
export const parseGpxWaypoints = (xml: string): GpxWaypoint[] => waypointsOf(gpxText(xml), () => true);

/**
 * The nearest point from index `from` on, measured in plain degrees. The first of several equally near ones,
 * or `from` if there are no points.
 */
export function nearestPointIndex(points: readonly Place[], { lat, lon }: Place, from = 0): number {
  let nearest = from;
  let least = Number.POSITIVE_INFINITY;
  for (let at = from; at < points.length; at++) {
    const point = points[at]!;
    const east = longitudeBeside(point.lon, lon) - lon;
    const apart = (point.lat - lat) ** 2 + east ** 2;
    if (apart < least) [nearest, least] = [at, apart];
  }
  return nearest;
}

/** The text without the namespace prefix that some programs put on each element. */
function gpxText(xml: string): string {
  const written = plainXml(xml);
  const prefix = /<([\w.-]+:)?gpx[\s>]/.exec(written)?.[1];
  const text = prefix ? written.replaceAll(`<${prefix}`, '<').replaceAll(`</${prefix}`, '</') : written;
  const isEmpty = /<gpx\s*(\/>|>\s*<\/gpx)/.test(text);
  if (isEmpty || !/<gpx[\s>]/.test(text)) {
    throw new Error(either('Invalid GPX file', 'Ce fichier n’est pas un GPX valide'));
  }
  return text;
}

function waypointsOf(text: string, isWanted: (point: string, name: string) => boolean): GpxWaypoint[] {
  const waypoints: GpxWaypoint[] = [];
  visitPoints(
    text,
    (lat, lon, _elevation, _time, from, to) => {
      const name = childText(text, 'name', from, to) || childText(text, 'sym', from, to) || '';
      if (!isWanted(text.slice(from, to), name)) return;
      waypoints.push({ lat, lon, name: asOneLine(name || `POI ${waypoints.length + 1}`) });
    },
    'wpt',
  );
  return waypoints;
}

/** Read from the route's own points, or else from the waypoints. */
function turnsOf(text: string): GpxTurn[] {
  const turns: GpxTurn[] = [];
  for (const kind of ['rtept', 'wpt'] as const) {
    if (turns.length) break;
    visitPoints(
      text,
      (lat, lon, _elevation, _time, from, to) => {
        const word = readTurn(text.slice(from, to), kind);
        if (word) turns.push({ lat, lon, word });
      },
      kind,
    );
  }
  return turns;
}

/**
 * Devices show one line only. They can't show a letter whose accent is a separate character, as some
 * computers write it.
 */
const asOneLine = (name: string): string => name.normalize().replace(/\s+/g, ' ').trim();

/** The first of these names that exists, even if it is empty. */
const nameOf = (text: string): string | undefined =>
  nameIn(text, 'metadata') ?? nameIn(text, 'rte') ?? (hasOneTrack(text) ? nameIn(text, 'trk') : undefined);

/** The element's own name, which comes before its points. */
function nameIn(text: string, element: 'metadata' | 'rte' | 'trk'): string | undefined {
  const tag = new RegExp(`<${element}(\\s[^<>]*)?>`).exec(text);
  if (!tag) return undefined;
  const from = tag.index + tag[0].length;
  const ends = [`</${element}`, '<rtept', '<trkseg'].map((end) => text.indexOf(end, from));
  return childText(text, 'name', from, Math.min(...ends.filter((end) => end >= 0), text.length));
}

const hasOneTrack = (text: string): boolean => text.indexOf('</trk>') === text.lastIndexOf('</trk>');
