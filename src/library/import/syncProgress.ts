/** What every download from a device reports. */
export interface SyncProgress {
  phase: 'connecting' | 'fetching' | 'reading' | 'writing' | 'done' | 'error';
  /** Activities read, or handled while writing. */
  current: number;
  total: number;
  /** Activities stored so far. */
  newCount: number;
  /** With "done": those that the device has and that could not be read, if there are any. */
  missingCount?: number;
  deviceName?: string;
  /** With "error" only. */
  error?: string;
  /** With "done": what was left out, in words. */
  note?: string;
}

export type OnSyncProgress = (progress: SyncProgress) => void;

/** Reports a phase; the figures are 0 unless told. */
export const progressReporter =
  (onProgress: OnSyncProgress) =>
  (phase: SyncProgress['phase'], rest: Partial<SyncProgress> = {}): void =>
    onProgress({ phase, current: 0, total: 0, newCount: 0, ...rest });
