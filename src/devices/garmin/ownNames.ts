import { type GarminVolume, listActivityFiles, readActivityFile } from './garminStorage.ts';
import { foldedName, makerOf } from './recordedTracks.ts';

/**
 * The names that a device gives itself in its recordings: its model, and the name in its current log, which only the
 * device writes.
 */
export async function ownNames({ volumeIndex, model }: GarminVolume): Promise<string[]> {
  const names = [foldedName(model)];
  const paths = await listActivityFiles(volumeIndex).catch(() => []);
  for (const path of paths.filter((path) => /(^|\/)Current\/[^/]+$/i.test(path))) {
    names.push(makerOf(await readActivityFile(volumeIndex, path).catch(() => '')));
  }
  return [...new Set(names)].filter(Boolean);
}
