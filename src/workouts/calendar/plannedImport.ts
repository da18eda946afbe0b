import { t } from '../../app/texts/texts.ts';
import { typedDay } from '../../base/dates.ts';
import { either } from '../../base/language.ts';
import { readWatchMaxRestHr } from '../../watchconfig/settings/watchSettings.ts';
import { loadHrProfile } from '../../watchconfig/wearer.ts';
import { EXTERNAL_ID_PREFIX, newUid } from '../icu/eventMirror.ts';
import type { IcuWorkoutEntry, SkippedWorkout, WatchHeart } from '../icu/plannedWorkouts.ts';
import { putEntry, type WorkoutPlan, type WorkoutPlanEntry } from '../plan/planStore.ts';
import { compiledPart, dateProblem } from './calendarState.ts';
import { withReasons } from './withReasons.ts';

/** What becomes of the workouts that are planned on intervals.icu when they are brought into the plan. */

/** What is wrong with the days between which an import looks; "" when nothing is. */
export function importProblem({ importFrom, importTo }: { importFrom: string; importTo: string }): string {
  const [first, last] = [typedDay(importFrom), typedDay(importTo)];
  if (!first || !last) return dateProblem(importFrom) || dateProblem(importTo);
  if (first <= last) return '';
  return either('The first day comes after the last one.', 'Le premier jour vient après le dernier.');
}

/** Without the watch, what it told last: or the same workout would come back with other limits, and lose its program. */
export async function watchHeart(): Promise<WatchHeart> {
  const { maxHr, restHr } = await readWatchMaxRestHr();
  return maxHr && restHr ? { maxHr, restHr } : ((await loadHrProfile()) ?? {});
}

/**
 * The entries that an import puts into the plan, and the names of those that it leaves as the user has edited them. Own
 * workouts win over what intervals.icu tells of the same day, and a changed one has to be compiled anew.
 */
export function mergeImported(
  before: WorkoutPlan,
  imported: readonly IcuWorkoutEntry[],
  removed: readonly string[] = [],
): { merged: WorkoutPlanEntry[]; edited: string[] } {
  const mirrored = new Set(
    [...before.map(({ uid }) => uid), ...removed].map((uid) => EXTERNAL_ID_PREFIX + uid),
  );
  const merged: WorkoutPlanEntry[] = [];
  const edited: string[] = [];
  let plan = before;
  for (const { date, mode, name, workout, sport, eventId, externalId } of imported) {
    if (externalId && mirrored.has(externalId)) continue;
    const match = plan.find(
      (entry) =>
        (eventId && entry.icuEventId === eventId) || (entry.date === date && entry.workoutName === name),
    );
    if (match?.icuOwned) continue;
    if (match?.edited) {
      edited.push(match.workoutName);
      continue;
    }
    const isSame = match?.workout && compiledPart(match.workout) === compiledPart(workout);
    const entry: WorkoutPlanEntry = {
      date,
      mode,
      workoutName: name,
      workout,
      uid: match?.uid ?? newUid(),
      icuOwned: false,
      ...(eventId && { icuEventId: eventId }),
      ...(sport && { sport }),
      ...(isSame && match.compiled && { compiled: match.compiled }),
    };
    plan = putEntry(entry)(plan);
    merged.push(entry);
  }
  return { merged, edited };
}

export function importedText(
  found: number,
  imported: number,
  edited: readonly string[],
  skipped: readonly SkippedWorkout[],
  forWatch: boolean,
): string {
  const nothing = found
    ? either('Nothing new in that range.', 'Rien de nouveau sur cette période.')
    : t.workoutCalendarImportNone;
  const kept = either(
    ` Left as you edited here: ${edited.join(', ')}. To get the version of intervals.icu, remove yours first.`,
    ` Gardées telles que vous les avez modifiées ici : ${edited.join(', ')}. Pour obtenir la version d’intervals.icu, supprimez d’abord la vôtre.`,
  );
  return (
    (imported
      ? `${t.workoutCalendarImportedPrefix} ${imported}.${forWatch ? ` ${t.workoutCalendarImportCompileHint}` : ''}`
      : nothing) +
    (edited.length ? kept : '') +
    withReasons(either('Skipped', 'Ignorées'), skipped)
  );
}
