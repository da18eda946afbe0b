/*
 * Shows the planner's latest status message, in the alert tone for a failure, and renders nothing
 * while there is none.
 */
import { StatusLine } from '../../app/kit/StatusLine.tsx';
import { useStore } from '../../base/store.ts';
import type { PlannerProps } from './planner.ts';

export function PlannerStatus({ planner }: PlannerProps) {
  const status = useStore(planner, (state) => state.status);
  return status && <StatusLine text={status.text} tone={status.isFailure ? 'alert' : 'muted'} />;
}
