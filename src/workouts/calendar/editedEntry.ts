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

/** Turns the editor's state back into a plan entry. What nobody has touched stays as it was. */

const stepsIn = (state: CalendarState): string => JSON.stringify(workoutIn(state).steps);

/** The state to compare with later. `mode` is the entry's own mode, because the editor may show another one. */
export const openedEntry = (
  state: CalendarState,
  { workout }: Pick<WorkoutPlanEntry, 'workout'>,
  mode: string,
): OpenedEntry => ({ steps: stepsIn(state), device: state.device, mode, workout });

export const keepsSteps = (state: CalendarState): boolean => state.opened?.steps === stepsIn(state);

/** Date and name can always be changed, even for a workout that the editor would refuse. */
export const canSave = (state: CalendarState): boolean =>
  !dateProblem(state.date) &&
  ((keepsSteps(state) && state.device === state.opened?.device) ||
    (state.rows.length > 0 && !workoutProblem(state.rows, state.device, swimOf(state))));

/** The part of an entry that an import would replace. */
const broughtPart = ({ date, workoutName, workout }: WorkoutPlanEntry): string =>
  JSON.stringify([date, workoutName, workout?.steps]);

export function editedEntry(state: CalendarState, before: WorkoutPlanEntry): WorkoutPlanEntry {
  const { opened, device, poolLength, pendingApp } = state;
  const name = workoutName(state);
  const isMoved = device !== opened?.device;
  const entry: WorkoutPlanEntry = {
    ...before,
    date: dayOf(state),
    workoutName: name,
    workout: { ...((keepsSteps(state) && opened?.workout) || workoutIn(state)), name },
    ...(isMoved && { device }),
  };
  if (entry.icuOwned === false && broughtPart(entry) !== broughtPart(before)) {
    Object.assign(entry, { edited: true, eventDate: before.eventDate ?? before.date });
  }
  if (isBikeComputer(device)) {
    const ride = { mode: '', modePicked: undefined, compiled: undefined };
    return { ...entry, ...ride, ...(isMoved && { sport: 'Ride' }) };
  }
  const { mode, modes } = state;
  return {
    ...entry,
    ...(mode &&
      (isMoved || mode !== opened?.mode) && { mode, modePicked: true, sport: sportOfMode(mode, modes) }),
    ...(swimOf(state) === 'pool' && { poolLength }),
    compiled: (!isOutdated(state) && pendingApp) || undefined,
  };
}
