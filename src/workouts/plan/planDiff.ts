import { sameBytes } from '../../base/bytes.ts';
import { isDay } from '../../base/calendarDays.ts';
import { either } from '../../base/language.ts';
import { inWatchLetters } from '../../watchconfig/sportModes/region.ts';
import { type AppsEntry, nameOnWatch } from '../watchapps/appsRegion.ts';
import { withLights } from '../watchapps/guidedWorkout.ts';
import { GUIDANCE_ENTRY_TYPE, programKey } from '../watchapps/ruleIds.ts';
import { byDate, type WorkoutPlan, type WorkoutPlanEntry } from './planStore.ts';

/** Works out what has to change on the watch so that its WORKOUT menu shows the next workouts of the plan. */

/** The number of guided workouts that the menu shows, including those of other software. */
const WORKOUT_MENU_MAX = 5;

const WEEKDAYS = either('Sun Mon Tue Wed Thu Fri Sat', 'Dim Lun Mar Mer Jeu Ven Sam').split(' ');
const NAME_LETTERS = 18;

/** "Tue 04/03 Threshold" */
function entryLabel({ date, workoutName }: WorkoutPlanEntry, ending = ''): string {
  const [, month, day] = date.split('-');
  const weekday = WEEKDAYS[new Date(`${date}T00:00:00Z`).getUTCDay()];
  const letters = inWatchLetters(workoutName) || 'Workout';
  const name = letters.slice(0, NAME_LETTERS - ending.length) + ending;
  return `${weekday} ${day}/${month} ${name}`;
}

/** Whether the app is a guided workout. All other apps run in sport modes. */
const isGuided = ({ rawBlock }: AppsEntry) => rawBlock[0] === GUIDANCE_ENTRY_TYPE;

const LEAP_YEAR = 2024;

/**
 * Whether the app is a workout of this plan: a guided one whose name begins with a date, in today's format or an
 * earlier one.
 */
function isOurs(app: AppsEntry): boolean {
  const [, day, month] = /^(?:[A-Z][a-z]{2} )?(\d\d)\/(\d\d)[ _]/.exec(app.name) ?? [];
  return isGuided(app) && isDay(`${LEAP_YEAR}-${month}-${day}`);
}

export interface LabelledWorkout {
  entry: WorkoutPlanEntry;
  label: string;
  /** The program that guides through it, including its lights. Missing until it has been compiled. */
  program?: Uint8Array;
}

/**
 * Returns the plan from today on, by date. Workouts on the same day with the same name, or whose shortened names are
 * the same, are numbered.
 */
export function upcoming(plan: WorkoutPlan, today: string): LabelledWorkout[] {
  const entries = plan.filter(({ date }) => isDay(date) && date >= today).sort(byDate);
  const taken = new Set<string>();
  return entries.map((entry) => {
    const { compiled, workout } = entry;
    let label = entryLabel(entry);
    for (let number = 2; taken.has(label); number++) label = entryLabel(entry, ` ${number}`);
    taken.add(label);
    return {
      entry,
      label,
      program: compiled && workout ? withLights(compiled.binary, workout)[0] : compiled?.binary,
    };
  });
}

export interface PlanDiff {
  /** What stays on the watch, in the watch's order. */
  kept: AppsEntry[];
  /** Workouts that the watch doesn't have yet, or not as they are planned now. */
  toAdd: LabelledWorkout[];
  /** Workouts for which there is no room yet, with the next one first. */
  waiting: LabelledWorkout[];
}

/**
 * The next workouts of the plan take the menu places that other software leaves free. A workout that can't be put onto
 * this watch takes no place, unless it is already there.
 */
export function planDiff(
  existing: readonly AppsEntry[],
  workouts: readonly LabelledWorkout[],
  isFit: (workout: LabelledWorkout) => boolean,
): PlanDiff {
  const foreign = existing.filter((app) => !isOurs(app));
  const places = WORKOUT_MENU_MAX - foreign.filter(isGuided).length;
  const leading = new Map(
    workouts.map((workout) => [workout, existing.find((app) => leadsThrough(app, workout))]),
  );
  const able = workouts.filter((workout) => leading.get(workout) || isFit(workout));
  const placed = able.slice(0, Math.max(0, places));
  const held = placed.map((workout) => leading.get(workout));
  return {
    kept: existing.filter((app) => foreign.includes(app) || held.includes(app)),
    toAdd: placed.filter((workout) => !leading.get(workout)),
    waiting: able.slice(placed.length),
  };
}

/** Whether the app is the workout as it is planned now. */
const leadsThrough = (app: AppsEntry, { label, program }: LabelledWorkout): boolean =>
  isOurs(app) &&
  app.name === nameOnWatch(label) &&
  program !== undefined &&
  sameBytes(programKey(program), programKey(app.binary));
