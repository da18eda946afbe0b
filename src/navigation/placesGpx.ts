import { escaped, GPX_HEAD, position } from '../library/formats/gpxText.ts';
import type { GpxWaypoint } from './gpxRoute.ts';

/** Places alone, one a line. */
export const placesGpx = (places: readonly GpxWaypoint[]): string =>
  [
    ...GPX_HEAD,
    ...places.map(({ lat, lon, name }) => `  <wpt ${position(lat, lon)}><name>${escaped(name)}</name></wpt>`),
    '</gpx>',
  ].join('\n');
