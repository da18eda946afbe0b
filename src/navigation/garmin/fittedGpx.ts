import type { Place } from '../../base/geodesy.ts';
import { plainXml, pointSpan, visitPoints } from '../../library/formats/gpxPoints.ts';
import { escapeXml } from '../../library/formats/gpxWriter.ts';
import { shapingPoints } from '../simplifyRoute.ts';
import { textOfGpx } from '../storedGpx.ts';

/** What a handheld shows of a file: it drops the rest without a word, and leaves the line of what has no name blank. */

/** Of a route that leads straight from point to point. */
const MOST_ON_ROUTE = 250;

export interface RouteName {
  name: string;
  /** The user gave it; otherwise it only stands in for a name that is missing. */
  isChosen?: boolean;
}

export interface FittedGpx {
  gpx: string;
  /** How many points its longest way had, where that was too many. */
  thinnedFrom: number;
  /** A route was too long to be one. */
  isTrack: boolean;
}

/** The file with a name for each of its ways, and with no track of more points than the device shows. */
export function fittedGpx(
  source: string | Uint8Array,
  { name, isChosen = false }: RouteName,
  mostPoints: number,
): FittedGpx {
  const text = textOfGpx(source);
  const parts = plainXml(text).split(/(?=<(?:[\w.-]+:)?(?:trk|rte)[\s>])/);
  const ways = parts.filter((part) => kindOf(part));
  const told = { thinnedFrom: 0, isTrack: false };
  const fitted = parts.map((part) => {
    const kind = kindOf(part);
    if (!kind) return part;
    const title = part === ways[0] ? name : `${name} ${ways.indexOf(part) + 1}`;
    const way = named(part, title, isChosen && ways.length === 1);
    const points = pointsIn(way, `${kind}pt`);
    if (points.length <= (kind === 'trk' ? mostPoints : MOST_ON_ROUTE)) return way;
    if (points.length > mostPoints) told.thinnedFrom = Math.max(told.thinnedFrom, points.length);
    const thinned = withoutSpare(way, points, mostPoints);
    if (kind === 'trk') return thinned;
    told.isTrack = true;
    return asTrack(thinned);
  });
  const isChanged = fitted.some((part, at) => part !== parts[at]);
  return { gpx: isChanged ? fitted.join('') : text, ...told };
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

function withoutSpare(way: string, points: readonly WrittenPoint[], mostPoints: number): string {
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

/** Its own name stands before its points. */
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
