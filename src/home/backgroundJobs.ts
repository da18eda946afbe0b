import { getScaleAddress } from '../health/scale/savedScale.ts';
import { phone } from '../phone/phone.ts';
import { getIntervalsIcuCredentials } from '../services/intervalsClient.ts';

/** What Home uses from other parts of the app. It is loaded only when needed, so that Home appears at once. */

const fetches: (() => Promise<unknown>)[] = [];

/** Wraps a function whose code is loaded on the first call, or once the app has been open for a while. */
function fetched<Given extends unknown[], Answer>(
  fetch: () => Promise<(...given: Given) => Promise<Answer>>,
) {
  fetches.push(fetch);
  return async (...given: Given): Promise<Answer> => (await fetch())(...given);
}

const FETCH_AFTER_MS = 10_000;

/** Loads the code in advance: when a device is plugged in, the network may be gone. */
const fetchAhead = () =>
  phone().clock.after(FETCH_AFTER_MS, () => {
    for (const fetch of fetches) fetch().catch(() => {});
  });

// The code that reads a device is loaded with the first device.
export const runSync = fetched(async () => (await import('../devices/sync/syncRun.ts')).runSync);
export const syncGarminActivities = fetched(
  async () => (await import('../devices/sync/garminImport.ts')).syncGarminActivities,
);
/** Also returns a text that says what was imported. */
export const importFromWatch = fetched(async () => {
  const { importFromWatch, importProgress, importSummary } = await import('../devices/sync/garminMtp.ts');
  return async (latest: number, onProgress: (text: string) => void) => {
    const counts = await importFromWatch(latest, (soFar) => onProgress(importProgress(soFar)));
    return { imported: counts.imported, summary: importSummary(counts) };
  };
});
export const adoptOrphanGpx = fetched(
  async () => (await import('../library/list/adoptOrphanGpx.ts')).adoptOrphanGpx,
);
export const forgetDeliveries = fetched(async () => (await import('./forgetDeliveries.ts')).forgetDeliveries);
export const syncBrytonRides = fetched(
  async () => (await import('../devices/bike/bryton/rideImport.ts')).syncBrytonRides,
);
export const syncMageneRides = fetched(
  async () => (await import('../devices/bike/magene/rideImport.ts')).syncMageneRides,
);

/** Runs the jobs in the background and ignores their failures. Resolves when all have ended. */
const runBeside = async (...jobs: (() => Promise<unknown>)[]): Promise<void> => {
  await Promise.allSettled(jobs.map((job) => job()));
};

const exchange = async () => (await import('../connections/talvor/exchange.ts')).exchangeWithServer();

export function startAppJobs(): Promise<void> {
  fetchAhead();
  return runBeside(
    async () => {
      await (await import('../library/import/settle.ts')).settleRest();
      await (await import('../library/import/earlierVersions.ts')).correctEarlier();
    },
    // Without an account or a scale, the code isn't loaded either.
    async () => {
      if (await getIntervalsIcuCredentials())
        await (await import('../library/import/intervalsImport.ts')).runIntervalsAutoSync();
    },
    async () => {
      if (await getScaleAddress())
        await (await import('../health/scale/scaleService.ts')).resumeIfConfigured();
    },
  );
}

export const startJobsAfterSync = (): Promise<void> =>
  runBeside(
    async () => (await import('../watchconfig/settings/watchSettings.ts')).refreshActivityClassOnWatch(),
    exchange,
  );

/** For activities that need no other job after their import. */
export const startExchange = (): Promise<void> => runBeside(exchange);
