import { clamp } from '../base/figures.ts';
import { boundsOf, type Place } from '../base/geodesy.ts';
import { sumOf } from '../base/lists.ts';
import { caches } from '../phone/fileStore.ts';
import { STORAGE_FULL } from '../phone/files.ts';
import { httpWithin } from '../phone/httpWithin.ts';
import { codeOf } from '../phone/nativeModules.ts';
import { phone } from '../phone/phone.ts';
import { agentWithContact } from '../phone/serviceAddresses.ts';
import { isPicture, PICTURE_HEAD } from './isPicture.ts';
import { type MapProviderKey, tileUrl } from './mapProvider.ts';
import { mapX, mapY, tileColumn } from './projection.ts';

/** The estimated size of one tile, for showing the size of a download in megabytes. */
export const TILE_BYTES_ESTIMATE = 15_000;

/** Has one folder for each provider, zoom and column. Each tile is a picture named after its row. */
const CACHE_FOLDER = `${caches}/maptiles`;

/** The address at which map pages find the tiles. */
export const TILE_CACHE_DIR_URI = `file://${CACHE_FOLDER}`;

const WORKERS = 6;

/** A service counts as dead when it has sent nothing for this long, or this many answers without a picture. */
const SILENCE_MS = 8000;
const MOST_IN_VAIN = 6;

/** Degrees added around the points of an area. */
export const AREA_MARGIN = 0.02;

export interface TileCoord {
  z: number;
  x: number;
  y: number;
}

export interface TileProgress {
  /** Includes the failed ones. */
  done: number;
  total: number;
  failed: number;
  /** The device is full, so the remaining tiles aren't tried. */
  isFull?: boolean;
  /** Why the service doesn't answer. The remaining tiles aren't tried then either. */
  trouble?: unknown;
}

/** The tiles of an area at one zoom. */
interface TileBlock {
  z: number;
  left: number;
  right: number;
  top: number;
  bottom: number;
}

export const tileKey = ({ z, x, y }: TileCoord): string => `${z}/${x}/${y}`;

const pathOf = (provider: MapProviderKey, tile: TileCoord): string =>
  `${CACHE_FOLDER}/${provider}/${tileKey(tile)}.png`;

/** Only pictures count, because earlier versions kept any answer. */
const isKept = (path: string): Promise<boolean> =>
  phone()
    .files.readPart(path, PICTURE_HEAD)
    .then(isPicture, () => false);

/** Error code for a tile that the service doesn't have. */
const NO_TILE = 'NO_TILE';

/** Fetches the tile if it is missing. Returns whether it did. */
async function ensureTileCached(provider: MapProviderKey, tile: TileCoord): Promise<boolean> {
  const path = pathOf(provider, tile);
  if (await isKept(path)) return false;
  const response = await httpWithin(SILENCE_MS, {
    url: tileUrl(provider, tile.z, tile.x, tile.y),
    headers: { 'User-Agent': agentWithContact('dravik/2.0') },
  });
  const name = `tile ${provider} ${tileKey(tile)}`;
  if (response.status !== 200) {
    const code = response.status === 404 ? NO_TILE : undefined;
    throw Object.assign(new Error(`${name}: HTTP ${response.status}`), { code });
  }
  const content = await response.bytes();
  // A public network's sign-in page answers at any address.
  if (!isPicture(content)) throw new Error(`${name}: not a picture`);
  await phone().files.writeBytes(path, content);
  return true;
}

export const regionTiles = (
  points: readonly Place[],
  zooms: readonly number[],
  margin = AREA_MARGIN,
): TileCoord[] => [...tilesOf(blocksOf(points, zooms, margin))];

/** Counts the tiles without listing them: a wide view has millions. */
export const countRegionTiles = (
  points: readonly Place[],
  zooms: readonly number[],
  margin = AREA_MARGIN,
): number => countTiles(blocksOf(points, zooms, margin));

/** Fetches the missing tiles. A single failure is counted and doesn't stop the others; a dead service does. */
export async function downloadRegion(
  provider: MapProviderKey,
  points: readonly Place[],
  zooms: readonly number[],
  onProgress?: (progress: TileProgress) => void,
  margin = AREA_MARGIN,
): Promise<TileProgress> {
  const blocks = blocksOf(points, zooms, margin);
  const progress: TileProgress = { done: 0, total: countTiles(blocks), failed: 0 };
  if (!progress.total) return progress;
  onProgress?.({ ...progress });

  const { clock } = phone();
  const tiles = tilesOf(blocks);
  let inVain = 0;
  let heardMs = 0;
  const hear = () => {
    inVain = 0;
    heardMs = clock.now();
  };
  const work = async () => {
    for (let next = tiles.next(); !next.done; next = tiles.next()) {
      if (progress.isFull || progress.trouble) return;
      const beganMs = clock.now();
      try {
        if (await ensureTileCached(provider, next.value)) hear();
      } catch (error) {
        progress.failed++;
        const isSilent = heardMs <= beganMs && clock.now() - beganMs >= SILENCE_MS;
        if (codeOf(error) === STORAGE_FULL) progress.isFull = true;
        else if (codeOf(error) === NO_TILE) hear();
        else if (++inVain >= MOST_IN_VAIN || isSilent) progress.trouble = error;
      }
      progress.done++;
      onProgress?.({ ...progress });
    }
  };
  await Promise.all(Array.from({ length: Math.min(WORKERS, progress.total) }, work));
  return progress;
}

