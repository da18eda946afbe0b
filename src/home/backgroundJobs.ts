import { getScaleAddress } from '../health/scale/savedScale.ts';
import { phone } from '../phone/phone.ts';
import { getIntervalsIcuCredentials } from '../services/intervalsClient.ts';

/** What Home asks of other parts of the app. They are loaded only when needed: Home must come up at once. */

const fetches: (() => Promise<unknown>)[] = [];

/** Calls a function whose code is fetched by its first call, or once the app has been open for a while. */
function fetched<Given extends unknown[], Answer>(
  fetch: () => Promise<(...given: Given) => Promise<Answer>>,
) {
  fetches.push(fetch);
  return async (...given: Given): Promise<Answer> => (await fetch())(...given);
}

const FETCH_AFTER_MS = 10_000;

/** A device may come when the network has gone. */
const fetchAhead = () =>
  phone().clock.after(FETCH_AFTER_MS, () => {
    for (const fetch of fetches) fetch().catch(() => {});
  });

// What reads a device comes with the first one.
export const runSync = fetched(async () => (await import('../devices/sync/syncRun.ts')).runSync);
export const syncGarminActivities = fetched(
  async () => (await import('../devices/sync/garminImport.ts')).syncGarminActivities,
);
/** Also tells in words what came. */
export const importFromWatch = fetched(async () => {
  const { importFromWatch, importProgress, importSummary } = await import('../devices/sync/garminMtp.ts');
  return async (latest: number, onProgress: (told: string) => void) => {
    const counts = await importFromWatch(latest, (soFar) => onProgress(importProgress(soFar)));
    return { imported: counts.imported, summary: importSummary(counts) };
  };
});
export const adoptOrphanGpx = fetched(
  async () => (await import('../library/list/adoptOrphanGpx.ts')).adoptOrphanGpx,
);
export const forgetWhatCame = fetched(async () => (await import('./forgetWhatCame.ts')).forgetWhatCame);
export const syncBrytonRides = fetched(
  async () => (await import('../devices/bike/bryton/rideImport.ts')).syncBrytonRides,
);
export const syncMageneRides = fetched(
  async () => (await import('../devices/bike/magene/rideImport.ts')).syncMageneRides,
);

/** Each runs beside whatever comes next; what it does and whether it fails is its own affair. Tells when all ended. */
const runBeside = async (...jobs: (() => Promise<unknown>)[]): Promise<void> => {
  await Promise.allSettled(jobs.map((job) => job()));
};

const exchange = async () => (await import('../connections/talvor/exchange.ts')).exchangeWithServer();

export function startAppJobs(): Promise<void> {
  fetchAhead();
  return runBeside(
    async () => (await import('../library/import/settle.ts')).settleRest(),
    // Who has no account or no scale needn't wait for the code either.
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

/** After a device has brought activities that need nothing else. */
export const startExchange = (): Promise<void> => runBeside(exchange);
