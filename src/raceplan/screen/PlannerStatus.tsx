import { StatusLine } from '../../app/kit/StatusLine.tsx';
import { useStore } from '../../base/store.ts';
import type { Planner } from './planner.ts';

export function PlannerStatus({ planner }: { planner: Planner }) {
  const status = useStore(planner, (state) => state.status);
  return status && <StatusLine text={status.text} tone={status.isFailure ? 'alert' : 'muted'} />;
}
