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

/** What determines the tiles of an area. */
export interface Area {
  provider: MapProviderKey;
  bbox: MapBounds;
  zooms: number[];
}

/** An area that was downloaded for use without a network. */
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

/** Damaged entries are left out, because one would keep the whole list from being shown. */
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

/** The corners, with a point between them: from one point to the next, the shorter way around the world counts. */
export function bboxCorners({ minLat, minLon, maxLat, maxLon }: MapBounds): Place[] {
  const east = Math.min(maxLon, minLon + 360);
  return [
    { lat: minLat, lon: minLon },
    { lat: minLat, lon: (minLon + east) / 2 },
    { lat: maxLat, lon: east },
  ];
}

/** The reverse: the box around a track, with some margin. */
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

/** Changes of the list run one after the other, so that none is lost. */
const inTurn = perPhone(createQueue);

const addRegion = (region: Omit<OfflineRegion, 'id' | 'savedAt'>): Promise<OfflineRegion> =>
  inTurn()(async () => {
    const savedAt = phone().clock.now();
    const added = { ...region, id: `${savedAt}_${Math.random().toString(36).slice(2, 8)}`, savedAt };
    // Downloading an area again completes the old one.
    await stored.change((regions) => [added, ...regions.filter((one) => !isSameArea(one, region))]);
    return added;
  });

/** Areas that are being downloaded. They already need their tiles. */
const downloading = perPhone(() => new Set<Area>());

/** Removes the region, and its tiles that no other region needs. Returns the number of deleted tiles. */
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

/** Also clears the list, which would otherwise promise maps that are gone. */
export const deleteOfflineMaps = (): Promise<void> =>
  inTurn()(async () => {
    await clearTileCache();
    await stored.change(() => []);
  });

/**
 * Fetches the area's tiles and adds it to the list, even when some of them failed. Asks for its name after the
 * download. Rejects when nothing could be saved.
 */
export async function downloadArea(
  area: Area,
  nameOf: () => string | Promise<string>,
  onProgress: (progress: TileProgress) => void,
): Promise<TileProgress> {
  downloading().add(area);
  try {
    // Waits for a deletion that started before, which doesn't know about this area.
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
