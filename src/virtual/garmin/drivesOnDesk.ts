import type { DeskContent } from '../deskContents.ts';
import type { HandheldFiles } from './handheldFiles.ts';

/** The desk draws the way, not each step of it. */
const MOST_POINTS = 300;

/** What is in each file of a handheld's drive, in the order of the folders. */
export const drivesOnDesk = (drive: string, files: HandheldFiles): DeskContent[] =>
  [...files].map(([path, read]): DeskContent => {
    const title = `${drive}${path}`;
    const content = read();
    if (typeof content !== 'string') return { kind: 'app', title, about: 'Recorded as a FIT file' };
    const points = [...content.matchAll(/<(?:trkpt|rtept) lat="([^"]+)" lon="([^"]+)"/g)];
    const places = content.split('<wpt ').length - 1;
    if (!points.length) return { kind: 'app', title, about: `${places} place${places === 1 ? '' : 's'}` };
    const every = Math.ceil(points.length / MOST_POINTS);
    const line = points
      .filter((_, i) => i % every === 0)
      .map(([, lat, lon]) => ({ lat: Number(lat), lon: Number(lon) }));
    return { kind: 'route', title, line };
  });
