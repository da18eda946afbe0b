import type { Coords, Map as LeafletMap, TileErrorEvent, TileEvent, TileLayer } from 'leaflet';
import { postToApp } from '../../phone/pageMessages.ts';
import { neighbouringTiles } from '../neighbouringTiles.ts';
import { TILE_SIZE, tileColumn } from '../projection.ts';
import { L } from './pageHead.ts';

/** A provider's tiles as a page draws them. Addresses are templates with {z}, {x} and {y}. */
export interface PageTiles {
  key: string;
  label: string;
  maxZoom: number;
  attribution: string;
  cached: string;
  remote: string;
}

/** Settings of a page that lets people choose the provider. */
export interface TileSettings {
  tiles: PageTiles[];
  provider: string;
}

/**
 * Draws tiles from the cache. A missing tile is requested from its server once, and then drawn from neighbouring zooms.
 */
export function tileLayer({ cached, remote, maxZoom, attribution }: PageTiles): TileLayer {
  // By default, the library loads no tiles on phones until a move has ended.
  const layer = L.tileLayer(cached, { maxZoom, attribution, updateWhenIdle: false });
  layer.on('tileerror', ({ tile, coords }: TileErrorEvent) => {
    const image = tile as HTMLImageElement;
    const { asked } = image.dataset;
    if (asked === 'all') return;
    image.dataset.asked = asked ? 'all' : 'server';
    if (asked) drawFromNeighbours(image, cached, coords);
    else image.src = L.Util.template(remote, { ...coords, x: tileColumn(coords.x, coords.z) });
  });
  // A tile that is no longer shown must not hold up the others.
  layer.on('tileunload', ({ tile }: TileEvent) => {
    (tile as HTMLImageElement).src = L.Util.emptyImageUrl;
  });
  return layer;
}

/** Without a network, an enlarged or reduced map is better than none. */
async function drawFromNeighbours(tile: HTMLImageElement, cached: string, coords: Coords): Promise<void> {
  for (const tiles of neighbouringTiles(coords)) {
    const loaded = await Promise.all(
      tiles.map(async (part) => ({ ...part, image: await loadImage(L.Util.template(cached, part)) })),
    );
    if (!tile.isConnected) return;
    if (!loaded.some(({ image }) => image)) continue;
    const canvas = document.createElement('canvas');
    canvas.width = canvas.height = TILE_SIZE;
    const picture = canvas.getContext('2d')!;
    for (const { image, left, top, size } of loaded) {
      if (image)
        picture.drawImage(image, left * TILE_SIZE, top * TILE_SIZE, size * TILE_SIZE, size * TILE_SIZE);
    }
    tile.src = canvas.toDataURL();
    return;
  }
}

const loadImage = (address: string) =>
  new Promise<HTMLImageElement | null>((resolve) => {
    const image = new Image();
    image.onload = () => resolve(image);
    image.onerror = () => resolve(null);
    image.src = address;
  });

/**
 * Adds the chosen provider's tiles to the map, with a switcher that reports another choice to the app. Set the map's
 * view first, or else its first layer would be reported as a choice.
 */
export function addTileLayers(map: LeafletMap, { tiles: all, provider: chosen }: TileSettings): void {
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
