import { messageOf } from '../../app/errors.ts';
import { either } from '../../base/language.ts';
import { isBleTransportActive } from './connector.ts';
import { onOpenLink, withWatch } from './watchJobs.ts';

export interface JobFailure {
  phase: 'error';
  error: string;
}

/** "waiting" while another job is using the watch. */
export type JobPhase<First extends string> = { phase: 'waiting' | 'connecting' | First } | JobFailure;

/** Works for any job that reports its phase. */
export const isUnderWay = ({ phase }: { phase: string }): boolean =>
  !['idle', 'done', 'error'].includes(phase);

/**
 * Runs a watch job that a screen follows. Each step is reported before it begins, starting with `first`. `work` reports
 * the end itself; a failure is reported here. Never rejects.
 */
export async function reportedJob<First extends string>(
  report: (progress: JobPhase<First>) => void,
  first: First,
  failureText: string,
  work: () => Promise<void>,
): Promise<void> {
  let failure = either('Connection to the watch failed', 'Connexion à la montre échouée');
  const job = async () => {
    if (!isBleTransportActive()) report({ phase: 'connecting' });
    await onOpenLink(async () => {
      failure = failureText;
      report({ phase: first });
      await work();
    });
  };
  try {
    await withWatch(job, (isWaiting) => isWaiting && report({ phase: 'waiting' }));
  } catch (error) {
    report({ phase: 'error', error: messageOf(error) || failure });
  }
}
