import leafletStyle from 'leaflet/dist/leaflet.css?raw';
import leafletScript from 'leaflet/dist/leaflet.js?raw';
import { MAP_PROVIDER_LABELS, type MapProviderKey, tileUrl } from './mapProvider.ts';
import mapStyle from './page/map.css?raw';
import type { PageTiles } from './page/tileLayers.ts';
import { TILE_CACHE_DIR_URI } from './tileCache.ts';

/** In the order of the layer switcher. */
const PROVIDERS: { key: MapProviderKey; maxZoom: number; attribution: string }[] = [
  { key: 'ign', maxZoom: 18, attribution: '© IGN Géoplateforme' },
  { key: 'osm', maxZoom: 19, attribution: '© OpenStreetMap contributors' },
  { key: 'cyclosm', maxZoom: 20, attribution: '© OpenStreetMap contributors, CyclOSM' },
];

/** Each provider's tiles, from the cache and from its server. */
export const pageTiles = (): PageTiles[] =>
  PROVIDERS.map((provider) => ({
    ...provider,
    label: MAP_PROVIDER_LABELS[provider.key],
    cached: `${TILE_CACHE_DIR_URI}/${provider.key}/{z}/{x}/{y}.png`,
    remote: tileUrl(provider.key, '{z}', '{x}', '{y}'),
  }));

/** The map library, as the text of a script; it has to run before a page's own. */
export const MAP_LIB_INJECT_JS = leafletScript
  .replace(/\/\/# sourceMappingURL=.*/, '')
  // A closing tag inside the script would end its element.
  .replaceAll('</script', '<\\/script');

export const MAP_LIB_STYLE_TAG = `<style>${leafletStyle}${mapStyle}</style>`;

interface MapPage {
  /** A page script from `./page`, which finds the map library in `window.L`. */
  script: string;
  /** What that script reads with `pageSettings`. */
  settings: object;
  isDark: boolean;
  /** Markup over the map. */
  overlay?: string;
}

/** A document that is all map, in the element "map". */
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
