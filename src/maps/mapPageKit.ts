import leafletStyle from 'leaflet/dist/leaflet.css?raw';
import leafletScript from 'leaflet/dist/leaflet.js?raw';
import { MAP_PROVIDER_KEYS, type MapProviderKey, mapProviderOf, tileUrl } from './mapProvider.ts';
import mapStyle from './page/map.css?raw';
import type { PageTiles } from './page/tileLayers.ts';
import { TILE_CACHE_DIR_URI } from './tileCache.ts';

/** Each provider's tiles, with their addresses in the cache and on its server. */
export const pageTiles = (): PageTiles[] => MAP_PROVIDER_KEYS.map(pageTilesOf);

export function pageTilesOf(key: MapProviderKey): PageTiles {
  const { label, maxZoom, attribution } = mapProviderOf(key);
  return {
    key,
    label,
    maxZoom,
    attribution,
    cached: `${TILE_CACHE_DIR_URI}/${key}/{z}/{x}/{y}.png`,
    remote: tileUrl(key, '{z}', '{x}', '{y}'),
  };
}

/** The map library as script text. It has to run before the page's own script. */
const MAP_LIB_INJECT_JS = leafletScript
  .replace(/\/\/# sourceMappingURL=.*/, '')
  // A closing tag inside the script would end the script element.
  .replaceAll('</script', '<\\/script');

const MAP_LIB_STYLE_TAG = `<style>${leafletStyle}${mapStyle}</style>`;

interface MapPage {
  /** A page script from `./page`, which finds the map library in `window.L`. */
  script: string;
  /** What that script reads with `pageSettings`. */
  settings: object;
  isDark: boolean;
  /** Markup that is shown over the map. */
  overlay?: string;
}

/** Builds a document that consists of a map, in the element "map". */
export const buildMapPage = ({ script, settings, isDark, overlay = '' }: MapPage): string => `<!doctype html>
<html${isDark ? ' class="dark"' : ''}>
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1, user-scalable=no">
${MAP_LIB_STYLE_TAG}
<script>${MAP_LIB_INJECT_JS}</script>
</head>
<body>
<div id="map"></div>${overlay}
<script>window.settings=${JSON.stringify(settings).replaceAll('<', '\\u003c')};${script}</script>
</body>
</html>`;
