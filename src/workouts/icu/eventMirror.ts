import { firstLetters } from '../../base/letters.ts';
import { isRide } from '../../library/sports/fitSports.ts';
import { sportNameForIntervalsType } from '../../library/sports/sportNames.ts';
import { targetsOf, type WorkoutSchema } from '../../library/workouts/workoutSchema.ts';
import { asRecord, firstRecord } from '../../phone/answers.ts';
import type { HttpResponse } from '../../phone/http.ts';
import { phone } from '../../phone/phone.ts';
import {
  askIntervals,
  getIntervalsIcuCredentials,
  intervalsAnswer,
  intervalsRecords,
  refusalText,
  unreadable,
  workoutsPath,
} from '../../services/intervalsClient.ts';
import type { WorkoutPlanEntry } from '../plan/planStore.ts';
import { type AthleteHeart, heartFor } from './heartRates.ts';
import { type PlannedEvent, plannedIn } from './plannedWorkouts.ts';
import { workoutText } from './workoutText.ts';

/** Shows a planned workout in the athlete's calendar on intervals.icu. */

export type MirroredEntry = Pick<WorkoutPlanEntry, 'uid' | 'date' | 'time' | 'sport' | 'icuEventId'> & {
  workout: WorkoutSchema;
};

export type EventId = WorkoutPlanEntry['icuEventId'];

/** Marks the events that this app created. */
export const EXTERNAL_ID_PREFIX = 'talvor:';

export const newUid = (): string =>
  phone().clock.now().toString(36) + Math.random().toString(36).slice(2, 10);

const LONGEST_NAME = 80;

/** Shortens a workout's name to what an event keeps. */
export const eventName = ({ name }: WorkoutSchema): string =>
  firstLetters(name, LONGEST_NAME).trim() || 'Workout';

/** The service reads the steps from the text of the description. */
export function eventBody(
  { uid, date, time = '00:00', workout, sport }: MirroredEntry,
  heart?: AthleteHeart,
) {
  const hasPace = !isRide(sportNameForIntervalsType(sport));
  return {
    category: 'WORKOUT',
    start_date_local: `${date}T${time}:00`,
    name: eventName(workout),
    type: sport,
    external_id: EXTERNAL_ID_PREFIX + uid,
    description: `Made in dravik.\n\n${workoutText(workout, { heart, hasPace })}`,
  };
}

/** Requests the athlete's heart rates, but only for workouts with heart-rate targets. */
async function heartOf({ workout, sport }: MirroredEntry): Promise<AthleteHeart | undefined> {
  if (!workout.steps.flatMap(targetsOf).some(({ targetName }) => targetName === 'hr')) return undefined;
  const athlete = firstRecord(await intervalsAnswer('/athlete/{me}', '/athlete'));
  return heartFor(sport, athlete.sportSettings);
}

const EVENTS = '/athlete/{me}/events';

/** The id comes from outside, so it must not be able to change the address. */
const eventPath = (id: EventId) => `${EVENTS}/${encodeURIComponent(String(id))}`;

const refused = ({ status }: HttpResponse) => new Error(refusalText(status, '/events'));

const idIn = async (response: HttpResponse): Promise<EventId> => {
  const { id } = asRecord(await response.json().catch(() => null));
  return (id ?? undefined) as EventId;
};

/**
 * Returns the id of the event, which is created again if it is gone. Returns undefined while no account is connected.
 */
export async function pushEntry(entry: MirroredEntry): Promise<EventId> {
  if (!(await getIntervalsIcuCredentials())) return undefined;
  const json = eventBody(entry, await heartOf(entry));
  if (entry.icuEventId) {
    const updated = await askIntervals(eventPath(entry.icuEventId), { method: 'PUT', json });
    if (!updated) return undefined;
    if (updated.ok) return (await idIn(updated)) ?? entry.icuEventId;
    if (updated.status !== 404) throw refused(updated);
  }
  const created = await askIntervals(EVENTS, { method: 'POST', json });
  if (!created) return undefined;
  if (!created.ok) throw refused(created);
  const id = await idIn(created);
  if (!id) throw unreadable();
  return id;
}

/** Returns the events of this app between two days, by the uid of their entry. */
export async function findOwnEvents(oldest: string, newest: string): Promise<Map<string, EventId>> {
  if (!(await getIntervalsIcuCredentials())) return new Map();
  const found = await intervalsRecords(workoutsPath(oldest, newest), '/events');
  const own = found.filter(({ external_id }) => String(external_id ?? '').startsWith(EXTERNAL_ID_PREFIX));
  return new Map(
    own.map(({ external_id, id }) => [String(external_id).slice(EXTERNAL_ID_PREFIX.length), id as EventId]),
  );
}

/** Returns the current state of an event. Null when it is gone, or no longer a workout. */
export async function findEvent(id: EventId): Promise<PlannedEvent | null> {
  const response = await askIntervals(eventPath(id));
  if (response?.status === 404) return null;
  if (!response?.ok) throw response ? refused(response) : unreadable();
  const event = asRecord(await response.json().catch(() => null));
  if (!event.id) throw unreadable();
  return event.category === 'WORKOUT' ? plannedIn(event) : null;
}

/** Also succeeds when the event was already gone. */
export async function deleteEvent(id: EventId): Promise<void> {
  const response = await askIntervals(eventPath(id), { method: 'DELETE' });
  if (response && !response.ok && response.status !== 404) throw refused(response);
}
