import { createJobQueue, type OnWaiting } from '../../base/runs.ts';
import { perPhone } from '../../phone/phone.ts';
import { connect, disconnect, isBleTransportActive, type WatchConnection } from './connector.ts';
import { mendWatch } from './mendWatch.ts';

const jobs = perPhone(createJobQueue);

/**
 * One queue for whole watch jobs, from the first `connect` to the last `disconnect`, whatever screen or timer starts
 * them and whatever the transport. Jobs never nest: what runs inside one calls its steps directly.
 */
export const withWatch = <T>(job: () => Promise<T>, onWaiting?: OnWaiting): Promise<T> =>
  jobs().run(job, onWaiting);

/** Jobs that run or wait. Nothing in the app calls this yet. */
export const openWatchJobs = (): number => jobs().open();

/**
 * Inside a job: works on an open link to a watch that is whole, and closes what it opened whatever comes. Over Bluetooth
 * the link is open already and stays so; `connection` is then none.
 */
export async function onOpenLink<T>(work: (connection: WatchConnection | null) => Promise<T>): Promise<T> {
  const workOnWhole = async (connection: WatchConnection | null) => {
    await mendWatch();
    return work(connection);
  };
  if (isBleTransportActive()) return workOnWhole(null);
  const connection = await connect();
  try {
    return await workOnWhole(connection);
  } finally {
    await disconnect().catch(() => {});
  }
}

/** The usual job: waits for its turn, then works on an open link. It hands on nothing: `work` may have options. */
export const linkedJob = <T>(work: () => Promise<T>, onWaiting?: OnWaiting): Promise<T> =>
  withWatch(() => onOpenLink(() => work()), onWaiting);
