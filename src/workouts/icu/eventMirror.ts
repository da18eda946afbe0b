import { firstLetters } from '../../base/letters.ts';
import type { WorkoutSchema } from '../../library/workouts/workoutSchema.ts';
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
import { isBikeComputer } from '../steps/deviceCaps.ts';
import { type AthleteHeart, heartFor } from './heartRates.ts';
import { workoutText } from './workoutText.ts';

/** Shows a planned workout in the athlete's calendar on intervals.icu. */

export type MirroredEntry = Pick<WorkoutPlanEntry, 'date' | 'device' | 'mode' | 'icuEventId'> & {
  uid: string;
  workout: WorkoutSchema;
};

export type EventId = WorkoutPlanEntry['icuEventId'];

/** Marks the events of this app. */
export const EXTERNAL_ID_PREFIX = 'talvor:';

export const newUid = (): string =>
  phone().clock.now().toString(36) + Math.random().toString(36).slice(2, 10);

/** By a part of the sport mode's name; the first that fits counts. */
const SPORT_TYPES: [word: string, type: string][] = [
  ['vélo', 'Ride'],
  ['run', 'Run'],
  ['trail', 'Run'],
  ['walk', 'Walk'],
  ['hik', 'Walk'],
  ['openwater', 'OpenWaterSwim'],
  ['open water', 'OpenWaterSwim'],
  ['swim', 'Swim'],
  ['row', 'Rowing'],
  ['ski', 'NordicSki'],
  ['course', 'Run'],
  ['marche', 'Walk'],
  ['rando', 'Walk'],
  ['eau libre', 'OpenWaterSwim'],
  ['natation', 'Swim'],
  ['piscine', 'Swim'],
  ['aviron', 'Rowing'],
];

export function sportType(device?: string, mode = ''): string {
  const found = isBikeComputer(device)
    ? undefined
    : SPORT_TYPES.find(([word]) => mode.toLowerCase().includes(word));
  return found?.[1] ?? 'Ride';
}

const LONGEST_NAME = 80;

/** The service takes the steps as text, and reads them out of the description. */
export function eventBody({ uid, date, workout, device, mode }: MirroredEntry, heart?: AthleteHeart) {
  const type = sportType(device, mode);
  return {
    category: 'WORKOUT',
    start_date_local: `${date}T00:00:00`,
    name: firstLetters(workout.name, LONGEST_NAME) || 'Workout',
    type,
    external_id: EXTERNAL_ID_PREFIX + uid,
    description: `Made in dravik.\n\n${workoutText(workout, { heart, hasPace: type !== 'Ride' })}`,
  };
}

/** Asked only for workouts that aim at heart rates. */
async function heartOf({ workout, device, mode }: MirroredEntry): Promise<AthleteHeart | undefined> {
  if (!workout.steps.some(({ target }) => target?.targetName === 'hr')) return undefined;
  const athlete = firstRecord(await intervalsAnswer('/athlete/{me}', '/athlete'));
  return heartFor(sportType(device, mode), athlete.sportSettings);
}

const EVENTS = '/athlete/{me}/events';

/** The id comes from outside: it must not lead to another address. */
const eventPath = (id: EventId) => `${EVENTS}/${encodeURIComponent(String(id))}`;

const refused = ({ status }: HttpResponse) => new Error(refusalText(status, '/events'));

const idIn = async (response: HttpResponse): Promise<EventId> => {
  const { id } = asRecord(await response.json().catch(() => null));
  return (id ?? undefined) as EventId;
};

/** Answers the id of the event, which is made anew when it has gone; none while no account is connected. */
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

/** The events of this app between two days, by the uid of their entry. */
export async function findOwnEvents(oldest: string, newest: string): Promise<Map<string, EventId>> {
  if (!(await getIntervalsIcuCredentials())) return new Map();
  const found = await intervalsRecords(workoutsPath(oldest, newest), '/events');
  const own = found.filter(({ external_id }) => String(external_id ?? '').startsWith(EXTERNAL_ID_PREFIX));
  return new Map(
    own.map(({ external_id, id }) => [String(external_id).slice(EXTERNAL_ID_PREFIX.length), id as EventId]),
  );
}

/** Done, too, when the event was gone already. */
export async function deleteEvent(id: EventId): Promise<void> {
  const response = await askIntervals(eventPath(id), { method: 'DELETE' });
  if (response && !response.ok && response.status !== 404) throw refused(response);
}
