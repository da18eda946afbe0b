import { useEffect } from 'react';
import { createStore, useStore } from '../base/store.ts';
import { oneOf, preference } from '../phone/preferences.ts';
import { serviceAddress } from '../phone/serviceAddresses.ts';

export type MapProviderKey = 'ign' | 'osm' | 'cyclosm';

/** Also the names of the layers in the map pages, so they differ from each other. */
export const MAP_PROVIDER_LABELS: Record<MapProviderKey, string> = {
  ign: 'IGN (France)',
  osm: 'OpenStreetMap',
  cyclosm: 'CyclOSM',
};

export const isMapProvider = (value: unknown): value is MapProviderKey =>
  typeof value === 'string' && Object.hasOwn(MAP_PROVIDER_LABELS, value);

/** Edge of a tile in world pixels. */
export const TILE_SIZE = 256;

/** Colour of drawn tracks and of the markers on maps. */
export const TRACK_COLOR = '#B8283A';

const mapProvider = preference<MapProviderKey>('corvell:mapProvider', oneOf('ign', 'osm', 'cyclosm'), 'ign');

/** What was last read or chosen; none at first: a map that began with a guess would ask for its tiles in vain. */
const known = createStore<{ provider: MapProviderKey | null }>({ provider: null });

export const knownMapProvider = (): MapProviderKey | null => known.get().provider;

export async function getMapProvider(): Promise<MapProviderKey> {
  const provider = await mapProvider.get();
  known.set({ provider });
  return provider;
}

export function setMapProvider(provider: MapProviderKey): Promise<void> {
  known.set({ provider });
  return mapProvider.keep(provider);
}

/** None until it is read. */
export function useMapProvider(): MapProviderKey | null {
  const provider = useStore(known, (state) => state.provider);
  useEffect(() => {
    if (!provider) getMapProvider();
  }, [provider]);
  return provider;
}

const IGN_TILE =
  'SERVICE=WMTS&REQUEST=GetTile&VERSION=1.0.0&LAYER=GEOGRAPHICALGRIDSYSTEMS.PLANIGNV2&STYLE=normal' +
  '&FORMAT=image/png&TILEMATRIXSET=PM';

/** A tile's numbers; or names in braces, for the pattern of all addresses. */
type TilePlace = [z: number, x: number, y: number] | [z: '{z}', x: '{x}', y: '{y}'];

export function tileUrl(provider: MapProviderKey, ...[z, x, y]: TilePlace): string {
  if (provider === 'ign') {
    return `${serviceAddress('tilesIgn')}/wmts?${IGN_TILE}&TILEMATRIX=${z}&TILEROW=${y}&TILECOL=${x}`;
  }
  if (provider === 'osm') return `${serviceAddress('tilesOsm')}/${z}/${x}/${y}.png`;
  return `${serviceAddress('tilesCyclosm')}/cyclosm/${z}/${x}/${y}.png`;
}

/** Whom the provider's licence wants named wherever its tiles show. */
export const tileAttribution = (provider: MapProviderKey): string =>
  ({
    ign: '© IGN',
    osm: '© OpenStreetMap contributors',
    cyclosm: '© OpenStreetMap contributors · CyclOSM',
  })[provider];
