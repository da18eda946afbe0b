import { createJobQueue, type OnWaiting } from '../../base/runs.ts';
import { perPhone } from '../../phone/phone.ts';
import { connect, disconnect, isBleTransportActive, type WatchConnection } from './connector.ts';
import { mendWatch } from './mendWatch.ts';

const jobs = perPhone(createJobQueue);

/**
 * The one queue for watch jobs. A job lasts from its first `connect` to its last `disconnect`, whatever screen or timer
 * starts it, and over cable and Bluetooth alike. Jobs never nest: code inside a job calls its steps directly.
 */
export const withWatch = <T>(job: () => Promise<T>, onWaiting?: OnWaiting): Promise<T> =>
  jobs().run(job, onWaiting);

/** The number of jobs that run or wait. Nothing in the app calls this yet. */
export const openWatchJobs = (): number => jobs().open();

/**
 * Inside a job: runs `work` on an open link, after repairing a half-written watch, and always closes what it opened.
 * Over Bluetooth, the link is already open and stays open; `connection` is then null.
 */
export async function onOpenLink<T>(work: (connection: WatchConnection | null) => Promise<T>): Promise<T> {
  const repairAndWork = async (connection: WatchConnection | null) => {
    await mendWatch();
    return work(connection);
  };
  if (isBleTransportActive()) return repairAndWork(null);
  const connection = await connect();
  try {
    return await repairAndWork(connection);
  } finally {
    await disconnect().catch(() => {});
  }
}

/**
 * The usual kind of job: waits for its turn, then works on an open link. It passes no arguments to `work`, which may
 * have optional parameters of its own.
 */
export const linkedJob = <T>(work: () => Promise<T>, onWaiting?: OnWaiting): Promise<T> =>
  withWatch(() => onOpenLink(() => work()), onWaiting);
