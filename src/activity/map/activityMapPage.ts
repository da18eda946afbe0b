import { buildMapPage, pageTiles } from '../../maps/mapPageKit.ts';
import { type MapProviderKey, TRACK_COLOR } from '../../maps/mapProvider.ts';
import type { TrackPageSettings } from './page/trackPage.ts';
import script from './page/trackPage.ts?page';

/** The document that shows an activity's track and its replay. */
export function buildActivityMapHtml(provider: MapProviderKey, isDark: boolean): string {
  const settings: TrackPageSettings = { tiles: pageTiles(), provider, trackColor: TRACK_COLOR };
  return buildMapPage({ script, isDark, settings });
}