/** Deletes tiles, except those whose key is in `keep`. Returns the number of deleted files. */
export async function deleteTiles(
  provider: MapProviderKey,
  tiles: readonly TileCoord[],
  keep: ReadonlySet<string> = new Set(),
): Promise<number> {
  const { files } = phone();
  const columnOfKey = (key: string) => key.slice(0, key.lastIndexOf('/'));
  const keptColumns = new Set([...keep].map(columnOfKey));
  const unwanted = new Map<string, Set<string>>();
  for (const key of tiles.map(tileKey)) {
    if (keep.has(key)) continue;
    const column = columnOfKey(key);
    const names = unwanted.get(column) ?? new Set();
    unwanted.set(column, names.add(`${key.slice(column.length + 1)}.png`));
  }

  let deleted = 0;
  for (const [column, names] of unwanted) {
    const folder = `${CACHE_FOLDER}/${provider}/${column}`;
    const found = await files.list(folder).catch(() => []);
    const doomed = found.filter(({ name }) => names.has(name));
    if (!doomed.length) continue;
    // Removing a folder is ten times faster than removing its files. But where tiles are kept, more of them may be
    // arriving.
    const isWhole = doomed.length === found.length && !keptColumns.has(column);
    const paths = isWhole ? [folder] : doomed.map(({ path }) => path);
    await Promise.all(paths.map((path) => files.remove(path).catch(() => {})));
    deleted += doomed.length;
  }
  return deleted;
}

/** The size of all cached tiles in bytes. */
export async function getTileCacheSizeBytes(): Promise<number> {
  const { files } = phone();
  return (await files.exists(CACHE_FOLDER)) ? sumOf([...(await files.sizesBelow(CACHE_FOLDER)).values()]) : 0;
}

export async function clearTileCache(): Promise<void> {
  if (await phone().files.exists(CACHE_FOLDER)) await phone().files.remove(CACHE_FOLDER);
}

/** Returns a test for whether a tile is one of `regionTiles`, without listing them. */
export function regionTest(
  points: readonly Place[],
  zooms: readonly number[],
  margin = AREA_MARGIN,
): (tile: TileCoord) => boolean {
  const blocks = blocksOf(points, zooms, margin);
  return ({ z, x, y }) =>
    blocks.some((block) => {
      const columnsIn = tileColumn(x - block.left, z);
      return block.z === z && columnsIn <= block.right - block.left && block.top <= y && y <= block.bottom;
    });
}

function blocksOf(points: readonly Place[], zooms: readonly number[], margin: number): TileBlock[] {
  if (!points.length) return [];
  const { south, north, west, east } = boundsOf(points);
  return zooms.map((z) => ({
    z,
    left: columnOf(west - margin, z),
    // At most one full turn around the world.
    right: Math.min(columnOf(east + margin, z), columnOf(west - margin, z) + 2 ** z - 1),
    top: rowOf(north + margin, z),
    bottom: rowOf(south - margin, z),
  }));
}

const columnOf = (lon: number, z: number) => Math.floor(mapX(lon) * 2 ** z);

/** The latitude at which the maps end. */
const LAST_LATITUDE = 85.051;

const rowOf = (lat: number, z: number) =>
  Math.floor(mapY(clamp(lat, -LAST_LATITUDE, LAST_LATITUDE)) * 2 ** z);

const countTiles = (blocks: readonly TileBlock[]): number =>
  blocks.reduce(
    (sum, { left, right, top, bottom }) =>
      sum + Math.max(0, right - left + 1) * Math.max(0, bottom - top + 1),
    0,
  );

function* tilesOf(blocks: readonly TileBlock[]): Generator<TileCoord, void> {
  for (const { z, left, right, top, bottom } of blocks) {
    for (let x = left; x <= right; x++) {
      const column = tileColumn(x, z);
      for (let y = top; y <= bottom; y++) yield { z, x: column, y };
    }
  }
}
