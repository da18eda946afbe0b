import { type MapProviderKey, TRACK_COLOR } from '../../app/map/mapProvider.ts';
import { buildMapPage, pageTiles } from './mapPageKit.ts';
import type { TrackPageSettings } from './page/trackPage.ts';
import script from './page/trackPage.ts?page';

/** The document that shows an activity's track and its replay. */
export function buildActivityMapHtml(provider: MapProviderKey, isDark: boolean): string {
  const settings: TrackPageSettings = { tiles: pageTiles(), provider, trackColor: TRACK_COLOR };
  return buildMapPage({ script, isDark, settings });
}
