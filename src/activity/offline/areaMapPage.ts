import type { Place } from '../../base/geodesy.ts';
import { buildMapPage, pageTiles } from '../../maps/mapPageKit.ts';
import { MAP_PROVIDER_KEYS, type MapProviderKey, mayDownload } from '../../maps/mapProvider.ts';
import type { AreaPageSettings } from '../map/page/areaPage.ts';
import script from '../map/page/areaPage.ts?page';

/** The distance of the frame from the map's edges, as a share of its size. */
export const INSET = 0.08;

/** What the map shows first. */
export interface AreaStart {
  provider: MapProviderKey;
  track: readonly Place[];
}

/** The document on which an area is framed. */
export function buildAreaMapHtml({ provider, track }: AreaStart, isDark: boolean): string {
  const places = track.map(({ lat, lon }): [number, number] => [lat, lon]);
  const framed = MAP_PROVIDER_KEYS.filter(mayDownload);
  const settings: AreaPageSettings = { tiles: pageTiles(), provider, framed, inset: INSET, places };
  return buildMapPage({ script, settings, isDark, overlay: '<div class="frame"></div>' });
}
