import { workerCalls } from '../../base/workerCalls.ts';
import type { SpeedPoint } from '../../library/formats/speedPoints.ts';
import type { analyseSession, SpeedSessionStats } from './analyseSession.ts';
import { mayHoldDoppler } from './sessionFile.ts';
import type { SpeedOptions } from './speedResults.ts';

/** Runs in a worker: analysing hours on the water takes long, and the screen should still scroll. */
const inWorker = workerCalls<{ analyseSession: typeof analyseSession }>(
  () => new Worker(new URL('./analysisWorker.ts', import.meta.url), { type: 'module' }),
  async () => ({ analyseSession: (await import('./analyseSession.ts')).analyseSession }),
);

/** Analyses the session with the user's options. A watch's SML log is always measured by its positions. */
export const analyse = (
  raw: readonly SpeedPoint[],
  windDir: number | null,
  fast: boolean,
  path: string,
  { capsVmax, capKts, useDoppler }: SpeedOptions,
): Promise<SpeedSessionStats | null> =>
  inWorker(
    'analyseSession',
    raw,
    windDir,
    fast,
    useDoppler && mayHoldDoppler(path),
    capsVmax ? capKts : null,
  );
