import { t } from '../../app/texts/texts.ts';
import { typedDay } from '../../base/dates.ts';
import { either } from '../../base/language.ts';
import { today } from '../../phone/today.ts';
import { getIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import { EXTERNAL_ID_PREFIX, eventName, findEvent, newUid } from '../icu/eventMirror.ts';
import {
  fetchIntervalsWorkouts,
  type IcuWorkoutEntry,
  type PlannedEvent,
  type SkippedWorkout,
} from '../icu/plannedWorkouts.ts';
import { byDate, putEntry, type WorkoutPlan, type WorkoutPlanEntry } from '../plan/planStore.ts';
import { withReasons } from '../plan/withReasons.ts';
import { compiledPart, dateProblem } from './calendarState.ts';
import { type Removal, removals } from './ownEvents.ts';

/** What becomes of the workouts that are planned on intervals.icu when they are brought into the plan. */

/** What is wrong with the days between which an import looks; "" when nothing is. */
export function importProblem({ importFrom, importTo }: { importFrom: string; importTo: string }): string {
  const [first, last] = [typedDay(importFrom), typedDay(importTo)];
  if (!first || !last) return dateProblem(importFrom) || dateProblem(importTo);
  if (first <= last) return '';
  return either('The first day comes after the last one.', 'Le premier jour vient après le dernier.');
}

/** What intervals.icu plans between two days, and what became there of the plan's other events. */
export interface PlannedThere {
  /** The plan as it was when intervals.icu was asked. */
  asked: WorkoutPlan;
  /** Own entries that had left it, and whose events may still stand there. */
  removed: readonly Removal[];
  athlete: string;
  entries: readonly IcuWorkoutEntry[];
  skipped: readonly SkippedWorkout[];
  /** They stand on other days by now. */
  moved: readonly PlannedEvent[];
  /** Entries whose events have gone. */
  gone: readonly WorkoutPlanEntry[];
}

const isOf = ({ icuEventId, uid }: WorkoutPlanEntry, { eventId, externalId }: PlannedEvent): boolean =>
  (eventId !== undefined && String(icuEventId) === String(eventId)) ||
  externalId === EXTERNAL_ID_PREFIX + uid;

/** Rejects when intervals.icu can't be asked. */
export async function plannedThere(plan: WorkoutPlan, from: string, to: string): Promise<PlannedThere> {
  const { athleteId: athlete = '' } = (await getIntervalsIcuCredentials()) ?? {};
  const removed = await removals.get();
  const { entries, skipped } = await fetchIntervalsWorkouts(from, to);
  const found = [...entries, ...skipped];
  // What lies in the past may have been done, and another athlete's calendar says nothing of this one's.
  const missing = plan.filter(
    (entry) =>
      follows(entry) &&
      entry.icuAthlete === athlete &&
      entry.date >= [from, today()].sort()[1]! &&
      entry.date <= to &&
      !found.some((event) => isOf(entry, event)),
  );
  const events = await Promise.all(missing.map(({ icuEventId }) => findEvent(icuEventId)));
  return {
    ...{ asked: plan, removed, athlete, entries, skipped },
    moved: events.filter((event) => event !== null),
    gone: missing.filter((_, i) => !events[i]),
  };
}

/** Whether an entry does what its event does: not while a change that was made here is still to be sent, or never will be. */
const follows = ({ icuEventId, edited, icuUnsent }: WorkoutPlanEntry): boolean =>
  icuEventId !== undefined && !edited && !icuUnsent;

/** What an import does to the plan. */
export interface PlanImport {
  merged: WorkoutPlanEntry[];
  /** They were moved or renamed on intervals.icu, and so here. */
  followed: WorkoutPlanEntry[];
  /** They have left intervals.icu, and so the plan. */
  gone: WorkoutPlanEntry[];
  /** They stay as they were changed here. */
  edited: WorkoutPlanEntry[];
}

/** What intervals.icu answered changes the plan as it is by now: what changed here meanwhile stays. */
export function mergeImported(before: WorkoutPlan, there: PlannedThere): PlanImport {
  const { asked, athlete, entries, skipped, moved } = there;
  const followed = before
    .filter((entry) => follows(entry) && asked.includes(entry))
    .flatMap((entry) => {
      const isTheirs = (event: PlannedEvent) => isOf(entry, event);
      const event = (entry.icuOwned && entries.find(isTheirs)) || [...skipped, ...moved].find(isTheirs);
      return event ? asThere(entry, event, athlete) : [];
    });
  const left = there.gone.filter((entry) => before.includes(entry));
  const { merged, edited } = fromCoach(
    before.filter((entry) => !(entry.icuOwned && left.includes(entry))),
    there,
  );
  const gone = left.filter(({ uid }) => !merged.some((entry) => entry.uid === uid));
  return { merged, followed, gone, edited };
}

function asThere(
  entry: WorkoutPlanEntry,
  { date, time, name, eventId, sport }: PlannedEvent & Pick<IcuWorkoutEntry, 'sport'>,
  icuAthlete: string,
): WorkoutPlanEntry {
  const { workout } = entry;
  // Of a long name, an event has the beginning.
  const isRenamed = workout && eventName(workout) !== name;
  return {
    ...entry,
    ...{ date, time, icuEventId: eventId, icuAthlete, sport: entry.sport ?? sport },
    ...(isRenamed && { workoutName: name, workout: { ...workout, name } }),
  };
}

/**
 * One entry for each event: the one that came from it, or else one of its day and name whose own event has gone. Own
 * workouts win over such a namesake, and a changed one has to be compiled anew.
 */
function fromCoach(
  before: WorkoutPlan,
  { asked, removed, athlete, entries, skipped, moved }: PlannedThere,
): Pick<PlanImport, 'merged' | 'edited'> {
  const own = new Set([...before, ...asked, ...removed].map(({ uid }) => EXTERNAL_ID_PREFIX + uid));
  const events = [...entries, ...skipped, ...moved];
  // The event of one that was moved here may lie on other days.
  const isThere = (entry: WorkoutPlanEntry) => entry.edited || events.some((event) => isOf(entry, event));
  const merged: WorkoutPlanEntry[] = [];
  const edited: WorkoutPlanEntry[] = [];
  let plan = before;
  for (const event of entries) {
    const { date, time, name, workout, sport, maxHr, eventId, externalId } = event;
    if (externalId && own.has(externalId)) continue;
    const match =
      plan.find((entry) => isOf(entry, event)) ??
      plan.find((entry) => entry.date === date && entry.workoutName === name && !isThere(entry));
    if (match?.icuOwned) continue;
    if (match?.edited) {
      edited.push({ ...match, eventDate: date });
      continue;
    }
    const isSame = match?.workout && compiledPart(match.workout) === compiledPart(workout);
    const entry: WorkoutPlanEntry = {
      date,
      ...(time && { time }),
      workoutName: name,
      workout,
      uid: match?.uid ?? newUid(),
      icuOwned: false,
      ...(eventId && { icuEventId: eventId, icuAthlete: athlete }),
      ...(sport && { sport }),
      ...(maxHr && { maxHr }),
      ...(isSame && match.compiled && { compiled: match.compiled }),
    };
    plan = putEntry(entry)(plan);
    merged.push(entry);
  }
  return { merged, edited };
}

const namesOf = (entries: readonly WorkoutPlanEntry[]) =>
  entries.map(({ workoutName }) => workoutName).join(', ');

export function importedText(
  { asked, entries, skipped }: PlannedThere,
  { merged, followed, gone, edited }: PlanImport,
  forWatch: boolean,
): string {
  const isNews = (entry: WorkoutPlanEntry) =>
    asked.some(
      (was) => was.uid === entry.uid && (byDate(was, entry) || was.workoutName !== entry.workoutName),
    );
  const news = followed.filter(isNews);
  const listed = (some: readonly IcuWorkoutEntry[]) => some.map(({ name }) => name).join(', ');
  const brought = entries.filter(({ eventId }) => merged.some(({ icuEventId }) => icuEventId === eventId));
  const aimless = brought.filter(({ lacksTargets }) => lacksTargets);
  const ramps = brought.filter(({ hasRamps }) => hasRamps);
  const sentences = [
    merged.length &&
      `${t.workoutCalendarImported(merged.length)}${forWatch ? ` ${t.workoutCalendarImportCompileHint}` : ''}`,
    news.length &&
      either(
        `Moved or renamed there, and so here: ${namesOf(news)}.`,
        `Déplacées ou renommées là-bas, et donc ici : ${namesOf(news)}.`,
      ),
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
        `Without some of their targets, as intervals.icu lacks your thresholds or maximum heart rate for the sport: ${listed(aimless)}.`,
        `Sans certaines de leurs cibles, car il manque à intervals.icu vos seuils ou votre fréquence cardiaque maximale pour ce sport : ${listed(aimless)}.`,
      ),
    ramps.length &&
      either(
        `Ramps became one range, from their lowest to their highest value, in ${listed(ramps)}.`,
        `Les rampes sont devenues une seule plage, de leur valeur la plus basse à la plus haute, dans ${listed(ramps)}.`,
      ),
  ].filter(Boolean);
  if (![merged, news, gone].some(({ length }) => length)) {
    sentences.unshift(
      entries.length + skipped.length
        ? either('Nothing new in that range.', 'Rien de nouveau sur cette période.')
        : t.workoutCalendarImportNone,
    );
  }
  return sentences.join(' ') + withReasons(either('Skipped', 'Ignorées'), skipped);
}
