import { useEffect } from 'react';
import { either } from '../base/language.ts';
import { createStore, useStore } from '../base/store.ts';
import { perPhone } from '../phone/phone.ts';
import { oneOf, preference } from '../phone/preferences.ts';
import { isOwnService, serviceAddress, type TileService } from '../phone/serviceAddresses.ts';

interface MapProvider {
  /** Shown on the maps' own switchers. Must be unique. */
  label: string;
  /** Shown in Settings, where there is room to say what the map is good for. */
  longLabel: string;
  service: TileService;
  /** A tile's address at the service. */
  tile(z: TileNumber, x: TileNumber, y: TileNumber): string;
  maxZoom: number;
  /** The credit that the licence demands wherever tiles are shown. */
  attribution: string;
  /**
   * Whether the service's terms allow downloads of whole areas. The others block an app that does so, for all its
   * users.
   */
  allowsDownloads?: boolean;
  /** Whether the map shows only one country in detail. */
  isRegional?: boolean;
  /** Shown among the credits in Settings. */
  credit?: { name: string; url: string; description: string };
}

/** A number, or its name in braces for an address template. */
type TileNumber = number | '{z}' | '{x}' | '{y}';

const IGN_TILE =
  '/wmts?SERVICE=WMTS&REQUEST=GetTile&VERSION=1.0.0&LAYER=GEOGRAPHICALGRIDSYSTEMS.PLANIGNV2&STYLE=normal' +
  '&FORMAT=image/png&TILEMATRIXSET=PM_0_19';

/** All providers, in the order of the switchers. The first is used until the user chooses. */
const PROVIDERS = {
  ign: {
    label: 'IGN (France)',
    longLabel: 'IGN (France)',
    service: 'tilesIgn',
    tile: (z, x, y) => `${IGN_TILE}&TILEMATRIX=${z}&TILEROW=${y}&TILECOL=${x}`,
    maxZoom: 18,
    attribution: '© IGN Géoplateforme',
    allowsDownloads: true,
    isRegional: true,
    credit: {
      name: 'IGN Géoplateforme',
      url: 'https://geoservices.ign.fr',
      description: either('Topographic maps of France.', 'Cartes topographiques de la France.'),
    },
  },
  osm: {
    label: 'OpenStreetMap',
    longLabel: 'OpenStreetMap (standard)',
    service: 'tilesOsm',
    tile: (z, x, y) => `/${z}/${x}/${y}.png`,
    maxZoom: 19,
    attribution: '© OpenStreetMap contributors',
  },
  cyclosm: {
    label: 'CyclOSM',
    longLabel: either('CyclOSM (cycling-focused)', 'CyclOSM (pensée pour le vélo)'),
    service: 'tilesCyclosm',
    tile: (z, x, y) => `/cyclosm/${z}/${x}/${y}.png`,
    maxZoom: 20,
    attribution: '© OpenStreetMap contributors, CyclOSM',
    credit: {
      name: 'CyclOSM',
      url: 'https://www.cyclosm.org',
      description: either('The cycling map.', 'La carte cyclable.'),
    },
  },
} satisfies Record<string, MapProvider>;

export type MapProviderKey = keyof typeof PROVIDERS;

export const MAP_PROVIDER_KEYS = Object.keys(PROVIDERS) as MapProviderKey[];
export const DEFAULT_MAP_PROVIDER = MAP_PROVIDER_KEYS[0]!;

export const mapProviderOf = (key: MapProviderKey): MapProvider => PROVIDERS[key];

export const isMapProvider = (value: unknown): value is MapProviderKey =>
  typeof value === 'string' && Object.hasOwn(PROVIDERS, value);

export const mayDownload = (key: MapProviderKey): boolean =>
  mapProviderOf(key).allowsDownloads || isOwnService(mapProviderOf(key).service);

const mapProvider = preference('corvell:mapProvider', oneOf(...MAP_PROVIDER_KEYS), DEFAULT_MAP_PROVIDER);

/**
 * The provider that was last read or chosen; null at first. A map that started with a guess would request tiles in
 * vain.
 */
const known = perPhone(() => createStore<{ provider: MapProviderKey | null }>({ provider: null }));

export const knownMapProvider = (): MapProviderKey | null => known().get().provider;

export async function getMapProvider(): Promise<MapProviderKey> {
  const provider = await mapProvider.get();
  known().set({ provider });
  return provider;
}

export function setMapProvider(provider: MapProviderKey): Promise<void> {
  known().set({ provider });
  return mapProvider.keep(provider);
}

/** Null until it has been read. */
export function useMapProvider(): MapProviderKey | null {
  const provider = useStore(known(), (state) => state.provider);
  useEffect(() => {
    if (!provider) getMapProvider();
  }, [provider]);
  return provider;
}

export function tileUrl(provider: MapProviderKey, z: TileNumber, x: TileNumber, y: TileNumber): string {
  const { service, tile } = mapProviderOf(provider);
  return serviceAddress(service) + tile(z, x, y);
}
