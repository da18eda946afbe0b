import { t } from '../../app/texts/texts.ts';
import { typedDay } from '../../base/dates.ts';
import { either } from '../../base/language.ts';
import { resultsInOrder } from '../../base/runs.ts';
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

/** An event, with the steps that could be read of it. */
type EventThere = PlannedEvent & Partial<IcuWorkoutEntry>;

/** What intervals.icu plans between two days, and what became there of the plan's other events. */
export interface PlannedThere {
  /** The plan as it was when intervals.icu was asked. */
  asked: WorkoutPlan;
  /** Own entries that had left it, and whose events may still stand there. */
  removed: readonly Removal[];
  athlete: string;
  events: readonly EventThere[];
  skipped: readonly SkippedWorkout[];
  /** Entries whose events have gone. */
  gone: readonly WorkoutPlanEntry[];
}

const isOf = ({ icuEventId, uid }: WorkoutPlanEntry, { eventId, externalId }: PlannedEvent): boolean =>
  (eventId !== undefined && String(icuEventId) === String(eventId)) ||
  externalId === EXTERNAL_ID_PREFIX + uid;

/** Whether an entry does what its event does: not while a change that was made here is still to be sent, or never will be. */
const follows = ({ icuEventId, edited, icuUnsent }: WorkoutPlanEntry): boolean =>
  icuEventId !== undefined && !edited && !icuUnsent;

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
  // They may have been moved beyond these days.
  const elsewhere: (PlannedEvent | null)[] = [];
  const asking = resultsInOrder(missing, ({ icuEventId }) => findEvent(icuEventId));
  for await (const event of asking) elsewhere.push(event);
  return {
    asked: plan,
    removed,
    athlete,
    skipped,
    events: [...found, ...elsewhere.filter((event) => event !== null)],
    gone: missing.filter((_, i) => !elsewhere[i]),
  };
}

/** What an import does to the plan. */
export interface PlanImport {
  /** Entries as they are now, each with its event. */
  changed: { entry: WorkoutPlanEntry; event: EventThere }[];
  /** They have left intervals.icu, and so the plan. */
  gone: WorkoutPlanEntry[];
}

/**
 * One entry for each event: the one that came from it, or else one of its day and name whose own event has gone. What
 * changed here since intervals.icu was asked stays.
 */
export function mergeImported(
  before: WorkoutPlan,
  { asked, removed, athlete, events, gone }: PlannedThere,
): PlanImport {
  const changed: PlanImport['changed'] = [];
  const left = gone.filter((entry) => before.includes(entry));
  const known = new Set([...asked, ...removed].map(({ uid }) => EXTERNAL_ID_PREFIX + uid));
  // The event of one that was moved here may lie on other days.
  const isThere = (entry: WorkoutPlanEntry) => entry.edited || events.some((event) => isOf(entry, event));
  let plan: WorkoutPlan = before.filter((entry) => !(entry.icuOwned && left.includes(entry)));
  for (const event of events) {
    const { date, name, workout, externalId = '' } = event;
    const isNamesake = (entry: WorkoutPlanEntry) =>
      entry.date === date && entry.workoutName === name && !isThere(entry);
    const ofEvent = plan.find((entry) => isOf(entry, event));
    if (!ofEvent && (!workout || known.has(externalId))) continue;
    const held = ofEvent ?? plan.find(isNamesake);
    if (held?.icuOwned && !(follows(held) && asked.includes(held))) continue;
    const entry = held?.edited ? { ...held, eventDate: date } : asThere(event, athlete, held);
    plan = putEntry(entry)(plan);
    changed.push({ entry, event });
  }
  return { changed, gone: left.filter(({ uid }) => !changed.some(({ entry }) => entry.uid === uid)) };
}

/** Own workouts keep their steps, and a changed one has to be compiled anew. */
function asThere(
  { date, time, name, eventId, sport, maxHr, workout }: EventThere,
  icuAthlete: string,
  before: WorkoutPlanEntry = { date, workoutName: '', uid: newUid(), icuOwned: false },
): WorkoutPlanEntry {
  const entry = {
    ...before,
    date,
    time,
    icuEventId: eventId,
    icuAthlete,
    sport: sport ?? before.sport,
  };
  if (workout && !before.icuOwned) {
    const isSame = before.workout && compiledPart(before.workout) === compiledPart(workout);
    return { ...entry, workoutName: name, workout, maxHr, compiled: isSame ? before.compiled : undefined };
  }
  // Of a long name, an event has the beginning.
  const isRenamed = entry.workout && eventName(entry.workout) !== name;
  return isRenamed ? { ...entry, workoutName: name, workout: { ...entry.workout!, name } } : entry;
}

const namesOf = (entries: readonly WorkoutPlanEntry[]) =>
  [...new Set(entries.map(({ workoutName }) => workoutName))].join(', ');
const namesIn = (changed: PlanImport['changed']) => namesOf(changed.map(({ entry }) => entry));

export function importedText(
  { asked, events, skipped }: PlannedThere,
  { changed, gone }: PlanImport,
  forWatch: boolean,
): string {
  const edited = changed.filter(({ entry }) => entry.edited);
  const followed = changed.filter(({ entry, event }) => entry.icuOwned || !event.workout);
  const imported = changed.filter((one) => !edited.includes(one) && !followed.includes(one));
  const aimless = imported.filter(({ event }) => event.lacksTargets);
  const ramps = imported.filter(({ event }) => event.hasRamps);
  const news = followed.filter(({ entry }) => {
    const was = asked.find(({ uid }) => uid === entry.uid);
    return was && (byDate(was, entry) || was.workoutName !== entry.workoutName);
  });
  const sentences = [
    imported.length &&
      `${t.workoutCalendarImported(imported.length)}${forWatch ? ` ${t.workoutCalendarImportCompileHint}` : ''}`,
    news.length &&
      either(
        `Moved or renamed there, and so here: ${namesIn(news)}.`,
        `Déplacées ou renommées là-bas, et donc ici : ${namesIn(news)}.`,
      ),
    gone.length &&
      either(
        `No longer planned there, and removed here: ${namesOf(gone)}.`,
        `Plus prévues là-bas, et supprimées ici : ${namesOf(gone)}.`,
      ),
    edited.length &&
      either(
        `Left as you edited here: ${namesIn(edited)}. To get the version of intervals.icu, remove yours first.`,
        `Gardées telles que vous les avez modifiées ici : ${namesIn(edited)}. Pour obtenir la version d’intervals.icu, supprimez d’abord la vôtre.`,
      ),
    aimless.length &&
      either(
        `Without some of their targets, as intervals.icu lacks your thresholds or maximum heart rate for the sport: ${namesIn(aimless)}.`,
        `Sans certaines de leurs cibles, car il manque à intervals.icu vos seuils ou votre fréquence cardiaque maximale pour ce sport : ${namesIn(aimless)}.`,
      ),
    ramps.length &&
      either(
        `Ramps became one range, from their lowest to their highest value, in ${namesIn(ramps)}.`,
        `Les rampes sont devenues une seule plage, de leur valeur la plus basse à la plus haute, dans ${namesIn(ramps)}.`,
      ),
  ].filter(Boolean);
  if (![imported, news, gone].some(({ length }) => length)) {
    sentences.unshift(
      events.length
        ? either('Nothing new in that range.', 'Rien de nouveau sur cette période.')
        : t.workoutCalendarImportNone,
    );
  }
  return sentences.join(' ') + withReasons(either('Skipped', 'Ignorées'), skipped);
}
