import type { Map as LeafletMap, TileErrorEvent, TileEvent, TileLayer } from 'leaflet';
import { postToApp } from '../../phone/pageMessages.ts';
import { tileColumn } from '../projection.ts';
import { L } from './pageHead.ts';

/** A provider's tiles as a page draws them; addresses are templates with {z}, {x} and {y}. */
export interface PageTiles {
  key: string;
  label: string;
  maxZoom: number;
  attribution: string;
  cached: string;
  remote: string;
}

/** Draws tiles from the cache; one that isn't there is asked of its server, once. */
export function tileLayer({ cached, remote, maxZoom, attribution }: PageTiles): TileLayer {
  // The library's own choice for phones is to ask for none before a move has ended.
  const layer = L.tileLayer(cached, { maxZoom, attribution, updateWhenIdle: false });
  layer.on('tileerror', ({ tile, coords }: TileErrorEvent) => {
    const image = tile as HTMLImageElement;
    if (image.dataset.asked) return;
    image.dataset.asked = '1';
    image.src = L.Util.template(remote, { ...coords, x: tileColumn(coords.x, coords.z) });
  });
  // A tile that is no longer shown must not hold up the others.
  layer.on('tileunload', ({ tile }: TileEvent) => {
    (tile as HTMLImageElement).src = L.Util.emptyImageUrl;
  });
  return layer;
}

/**
 * Puts the chosen provider's tiles on the map, with a switcher that tells the app of another choice. The map
 * needs a view before: else its first layer would be reported as a choice.
 */
export function addTileLayers(map: LeafletMap, all: PageTiles[], chosen: string): void {
  const layers = new Map(all.map((tiles) => [tiles.label, tileLayer(tiles)]));
  const shown = all.find((tiles) => tiles.key === chosen) ?? all[0]!;
  layers.get(shown.label)!.addTo(map);
  L.control
    .layers(Object.fromEntries(layers), undefined, { position: 'topright', collapsed: false })
    .addTo(map);
  map.on('baselayerchange', ({ name }) => {
    const provider = all.find((tiles) => tiles.label === name)?.key;
    if (provider) postToApp({ type: 'MAP_PROVIDER_CHANGE', provider });
  });
}
