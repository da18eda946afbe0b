import { severalAtOnce } from '../../base/runs.ts';
import { phone } from '../../phone/phone.ts';
import { keptFiles, type OnStep, stepsOf } from './appDataBundle.ts';
import type { AppDataBundle } from './openBundle.ts';
import { ifDamaged } from './zipReader.ts';

export type FileRestorer = Awaited<ReturnType<typeof createFileRestorer>>;

/** Writes a bundle's files to their places. Files that already exist stay, which makes a second try quick. */
export async function createFileRestorer({ files: bundled }: AppDataBundle, onStep: OnStep) {
  const { files } = phone();
  const present = new Set(await keptFiles());
  const waiting = new Set(bundled.keys());
  const step = stepsOf(bundled.size, onStep);
  const counts = { files: 0, damaged: 0 };

  /** Null if the file is damaged. */
  const read = async (path: string) =>
    (await bundled
      .get(path)?.()
      .catch(ifDamaged(() => null))) ?? null;
  const restoreOne = async (path: string) => {
    step();
    if (!waiting.delete(path) || present.has(path)) return;
    const bytes = await read(path);
    if (!bytes) {
      counts.damaged++;
      return;
    }
    await files.writeBytes(`${files.documents}/${path}`, bytes);
    counts.files++;
  };
  return {
    counts,
    read,
    isHere: (path: string): boolean => present.has(path),
    /** The files that haven't been restored or left out yet. */
    waiting: (): string[] => [...waiting],
    restore: (paths: readonly string[]): Promise<void> => severalAtOnce(paths, restoreOne),
    leaveOut(paths: readonly string[]): void {
      for (const path of paths) if (waiting.delete(path)) step();
    },
  };
}
