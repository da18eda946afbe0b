import { isRecord } from '../../phone/answers.ts';
import { perPhone, phone } from '../../phone/phone.ts';
import type { SpeedSessionStats } from './analyseSession.ts';
import { DEFAULT_CAP_KTS } from './cleaning.ts';

/** The user's options for the analysis. */
export interface SpeedOptions {
  capsVmax: boolean;
  capKts: number;
  useDoppler: boolean;
}

export const DEFAULT_OPTIONS: SpeedOptions = { capsVmax: true, capKts: DEFAULT_CAP_KTS, useDoppler: true };

/** Each file and choice of options has its own result. */
export function resultKey(path: string, { capsVmax, capKts, useDoppler }: SpeedOptions): string {
  const ceiling = capsVmax ? (capKts === DEFAULT_CAP_KTS ? '' : `|v${capKts.toFixed(1)}`) : '|novmax';
  return path + ceiling + (useDoppler ? '' : '|nodop');
}

interface Kept {
  stats: SpeedSessionStats;
  /** The size in bytes of the analysed file. Results from earlier versions lack it. */
  fileSize?: number;
}

const memory = perPhone(() => new Map<string, Kept>());

const storageKey = (key: string): string => `speedstats_v4:${key}`;

/** The file's size in bytes; undefined when there is no file. */
export const sizeOf = async (path: string): Promise<number | undefined> =>
  (
    await phone()
      .files.stat(path)
      .catch(() => null)
  )?.size;

/** The result of an earlier analysis; null when the file has changed since then. */
export async function findResult(path: string, key: string): Promise<SpeedSessionStats | null> {
  const kept = memory().get(key) ?? (await readStored(key));
  if (!kept) return null;
  if (kept.fileSize !== undefined && kept.fileSize !== (await sizeOf(path))) return null;
  if (!memory().has(key)) memory().set(key, kept);
  return memory().get(key)?.stats ?? null;
}

/** Like `findResult`, but only looks in memory. */
export const resultInMemory = (key: string): SpeedSessionStats | null => memory().get(key)?.stats ?? null;

async function readStored(key: string): Promise<Kept | null> {
  try {
    const stored: unknown = JSON.parse((await phone().preferences.getItem(storageKey(key))) ?? 'null');
    if (!isRecord(stored) || typeof stored.vmax !== 'number') return null;
    const { fileSize, ...stats } = stored;
    return {
      stats: stats as unknown as SpeedSessionStats,
      fileSize: typeof fileSize === 'number' ? fileSize : undefined,
    };
  } catch {
    return null;
  }
}

/** Keeps the result in memory, and in the storage if possible for later runs of the app. */
export function keepResult(key: string, stats: SpeedSessionStats, fileSize: number | undefined): void {
  memory().set(key, { stats, fileSize });
  phone()
    .preferences.setItem(storageKey(key), JSON.stringify({ ...stats, fileSize }))
    .catch(() => {});
}
