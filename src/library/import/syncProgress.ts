/** What every download from a device reports. */
export interface SyncProgress {
  phase: 'connecting' | 'fetching' | 'reading' | 'writing' | 'done' | 'error';
  /** Activities read, or handled while writing. */
  current: number;
  total: number;
  /** Activities stored so far. */
  newCount: number;
  /** With "done": how many activities on the device couldn't be read, if any. */
  missingCount?: number;
  deviceName?: string;
  /** With "error" only. */
  error?: string;
  /** With "done": what was left out, as text for the user. */
  note?: string;
}

export type OnSyncProgress = (progress: SyncProgress) => void;

/** Reports a phase. Figures that aren't given are 0. */
export const progressReporter =
  (onProgress: OnSyncProgress) =>
  (phase: SyncProgress['phase'], rest: Partial<SyncProgress> = {}): void =>
    onProgress({ phase, current: 0, total: 0, newCount: 0, ...rest });
