import { sameBytes } from '../../base/bytes.ts';
import { isDay } from '../../base/calendarDays.ts';
import { either } from '../../base/language.ts';
import { inWatchLetters } from '../../watchconfig/sportModes/region.ts';
import { type AppsEntry, nameOnWatch } from '../watchapps/appsRegion.ts';
import { GUIDANCE_ENTRY_TYPE, programKey } from '../watchapps/ruleIds.ts';
import { byDate, type WorkoutPlan, type WorkoutPlanEntry } from './planStore.ts';

/** What has to change on the watch so that its WORKOUT menu shows the next workouts of the plan. */

/** How many guided workouts the menu shows, those of other software included. */
const WORKOUT_MENU_MAX = 5;

const WEEKDAYS = either('Sun Mon Tue Wed Thu Fri Sat', 'Dim Lun Mar Mer Jeu Ven Sam').split(' ');
const NAME_LETTERS = 18;

/** "Tue 04/03 Threshold" */
function entryLabel({ date, workoutName }: WorkoutPlanEntry, ending = ''): string {
  const [, month, day] = date.split('-');
  const weekday = WEEKDAYS[new Date(`${date}T00:00:00Z`).getUTCDay()];
  const name = inWatchLetters(workoutName).slice(0, NAME_LETTERS - ending.length) + ending;
  return `${weekday} ${day}/${month} ${name}`;
}

/** Whether the name is a label of this app's, of today or of earlier versions. */
export const isManaged = (name = ''): boolean => /^([A-Z][a-z]{2} )?\d\d\/\d\d[ _]/.test(name);

export interface LabelledWorkout {
  entry: WorkoutPlanEntry;
  label: string;
  /** The label as the watch gives it back. */
  name: string;
}

/** The plan from today on by date. Workouts of one name on one day, or of names that are cut to the same, are numbered. */
export function upcoming(plan: WorkoutPlan, today: string): LabelledWorkout[] {
  const entries = plan.filter(({ date }) => isDay(date) && date >= today).sort(byDate);
  const taken = new Set<string>();
  return entries.map((entry) => {
    let label = entryLabel(entry);
    for (let number = 2; taken.has(label); number++) label = entryLabel(entry, ` ${number}`);
    taken.add(label);
    return { entry, label, name: nameOnWatch(label) };
  });
}

export interface PlanDiff {
  /** What stays on the watch, in its order. */
  kept: AppsEntry[];
  toAdd: LabelledWorkout[];
  /** No room for them yet, the next one first. */
  waiting: LabelledWorkout[];
}

/** The next workouts of the plan take the places that other software leaves. */
export function planDiff(
  existing: readonly AppsEntry[],
  workouts: readonly LabelledWorkout[],
  most = WORKOUT_MENU_MAX,
): PlanDiff {
  const foreign = existing.filter(
    ({ name, rawBlock }) => rawBlock[0] === GUIDANCE_ENTRY_TYPE && !isManaged(name),
  );
  const places = Math.max(0, most - foreign.length);
  const placed = workouts.slice(0, places);
  return {
    kept: existing.filter((app) => !isManaged(app.name) || placed.some(({ name }) => name === app.name)),
    toAdd: placed.filter(({ name }) => !existing.some((app) => app.name === name)),
    waiting: workouts.slice(places),
  };
}

/** Whether the app leads through the program; none leads through a program that nobody has made yet. */
export const runs = ({ binary }: AppsEntry, program: Uint8Array | undefined): boolean =>
  program !== undefined && sameBytes(programKey(program), programKey(binary));

/** The workouts under whose names the watch has another program than the plan's. */
export function staleKept(
  kept: readonly AppsEntry[],
  workouts: readonly LabelledWorkout[],
  programOf: (entry: WorkoutPlanEntry) => Uint8Array | undefined,
): LabelledWorkout[] {
  const stale = new Set<LabelledWorkout>();
  for (const app of kept) {
    const workout = workouts.find(({ name }) => name === app.name);
    if (workout && !runs(app, programOf(workout.entry))) stale.add(workout);
  }
  return [...stale];
}
