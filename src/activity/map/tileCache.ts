import { phone } from '../../phone/phone.ts';

/** One folder per provider, zoom and column; each tile is a picture named by its row. */
export const tileCacheFolder = (): string => `${phone().files.caches}/maptiles`;

/** Bytes of all cached tiles. */
export async function getTileCacheSizeBytes(folder = tileCacheFolder()): Promise<number> {
  if (!(await phone().files.exists(folder))) return 0;
  const entries = await phone().files.list(folder);
  const sizes = await Promise.all(
    entries.map(({ isFolder, path, size }) => (isFolder ? getTileCacheSizeBytes(path) : size)),
  );
  return sizes.reduce((sum, size) => sum + size, 0);
}

export async function clearTileCache(): Promise<void> {
  if (await phone().files.exists(tileCacheFolder())) await phone().files.remove(tileCacheFolder());
}
