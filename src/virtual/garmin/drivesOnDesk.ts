import type { DeskContent } from '../deskContents.ts';
import type { HandheldModel } from './handheldContents.ts';
import type { HandheldFiles } from './handheldFiles.ts';

/** The desk draws the route roughly, not every point of it. */
const MOST_DRAWN = 300;
/** The limit for a route that leads straight from point to point. */
const ROUTE_POINTS = 250;

/** What the device shows of each file on a drive. It cuts off content that is too long. */
export const drivesOnDesk = (drive: string, files: HandheldFiles, model: HandheldModel): DeskContent[] =>
  [...files].map(([path, read]): DeskContent => {
    const content = read();
    const title = `${drive}${path}`;
    return typeof content === 'string'
      ? gpxOnDesk(title, content, model)
      : { kind: 'app', title, about: 'Recorded as a FIT file' };
  });

function gpxOnDesk(title: string, gpx: string, { trackPoints, places }: HandheldModel): DeskContent {
  const ways = gpx.split(/<(?=(?:trk|rte)[\s>])/).slice(1);
  if (!ways.length) {
    const count = gpx.split('<wpt ').length - 1;
    return { kind: 'app', title, about: `${shownOf(count, places)} POI${count === 1 ? '' : 's'}` };
  }
  const shown = ways.map((way) => {
    const most = way.startsWith('rte') ? ROUTE_POINTS : trackPoints;
    const points = way.match(/<(?:trkpt|rtept)\s[^>]*/g) ?? [];
    const about = [
      !/^(?:trk|rte)[^>]*>\s*<name>[^<]/.test(way) && 'no name',
      points.length > most && `${shownOf(points.length, most)} points`,
    ];
    const line = points
      .slice(0, most)
      .map((point) => ({ lat: degreesIn(point, 'lat'), lon: degreesIn(point, 'lon') }));
    return { line, about: about.filter(Boolean) };
  });
  const notes = new Set(shown.flatMap(({ about }) => about));
  const line = shown.flatMap((way) => way.line);
  const every = Math.ceil(line.length / MOST_DRAWN);
  return {
    kind: 'route',
    title: [title, ...notes].join(', '),
    line: line.filter((_, i) => i % every === 0),
  };
}

const degreesIn = (tag: string, name: string): number =>
  Number(new RegExp(`\\s${name}\\s*=\\s*["']([^"']*)`).exec(tag)?.[1]);

const shownOf = (count: number, most: number): string =>
  count > most ? `the first ${most} of ${count}` : String(count);
