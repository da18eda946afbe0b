import { typedDay } from '../../base/dates.ts';
import { either } from '../../base/language.ts';
import type { WorkoutSchema } from '../../library/workouts/workoutSchema.ts';
import type { WorkoutPlan } from '../plan/planStore.ts';
import { type DeviceId, isWatch } from '../steps/deviceCaps.ts';
import type { WorkoutStepRow } from '../steps/stepRow.ts';
import { toWorkout } from '../steps/stepRows.ts';
import { type SwimKind, swimKind } from '../steps/swimWords.ts';
import type { CompiledApp } from '../watchapps/compiledApp.ts';
import { stepSequence } from '../watchapps/guidedWorkout.ts';
import { withDefaultLabels } from '../watchapps/watchSource.ts';
import type { SportMode } from './sportModes.ts';

/** The devices that are connected: a watch that guides through workouts, and the bike computers. */
export interface CalendarDevices {
  watch: boolean;
  bryton: boolean;
  /** Its Bluetooth address. */
  magene: string | null;
}

/** What the editor showed when it opened an entry. */
export interface OpenedEntry {
  /** The steps as JSON. */
  steps: string;
  device: DeviceId;
  mode: string;
  workout?: WorkoutSchema;
}

export interface CalendarState {
  plan: WorkoutPlan;
  isEditorOpen: boolean;
  // The workout in the editor
  device: DeviceId;
  rows: readonly WorkoutStepRow[];
  name: string;
  /** As typed. */
  date: string;
  /** The name of the watch's sport mode. */
  mode: string;
  poolLength: number;
  /** The language of the stroke words. */
  words: string;
  /** The uid of the entry that is being edited. */
  editing: string | null;
  opened: OpenedEntry | null;
  /** The program for the workout in the editor. */
  pendingApp: CompiledApp | null;
  /** The steps that this program guides through, or the next one will. "" until that is known. */
  compiledSteps: string;
  /** The entry that the next program is for, and the steps that it will guide through. */
  compiling: { uid: string; steps: string } | null;
  // The watch
  modes: readonly SportMode[];
  isReadingModes: boolean;
  /** Why the last request to intervals.icu failed, or "". */
  mirrorError: string;
}

export const offeredDevices = ({ watch, bryton, magene }: CalendarDevices): DeviceId[] => [
  ...(watch ? (['suunto'] as const) : []),
  ...(bryton ? (['bryton'] as const) : []),
  ...(magene ? (['magene'] as const) : []),
];

export const swimIn = (device: string, mode: string, modes: readonly SportMode[]): SwimKind =>
  isWatch(device) ? swimKind(modes.find(({ name }) => name === mode)?.activityId) : '';

export const swimOf = ({ device, mode, modes }: CalendarState): SwimKind => swimIn(device, mode, modes);

/** Says what is wrong with a typed date, or returns "". */
export const dateProblem = (date: string): string =>
  typedDay(date)
    ? ''
    : either(
        'Enter the date as day/month/year, for example 20/06/2026.',
        'Saisissez la date au format jour/mois/année, par exemple 20/06/2026.',
      );

/** Returns the day of the workout in the editor. Its date has to be valid. */
export const dayOf = ({ date }: CalendarState): string => typedDay(date) ?? date;

export const workoutIn = ({ name, rows, poolLength }: CalendarState): WorkoutSchema =>
  toWorkout(name, rows, poolLength);

/** Returns what a program guides through: lengths, targets and texts. Its lights are added later. */
export const compiledPart = (workout: WorkoutSchema): string =>
  JSON.stringify(
    stepSequence(withDefaultLabels(workout)).map(({ duration, target, text }) => [duration, target, text]),
  );

/** Whether the watch would guide through steps other than those in the editor. */
export const isOutdated = (state: CalendarState): boolean =>
  state.pendingApp !== null && state.compiledSteps !== compiledPart(workoutIn(state));

export const outdatedText = (): string =>
  either(
    'You have changed the steps. Compile the workout again.',
    'Vous avez modifié les étapes. Compilez de nouveau la séance.',
  );

export const workoutName = ({ name }: CalendarState): string => name.trim() || either('Workout', 'Séance');
