import { type GarminVolume, listActivityFiles, readActivityFile } from './garminStorage.ts';
import { foldedName, makerOf } from './recordedTracks.ts';

/**
 * By which names a device calls itself in what it records: its model's, and the one in its running log, which nobody else
 * writes.
 */
export async function ownNames({ volumeIndex, model }: GarminVolume): Promise<string[]> {
  const names = [foldedName(model)];
  const paths = await listActivityFiles(volumeIndex).catch(() => []);
  for (const path of paths.filter((path) => /(^|\/)Current\/[^/]+$/i.test(path))) {
    names.push(makerOf(await readActivityFile(volumeIndex, path).catch(() => '')));
  }
  return [...new Set(names)].filter(Boolean);
}
