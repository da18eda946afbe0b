import { isRecord } from '../../phone/answers.ts';
import { perPhone, phone } from '../../phone/phone.ts';
import type { SpeedSessionStats } from './analyseSession.ts';
import { DEFAULT_CAP_KTS } from './cleaning.ts';

/** What the user chose for the analysis. */
export interface SpeedOptions {
  capsVmax: boolean;
  capKts: number;
  useDoppler: boolean;
}

export const DEFAULT_OPTIONS: SpeedOptions = { capsVmax: true, capKts: DEFAULT_CAP_KTS, useDoppler: true };

/** One result per file and choice of options. */
export function resultKey(path: string, { capsVmax, capKts, useDoppler }: SpeedOptions): string {
  const ceiling = capsVmax ? (capKts === DEFAULT_CAP_KTS ? '' : `|v${capKts.toFixed(1)}`) : '|novmax';
  return path + ceiling + (useDoppler ? '' : '|nodop');
}

interface Kept {
  stats: SpeedSessionStats;
  /** Bytes of the file that was analysed; results of earlier versions don't tell it. */
  fileSize?: number;
}

const memory = perPhone(() => new Map<string, Kept>());

const storageKey = (key: string): string => `speedstats_v4:${key}`;

/** Bytes of the file; undefined when there is none. */
export const sizeOf = async (path: string): Promise<number | undefined> =>
  (
    await phone()
      .files.stat(path)
      .catch(() => null)
  )?.size;

/** The result of an earlier analysis; none when the file has another content now. */
export async function findResult(path: string, key: string): Promise<SpeedSessionStats | null> {
  const kept = memory().get(key) ?? (await readStored(key));
  if (!kept) return null;
  if (kept.fileSize !== undefined && kept.fileSize !== (await sizeOf(path))) return null;
  if (!memory().has(key)) memory().set(key, kept);
  return memory().get(key)?.stats ?? null;
}

/** As `findResult`, without a look at the storage. */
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

/** For this run of the app at once, and for later ones when the storage takes it. */
export function keepResult(key: string, stats: SpeedSessionStats, fileSize: number | undefined): void {
  memory().set(key, { stats, fileSize });
  phone()
    .preferences.setItem(storageKey(key), JSON.stringify({ ...stats, fileSize }))
    .catch(() => {});
}
