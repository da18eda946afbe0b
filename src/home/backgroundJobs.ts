import { getIntervalsIcuCredentials } from '../services/intervalsClient.ts';

/** What Home asks of other parts of the app. They are loaded only when needed: Home must come up at once. */

/** Each runs beside whatever comes next; what it does and whether it fails is its own affair. Tells when all ended. */
const runBeside = async (...jobs: (() => Promise<unknown>)[]): Promise<void> => {
  await Promise.allSettled(jobs.map((job) => job()));
};

const exchange = async () => (await import('../connections/talvor/exchange.ts')).exchangeWithServer();

export const startAppJobs = (): Promise<void> =>
  runBeside(async () => {
    // Who has no account there needn't wait for the code either.
    if (await getIntervalsIcuCredentials())
      await (await import('../library/import/intervalsImport.ts')).runIntervalsAutoSync();
  });

export const startJobsAfterSync = (): Promise<void> =>
  runBeside(
    async () => (await import('../watchconfig/settings/watchSettings.ts')).refreshActivityClassOnWatch(),
    exchange,
  );

/** After a device has brought activities that need nothing else. */
export const startExchange = (): Promise<void> => runBeside(exchange);
