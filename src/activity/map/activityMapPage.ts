import { type MapProviderKey, TRACK_COLOR } from '../../app/map/mapProvider.ts';
import { buildMapPage, pageTiles } from './mapPageKit.ts';
import script from './page/trackPage.ts?page';

/** The document that shows an activity's track and its replay. */
export const buildActivityMapHtml = (provider: MapProviderKey, isDark: boolean): string =>
  buildMapPage({ script, isDark, settings: { tiles: pageTiles(), provider, trackColor: TRACK_COLOR } });
