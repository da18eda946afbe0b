import { t } from '../../app/texts/texts.ts';
import { typedDay } from '../../base/dates.ts';
import { either } from '../../base/language.ts';
import { today } from '../../phone/today.ts';
import { readWatchMaxRestHr } from '../../watchconfig/settings/watchSettings.ts';
import { loadHrProfile } from '../../watchconfig/wearer.ts';
import { EXTERNAL_ID_PREFIX, newUid } from '../icu/eventMirror.ts';
import type { IcuWorkoutEntry, SkippedWorkout, WatchHeart } from '../icu/plannedWorkouts.ts';
import { putEntry, type WorkoutPlan, type WorkoutPlanEntry } from '../plan/planStore.ts';
import { withReasons } from '../plan/withReasons.ts';
import { compiledPart, dateProblem } from './calendarState.ts';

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

/** What intervals.icu plans between two days. */
export interface PlannedThere {
  from: string;
  to: string;
  entries: readonly IcuWorkoutEntry[];
  skipped: readonly SkippedWorkout[];
}

/** What an import does to the plan. */
export interface PlanImport {
  merged: WorkoutPlanEntry[];
  /** They have left intervals.icu, and so the plan. */
  gone: WorkoutPlanEntry[];
  /** They stay as they were changed here. */
  edited: WorkoutPlanEntry[];
}

/**
 * One entry for each event: the one that came from it, or else one of its day and name whose own event has gone. Own
 * workouts win over such a namesake, and a changed one has to be compiled anew.
 */
export function mergeImported(
  before: WorkoutPlan,
  { from, to, entries, skipped }: PlannedThere,
  removed: readonly string[] = [],
): PlanImport {
  const mirrored = new Set(
    [...before.map(({ uid }) => uid), ...removed].map((uid) => EXTERNAL_ID_PREFIX + uid),
  );
  const marks = new Set([...entries, ...skipped].map(({ eventId }) => String(eventId)));
  for (const { externalId } of entries) if (externalId) marks.add(externalId);
  const isThere = ({ icuEventId, uid, edited: isEdited }: WorkoutPlanEntry) =>
    // The event of one that was moved here may lie on other days.
    (icuEventId !== undefined && (isEdited || marks.has(String(icuEventId)))) ||
    marks.has(EXTERNAL_ID_PREFIX + uid);

  const merged: WorkoutPlanEntry[] = [];
  const edited: WorkoutPlanEntry[] = [];
  let plan = before;
  for (const { date, mode, name, workout, sport, eventId, externalId } of entries) {
    if (externalId && mirrored.has(externalId)) continue;
    const match =
      plan.find(({ icuEventId }) => eventId && String(icuEventId) === String(eventId)) ??
      plan.find((entry) => entry.date === date && entry.workoutName === name && !isThere(entry));
    if (match?.icuOwned) continue;
    if (match?.edited) {
      edited.push({ ...match, eventDate: date });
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
  // What lies in the past may have been done.
  const first = from > today() ? from : today();
  const gone = plan.filter(
    (entry) =>
      entry.icuOwned === false &&
      entry.icuEventId !== undefined &&
      !isThere(entry) &&
      entry.date >= first &&
      entry.date <= to,
  );
  return { merged, gone, edited };
}

const namesOf = (entries: readonly WorkoutPlanEntry[]) =>
  entries.map(({ workoutName }) => workoutName).join(', ');

export function importedText(
  { entries, skipped }: PlannedThere,
  { merged, gone, edited }: PlanImport,
  forWatch: boolean,
): string {
  const aimless = entries.filter(({ lacksTargets }) => lacksTargets);
  const sentences = [
    merged.length &&
      `${t.workoutCalendarImported(merged.length)}${forWatch ? ` ${t.workoutCalendarImportCompileHint}` : ''}`,
    gone.length &&
      either(
        `No longer planned there, and removed here: ${namesOf(gone)}.`,
        `Plus prévues là-bas, et supprimées ici : ${namesOf(gone)}.`,
      ),
    edited.length &&
      either(
        `Left as you edited here: ${namesOf(edited)}. To get the version of intervals.icu, remove yours first.`,
        `Gardées telles que vous les avez modifiées ici : ${namesOf(edited)}. Pour obtenir la version d’intervals.icu, supprimez d’abord la vôtre.`,
      ),
    aimless.length &&
      either(
        `Without some of their targets, as intervals.icu lacks your thresholds or maximum heart rate for the sport: ${aimless.map(({ name }) => name).join(', ')}.`,
        `Sans certaines de leurs cibles, car il manque à intervals.icu vos seuils ou votre fréquence cardiaque maximale pour ce sport : ${aimless.map(({ name }) => name).join(', ')}.`,
      ),
  ].filter(Boolean);
  if (!merged.length && !gone.length) {
    sentences.unshift(
      entries.length + skipped.length
        ? either('Nothing new in that range.', 'Rien de nouveau sur cette période.')
        : t.workoutCalendarImportNone,
    );
  }
  return sentences.join(' ') + withReasons(either('Skipped', 'Ignorées'), skipped);
}
