import { boundsOf, type Place } from '../../base/geodesy.ts';
import { createQueue } from '../../base/runs.ts';
import { isMapProvider, type MapProviderKey } from '../../maps/mapProvider.ts';
import {
  AREA_MARGIN,
  clearTileCache,
  deleteTiles,
  downloadRegion,
  regionTest,
  regionTiles,
  TILE_BYTES_ESTIMATE,
  type TileProgress,
  tileKey,
} from '../../maps/tileCache.ts';
import { isRecord } from '../../phone/answers.ts';
import { perPhone, phone } from '../../phone/phone.ts';
import { listOf, preference } from '../../phone/preferences.ts';
import type { MapBounds } from '../panel/mapHooks.ts';
import { troubleText } from './downloadWords.ts';

/** What decides which tiles an area has. */
export interface Area {
  provider: MapProviderKey;
  bbox: MapBounds;
  zooms: number[];
}

/** An area whose tiles were downloaded to be there without a network. */
export interface OfflineRegion extends Area {
  id: string;
  name: string;
  tileCount: number;
  /** Estimated. */
  bytes: number;
  /** Milliseconds. */
  savedAt: number;
}

const isNumber = (value: unknown): value is number => Number.isFinite(value);

/** Damaged ones are left out: one would keep the whole list from being drawn. */
const isRegion = (value: unknown): value is OfflineRegion =>
  isRecord(value) &&
  typeof value.id === 'string' &&
  typeof value.name === 'string' &&
  isMapProvider(value.provider) &&
  Array.isArray(value.zooms) &&
  value.zooms.every(isNumber) &&
  isRecord(value.bbox) &&
  [value.bbox.minLat, value.bbox.minLon, value.bbox.maxLat, value.bbox.maxLon].every(isNumber) &&
  isNumber(value.bytes) &&
  isNumber(value.tileCount);

const stored = preference<OfflineRegion[]>('talvor:offlineRegions', listOf(isRegion), []);

/** Newest first. */
export const listRegions = (): Promise<OfflineRegion[]> => stored.get();

/** With a place halfway, since from each one to the next the shorter way around the world counts. */
export function bboxCorners({ minLat, minLon, maxLat, maxLon }: MapBounds): Place[] {
  const east = Math.min(maxLon, minLon + 360);
  return [
    { lat: minLat, lon: minLon },
    { lat: minLat, lon: (minLon + east) / 2 },
    { lat: maxLat, lon: east },
  ];
}

/** The other way round: what a track needs, with some of the map around it. */
export function bboxAround(places: readonly Place[]): MapBounds {
  const { south, north, west, east } = boundsOf(places);
  return {
    minLat: south - AREA_MARGIN,
    minLon: west - AREA_MARGIN,
    maxLat: north + AREA_MARGIN,
    maxLon: east + AREA_MARGIN,
  };
}

const isSameArea = (a: Area, b: Area): boolean =>
  a.provider === b.provider &&
  a.zooms.join() === b.zooms.join() &&
  (Object.keys(a.bbox) as (keyof MapBounds)[]).every((side) => a.bbox[side] === b.bbox[side]);

/** Changes of the list run one after the other, or one of them would be lost. */
const inTurn = perPhone(createQueue);

const addRegion = (region: Omit<OfflineRegion, 'id' | 'savedAt'>): Promise<OfflineRegion> =>
  inTurn()(async () => {
    const savedAt = phone().clock.now();
    const added = { ...region, id: `${savedAt}_${Math.random().toString(36).slice(2, 8)}`, savedAt };
    // Whoever downloads an area again completes it.
    await stored.change((regions) => [added, ...regions.filter((one) => !isSameArea(one, region))]);
    return added;
  });

/** Areas whose download is under way: they need their tiles already. */
const downloading = perPhone(() => new Set<Area>());

/** Removes the region and those of its tiles that no other one needs; answers how many tiles went. */
export const deleteRegion = (id: string): Promise<number> =>
  inTurn()(async () => {
    const regions = await listRegions();
    const region = regions.find((one) => one.id === id);
    if (!region) return 0;
    const rest = regions.filter((one) => one !== region);
    const sharers = [...rest, ...downloading()].filter(({ provider }) => provider === region.provider);
    const areNeeded = sharers.map(({ bbox, zooms }) => regionTest(bboxCorners(bbox), zooms, 0));
    const tiles = regionTiles(bboxCorners(region.bbox), region.zooms, 0);
    const keep = tiles.filter((tile) => areNeeded.some((isNeeded) => isNeeded(tile)));
    const deleted = await deleteTiles(region.provider, tiles, new Set(keep.map(tileKey)));
    await stored.change((all) => all.filter((one) => one.id !== id));
    return deleted;
  });

/** With their list, which would promise what is gone. */
export const deleteOfflineMaps = (): Promise<void> =>
  inTurn()(async () => {
    await clearTileCache();
    await stored.change(() => []);
  });

/**
 * Fetches the area's tiles and puts it on the list, also when some of them failed. Its name is asked for once they are
 * there. Rejects when nothing could be saved.
 */
export async function downloadArea(
  area: Area,
  nameOf: () => string | Promise<string>,
  onProgress: (progress: TileProgress) => void,
): Promise<TileProgress> {
  downloading().add(area);
  try {
    // A deletion under way doesn't know of this area yet.
    await inTurn()(async () => {});
    const { provider, bbox, zooms } = area;
    const progress = await downloadRegion(provider, bboxCorners(bbox), zooms, onProgress, 0);
    const tileCount = progress.done - progress.failed;
    if (!tileCount && progress.trouble) throw new Error(troubleText(provider, progress.trouble));
    await addRegion({ ...area, name: await nameOf(), tileCount, bytes: tileCount * TILE_BYTES_ESTIMATE });
    return progress;
  } finally {
    downloading().delete(area);
  }
}
