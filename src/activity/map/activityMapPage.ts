import { buildMapPage, pageTiles } from '../../maps/mapPageKit.ts';
import type { MapProviderKey } from '../../maps/mapProvider.ts';
import type { TileSettings } from '../../maps/page/tileLayers.ts';
import script from './page/trackPage.ts?page';

/** The document that shows an activity's track and its replay. */
export function buildActivityMapHtml(provider: MapProviderKey, isDark: boolean): string {
  const settings: TileSettings = { tiles: pageTiles(), provider };
  return buildMapPage({ script, isDark, settings });
}
