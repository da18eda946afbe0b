import { buildMapPage, pageTiles } from '../../maps/mapPageKit.ts';
import type { MapProviderKey } from '../../maps/mapProvider.ts';
import type { AreaPageSettings } from '../map/page/areaPage.ts';
import script from '../map/page/areaPage.ts?page';

/** How far inside the map the frame lies, as a share of its size. */
export const INSET = 0.08;

/** The document in which an area is framed. */
export function buildAreaMapHtml(provider: MapProviderKey, isDark: boolean): string {
  const tiles = pageTiles().map((one) => ({
    ...one,
    maxZoom: 19,
    attribution: '© OpenStreetMap contributors',
  }));
  const settings: AreaPageSettings = { tiles, provider, inset: INSET };
  return buildMapPage({ script, settings, isDark, overlay: '<div class="frame"></div>' });
}
