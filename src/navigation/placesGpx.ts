import { escaped, GPX_HEAD, position } from '../library/formats/gpxText.ts';
import type { GpxWaypoint } from './gpxRoute.ts';

/** A GPX text with only these places, one per line. */
export const placesGpx = (places: readonly GpxWaypoint[]): string =>
  [
    ...GPX_HEAD,
    ...places.map(({ lat, lon, name }) => `  <wpt ${position(lat, lon)}><name>${escaped(name)}</name></wpt>`),
    '</gpx>',
  ].join('\n');
