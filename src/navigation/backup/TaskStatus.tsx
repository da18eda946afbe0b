import { StatusLine } from '../../app/kit/StatusLine.tsx';
import { t } from '../../app/texts/texts.ts';

/** Shows that a job is running, or why it failed. */
export function TaskStatus({ task: { busy, error } }: { task: { busy: boolean; error: string } }) {
  if (busy) return <StatusLine text={t.backupNavWorking} />;
  return error ? <StatusLine tone="alert" text={error} /> : null;
}
