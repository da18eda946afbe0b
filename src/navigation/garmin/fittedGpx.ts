import type { Place } from '../../base/geodesy.ts';
import { plainXml, pointSpan, visitPoints } from '../../library/formats/gpxPoints.ts';
import { escapeXml } from '../../library/formats/gpxWriter.ts';
import { shapingPoints } from '../simplifyRoute.ts';
import { textOfGpx } from '../storedGpx.ts';

/**
 * Fits a file to what a handheld can show. It silently drops what is too long, and lists a track or route without a
 * name as a blank line.
 */

/** The most points of a route. The device connects them with straight lines. */
const MOST_ON_ROUTE = 250;

export interface RouteName {
  name: string;
  /** The user chose it, so it replaces the name in the file. Otherwise it is used only if the file has none. */
  isChosen?: boolean;
}

export interface FittedGpx {
  gpx: string;
  /** The number of points in its longest track or route, if the device can't show that many; otherwise 0. */
  thinnedFrom: number;
  /** Whether a route was too long and became a track. */
  isTrack: boolean;
}

/** Gives each track and route a name, and thins those that have more points than the device shows. */
export function fittedGpx(
  source: string | Uint8Array,
  { name, isChosen = false }: RouteName,
  mostPoints: number,
): FittedGpx {
  const text = textOfGpx(source);
  const parts = plainXml(text).split(/(?=<(?:[\w.-]+:)?(?:trk|rte)[\s>])/);
  const ways = parts.filter((part) => kindOf(part));
  const changes = { thinnedFrom: 0, isTrack: false };
  const fitted = parts.map((part) => {
    const kind = kindOf(part);
    if (!kind) return part;
    const title = part === ways[0] ? name : `${name} ${ways.indexOf(part) + 1}`;
    const way = named(part, title, isChosen && ways.length === 1);
    const points = pointsIn(way, `${kind}pt`);
    if (points.length <= (kind === 'trk' ? mostPoints : MOST_ON_ROUTE)) return way;
    if (points.length > mostPoints) changes.thinnedFrom = Math.max(changes.thinnedFrom, points.length);
    const thinned = withFewerPoints(way, points, mostPoints);
    if (kind === 'trk') return thinned;
    changes.isTrack = true;
    return asTrack(thinned);
  });
  const isChanged = fitted.some((part, at) => part !== parts[at]);
  return { gpx: isChanged ? fitted.join('') : text, ...changes };
}

const kindOf = (part: string) => /^<(?:[\w.-]+:)?(trk|rte)[\s>]/.exec(part)?.[1] as 'trk' | 'rte' | undefined;

interface WrittenPoint extends Place {
  span: [start: number, end: number];
}

function pointsIn(way: string, element: 'trkpt' | 'rtept'): WrittenPoint[] {
  const points: WrittenPoint[] = [];
  visitPoints(
    way,
    (lat, lon, _elevation, _time, from, to) => points.push({ lat, lon, span: pointSpan(way, from, to) }),
    element,
  );
  return points;
}

function withFewerPoints(way: string, points: readonly WrittenPoint[], mostPoints: number): string {
  const kept = new Set(shapingPoints(points, mostPoints));
  const texts: string[] = [];
  let at = 0;
  points.forEach(({ span: [start, end] }, index) => {
    if (kept.has(index)) return;
    texts.push(way.slice(at, start));
    at = end;
  });
  return texts.join('') + way.slice(at);
}

/** Its own name comes before its points. */
function named(way: string, name: string, isFirm: boolean): string {
  const points = way.search(/<(?:[\w.-]+:)?(?:trkseg|rtept)[\s>/]/);
  const head = points < 0 ? way : way.slice(0, points);
  const prefix = /^<([\w.-]+:)/.exec(head)?.[1] ?? '';
  const [tag, end] = [`<${prefix}name`, `</${prefix}name>`];
  if (!isFirm && new RegExp(`${tag}>\\s*[^\\s<]`).test(head)) return way;
  const nameless = head.replace(new RegExp(`${tag}\\s*(/>|>[^<]*${end})`), '');
  return nameless.replace('>', () => `>${tag}>${escapeXml(name, /[&<>]/g)}${end}`) + way.slice(head.length);
}

function asTrack(route: string): string {
  const tags = route.replace(/(<\/?(?:[\w.-]+:)?)rte(pt)?(?=[\s>/])/g, '$1trk$2');
  return tags
    .replace(/<([\w.-]+:)?trkpt/, (point, prefix = '') => `<${prefix}trkseg>${point}`)
    .replace(/<\/([\w.-]+:)?trk>/, (end, prefix = '') => `</${prefix}trkseg>${end}`);
}
