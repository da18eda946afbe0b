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

/** Imports the workouts planned on intervals.icu into the plan. */

/** Says what is wrong with the dates of an import, or returns "". */
export function importProblem({ importFrom, importTo }: { importFrom: string; importTo: string }): string {
  const [first, last] = [typedDay(importFrom), typedDay(importTo)];
  if (!first || !last) return dateProblem(importFrom) || dateProblem(importTo);
  if (first <= last) return '';
  return either('The first day comes after the last one.', 'Le premier jour vient après le dernier.');
}

/** An event, with its steps if they could be read. */
type EventThere = PlannedEvent & Partial<IcuWorkoutEntry>;

/** What is planned on intervals.icu between two days, and what has happened there to the other events of the plan. */
export interface PlannedThere {
  /** The plan as it was when intervals.icu was asked. */
  asked: WorkoutPlan;
  /** Entries made here that were removed from the plan, but whose events may still be there. */
  removed: readonly Removal[];
  athlete: string;
  events: readonly EventThere[];
  skipped: readonly SkippedWorkout[];
  /** Entries whose events are gone. */
  gone: readonly WorkoutPlanEntry[];
}

const isOf = ({ icuEventId, uid }: WorkoutPlanEntry, { eventId, externalId }: PlannedEvent): boolean =>
  (eventId !== undefined && String(icuEventId) === String(eventId)) ||
  externalId === EXTERNAL_ID_PREFIX + uid;

/**
 * Whether an entry follows changes of its event. It doesn't while a change made here is still unsent, or when that will
 * never be sent.
 */
const follows = ({ icuEventId, edited, icuUnsent }: WorkoutPlanEntry): boolean =>
  icuEventId !== undefined && !edited && !icuUnsent;

/** Rejects when intervals.icu can't be asked. */
export async function plannedThere(plan: WorkoutPlan, from: string, to: string): Promise<PlannedThere> {
  const { athleteId: athlete = '' } = (await getIntervalsIcuCredentials()) ?? {};
  const removed = await removals.get();
  const { entries, skipped } = await fetchIntervalsWorkouts(from, to);
  const found = [...entries, ...skipped];
  // A past workout may have been done. And another athlete's calendar says nothing about this one's.
  const missing = plan.filter(
    (entry) =>
      follows(entry) &&
      entry.icuAthlete === athlete &&
      entry.date >= [from, today()].sort()[1]! &&
      entry.date <= to &&
      !found.some((event) => isOf(entry, event)),
  );
  // These may have been moved beyond the requested days.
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
  /** The entries after the import, each with its event. */
  changed: { entry: WorkoutPlanEntry; event: EventThere }[];
  /** Entries that are gone from intervals.icu, and so from the plan. */
  gone: WorkoutPlanEntry[];
}

/**
 * Matches each event with one entry: the one that came from it, or otherwise one with the same date and name whose own
 * event is gone. Changes made here since the request was sent are kept.
 */
export function mergeImported(
  before: WorkoutPlan,
  { asked, removed, athlete, events, gone }: PlannedThere,
): PlanImport {
  const changed: PlanImport['changed'] = [];
  const left = gone.filter((entry) => before.includes(entry));
  const known = new Set([...asked, ...removed].map(({ uid }) => EXTERNAL_ID_PREFIX + uid));
  // An entry that was moved here may have its event on other days.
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

/** Workouts made here keep their steps. A changed workout has to be compiled again. */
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
  // An event only has the beginning of a long name.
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
        `Moved or renamed on intervals.icu, and now here too: ${namesIn(news)}.`,
        `Déplacées ou renommées sur intervals.icu, et maintenant ici aussi : ${namesIn(news)}.`,
      ),
    gone.length &&
      either(
        `No longer planned on intervals.icu, so removed here: ${namesOf(gone)}.`,
        `Plus prévues sur intervals.icu, donc supprimées ici : ${namesOf(gone)}.`,
      ),
    edited.length &&
      either(
        `Kept as edited here: ${namesIn(edited)}. To get the version from intervals.icu, remove yours first.`,
        `Gardées telles que vous les avez modifiées ici : ${namesIn(edited)}. Pour obtenir la version d’intervals.icu, supprimez d’abord la vôtre.`,
      ),
    aimless.length &&
      either(
        `Some targets are missing, because intervals.icu lacks your thresholds or maximum heart rate for the sport: ${namesIn(aimless)}.`,
        `Il manque certaines cibles, car intervals.icu ne connaît pas vos seuils ou votre fréquence cardiaque maximale pour ce sport : ${namesIn(aimless)}.`,
      ),
    ramps.length &&
      either(
        `Ramps were replaced by a single range, from their lowest to their highest value, in ${namesIn(ramps)}.`,
        `Les rampes ont été remplacées par une seule plage, de leur valeur la plus basse à la plus haute, dans ${namesIn(ramps)}.`,
      ),
  ].filter(Boolean);
  if (![imported, news, gone].some(({ length }) => length)) {
    sentences.unshift(
      events.length
        ? either('Nothing new on those days.', 'Rien de nouveau à ces dates.')
        : t.workoutCalendarImportNone,
    );
  }
  return sentences.join(' ') + withReasons(either('Skipped', 'Ignorées'), skipped);
}
