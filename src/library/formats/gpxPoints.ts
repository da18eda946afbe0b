import { escapeXml } from './gpxWriter.ts';
import { decimalAt, instantReader, isoInstant } from './textValues.ts';

/** Called with a point as it is in the file; NaN for what it lacks. */
type VisitPoint = (
  latitude: number,
  longitude: number,
  elevation: number,
  /** Milliseconds. */
  time: number,
  /** Where the text between the point's tags begins and ends. */
  from: number,
  to: number,
  /** Whether a new segment or track begins with this point: the device was off before, or moved without recording. */
  isStart: boolean,
) => void;

/** The text without comments, and with CDATA sections as ordinary text. What has no end stays as it is. */
export function plainXml(text: string): string {
  const comment = finder(text, '<!--');
  const marked = finder(text, '<![CDATA[');
  const parts: string[] = [];
  let at = 0;
  let from = 0;
  for (;;) {
    const [nextComment, nextMarked] = [comment(from), marked(from)];
    const isComment = nextComment >= 0 && (nextMarked < 0 || nextComment < nextMarked);
    const start = isComment ? nextComment : nextMarked;
    if (start < 0) break;
    const end = text.indexOf(isComment ? '-->' : ']]>', start + 4);
    // If this one has no end, no later one has.
    if (end < 0) break;
    parts.push(text.slice(at, start));
    if (!isComment) parts.push(escapeXml(text.slice(start + 9, end), /[&<>]/g));
    at = end + 3;
    from = at;
  }
  return at ? parts.join('') + text.slice(at) : text;
}

/**
 * The tracks of a GPX text in order of time: programs that join tracks may write the newest first. If some tracks have
 * times, those without were only planned, and are left out.
 */
export function plainTracks(text: string): string {
  const xml = plainXml(text);
  const recorded = xml
    .split('trk>')
    .map((track) => ({ track, start: firstTime(track) }))
    .filter(({ start }) => !Number.isNaN(start))
    .sort((one, other) => one.start - other.start);
  return recorded.length ? recorded.map(({ track }) => track).join(SEGMENT) : xml;
}

/** Separates the parts of a track, whatever prefix the file gives its elements. */
const SEGMENT = 'trkseg';

function firstTime(track: string): number {
  const point = track.indexOf('trkpt');
  const from = point < 0 ? -1 : track.indexOf('time>', point);
  return from < 0 ? Number.NaN : isoInstant(track.slice(from + 5, track.indexOf('<', from)).trim());
}

/** The points of tracks, of routes, of the line between a route's own points, and waypoints. */
type PointElement = 'trkpt' | 'rtept' | 'rpt' | 'wpt';

/** Finds the first point's tag, and the prefix that the file gives GPX elements. */
const firstPoint: Record<PointElement, RegExp> = {
  trkpt: /<([\w.-]+:)?trkpt[\s/>]/,
  rtept: /<([\w.-]+:)?rtept[\s/>]/,
  rpt: /<([\w.-]+:)?rpt[\s/>]/,
  wpt: /<([\w.-]+:)?wpt[\s/>]/,
};

/** The text before the first track point and after the last one. */
export function withoutPoints(xml: string): string {
  const first = xml.search(firstPoint.trkpt);
  return first < 0 ? xml : xml.slice(0, first) + xml.slice(Math.max(first, xml.lastIndexOf('trkpt>')));
}

/** The text as it is. If the file is truncated, the text up to its last complete point, with the missing end tags. */
export function closedGpx(text: string): string {
  if (/^<\/(?:[\w.-]+:)?gpx\s*>/i.test(text.slice(text.lastIndexOf('</')))) return text;
  const end = text.lastIndexOf('trkpt>') + 'trkpt>'.length;
  const prefix = firstPoint.trkpt.exec(text)?.[1] ?? '';
  return text.slice(0, end) + ['trkseg', 'trk', 'gpx'].map((name) => `</${prefix}${name}>`).join('');
}

/**
 * Visits the points that have a position, in document order. The text is searched, never split up, because an activity
 * of a few hours takes megabytes.
 */
export function visitPoints(xml: string, visit: VisitPoint, element: PointElement = 'trkpt'): void {
  const first = firstPoint[element].exec(xml);
  if (!first) return;
  const prefix = first[1] ?? '';
  const pointTag = `<${prefix}${element}`;
  const nextPointEnd = finder(xml, `</${prefix}${element}`);
  const elevationOf = elementFinder(xml, `${prefix}ele`);
  const timeOf = elementFinder(xml, `${prefix}time`);
  const nextSegment = finder(xml, SEGMENT);
  const readInstant = instantReader(xml);

  let at = first.index;
  let last = 0;
  while (at >= 0) {
    const tagEnd = xml.indexOf('>', at);
    if (tagEnd < 0) return;
    const from = tagEnd + 1;
    const closesItself = xml.charCodeAt(tagEnd - 1) === 47;
    const to = closesItself ? from : nextPointEnd(from);
    if (to < 0) return;
    const tag = xml.slice(at, tagEnd);
    const latitude = attributeNumber(tag, 'lat');
    const longitude = attributeNumber(tag, 'lon');
    if (!Number.isNaN(latitude + longitude)) {
      const elevation = elevationOf(from, to);
      const time = timeOf(from, to);
      const segment = nextSegment(last);
      last = at;
      visit(
        latitude,
        longitude,
        elevation < 0 ? Number.NaN : decimalAt(xml, elevation),
        time < 0 ? Number.NaN : readInstant(time, xml.indexOf('<', time)),
        from,
        to,
        segment >= 0 && segment < at,
      );
    }
    at = xml.indexOf(pointTag, to);
  }
}

/** Where a visited point begins and ends in the text, including its tags. */
export const pointSpan = (xml: string, from: number, to: number): [start: number, end: number] => [
  xml.lastIndexOf('<', from - 1),
  xml[from - 2] === '/' ? from : xml.indexOf('>', to) + 1,
];

/**
 * Returns a function that finds the next `wanted` text. `from` may only grow between calls. What a file lacks is
 * searched for once, not from each point to the end.
 */
function finder(xml: string, wanted: string): (from: number) => number {
  let found = -2;
  return (from) => {
    if (found !== -1 && found < from) found = xml.indexOf(wanted, from);
    return found;
  };
}

/** Returns a function that finds where an element's text begins inside a point; -1 if it isn't there. */
function elementFinder(xml: string, name: string): (from: number, to: number) => number {
  const tag = `<${name}`;
  const next = finder(xml, tag);
  return (from, to) => {
    for (let at = next(from); at >= 0 && at < to; at = next(at + 1)) {
      const after = xml.charCodeAt(at + tag.length);
      if (after === 62) return at + tag.length + 1;
      // The tag has attributes. Otherwise it is another element whose name only begins the same.
      if (after <= 32) return xml.indexOf('>', at) + 1;
    }
    return -1;
  };
}

/** NaN if the attribute is missing or isn't a number. */
function attributeNumber(tag: string, name: string): number {
  let at = tag.indexOf(name) + name.length;
  if (at < name.length) return Number.NaN;
  while (tag.charCodeAt(at) <= 32) at++;
  if (tag[at++] !== '=') return Number.NaN;
  while (tag.charCodeAt(at) <= 32) at++;
  return tag[at] === '"' || tag[at] === "'" ? decimalAt(tag, at + 1) : Number.NaN;
}
