import type { WorkoutPlanEntry } from '../plan/planStore.ts';
import { isBikeComputer } from '../steps/deviceCaps.ts';
import { workoutProblem } from '../steps/workoutProblem.ts';
import {
  type CalendarState,
  dateProblem,
  dayOf,
  isOutdated,
  type OpenedEntry,
  swimOf,
  workoutIn,
  workoutName,
} from './calendarState.ts';
import { sportOfMode } from './sportModes.ts';

/** An entry of the plan that the editor changes: what nobody touches there stays as it was. */

const stepsIn = (state: CalendarState): string => JSON.stringify(workoutIn(state).steps);

/** What to hold the later state against. `mode` is the entry's own: the editor may show another one. */
export const openedEntry = (state: CalendarState, mode: string): OpenedEntry => ({
  steps: stepsIn(state),
  device: state.device,
  mode,
  program: state.pendingApp,
});

export const keepsSteps = (state: CalendarState): boolean => state.opened?.steps === stepsIn(state);

/** Day and name can always change, also of a workout that the editor would refuse. */
export const canSave = (state: CalendarState): boolean =>
  !dateProblem(state.date) &&
  ((keepsSteps(state) && state.device === state.opened?.device) ||
    (state.rows.length > 0 && !workoutProblem(state.rows, state.device, swimOf(state))));

export function editedEntry(state: CalendarState, before: WorkoutPlanEntry): WorkoutPlanEntry {
  const { opened, device, mode, poolLength } = state;
  const name = workoutName(state);
  const isMoved = device !== opened?.device;
  const { compiled: _, ...rest } = before;
  const entry: WorkoutPlanEntry = {
    ...rest,
    date: dayOf(state),
    workoutName: name,
    workout: { ...((keepsSteps(state) && before.workout) || workoutIn(state)), name },
    ...(isMoved && { device }),
    ...(before.icuOwned === false && { eventDate: before.eventDate ?? before.date }),
  };
  if (isBikeComputer(device)) {
    const { modePicked: _, ...ride } = entry;
    return { ...ride, mode: '', ...(isMoved && { sport: RIDE }) };
  }
  const program = programFor(state, before);
  return {
    ...entry,
    ...(mode && (isMoved || mode !== opened?.mode) && inMode(state)),
    ...(swimOf(state) === 'pool' && { poolLength }),
    ...(program && { compiled: program }),
  };
}

/** The mode that was chosen for a watch, and with it the sport. */
export const inMode = ({ mode, modes }: CalendarState): Partial<WorkoutPlanEntry> => ({
  ...{ mode, modePicked: true },
  sport: sportOfMode(mode, modes),
});

export const RIDE = 'Ride';

function programFor(state: CalendarState, before: WorkoutPlanEntry) {
  // An import may have changed both meanwhile.
  if (keepsSteps(state) && state.pendingApp === state.opened?.program) return before.compiled;
  return isOutdated(state) ? null : state.pendingApp;
}
