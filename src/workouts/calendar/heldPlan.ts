import { shared } from '../../base/runs.ts';
import type { Store } from '../../base/store.ts';
import { type PlanEdit, readPlan, savePlan } from '../plan/planStore.ts';
import type { CalendarState } from './calendarState.ts';

/** Keeps the plan on the screen in step with the stored one. */
export function createHeldPlan({ get, set }: Store<CalendarState>) {
  /** Edits that were made before the stored plan arrived. */
  let early: PlanEdit[] | null = [];

  return {
    editPlan(edit: PlanEdit): void {
      early?.push(edit);
      set({ plan: edit(get().plan) });
      void savePlan(edit);
    },
    /** Loads the stored plan. Rejects while it can't be read. */
    knowPlan: shared(async () => {
      const stored = early && (await readPlan());
      if (!stored) return;
      const edits = early ?? [];
      early = null;
      set({ plan: edits.reduce((plan, edit) => edit(plan), stored) });
    }),
  };
}
