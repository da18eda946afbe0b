import type { WorkoutSchema, WorkoutStep } from '../../library/workouts/workoutSchema.ts';
import { asRecord } from '../../phone/answers.ts';
import type { HttpResponse } from '../../phone/http.ts';
import { phone } from '../../phone/phone.ts';
import {
  askIntervals,
  getIntervalsIcuCredentials,
  intervalsRecords,
  refusalText,
  unreadable,
} from '../../services/intervalsClient.ts';
import type { WorkoutPlanEntry } from '../plan/planStore.ts';
import { isBikeComputer } from '../steps/deviceCaps.ts';
import { capitalised } from '../watchapps/guidedWorkout.ts';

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
  ['run', 'Run'],
  ['trail', 'Run'],
  ['walk', 'Walk'],
  ['hik', 'Walk'],
  ['openwater', 'OpenWaterSwim'],
  ['open water', 'OpenWaterSwim'],
  ['swim', 'Swim'],
  ['row', 'Rowing'],
  ['ski', 'NordicSki'],
];

export function sportType(device?: string, mode = ''): string {
  const found = isBikeComputer(device)
    ? undefined
    : SPORT_TYPES.find(([word]) => mode.toLowerCase().includes(word));
  return found?.[1] ?? 'Ride';
}

export const eventBody = ({ uid, date, workout, device, mode }: MirroredEntry) => ({
  category: 'WORKOUT',
  start_date_local: `${date}T00:00:00`,
  name: workout.name || 'Workout',
  type: sportType(device, mode),
  external_id: EXTERNAL_ID_PREFIX + uid,
  description: 'Made in dravik.',
  workout_doc: workoutDoc(workout),
});

interface DocStep {
  text: string;
  reps?: number;
  steps?: DocStep[];
  [member: string]: unknown;
}

export function workoutDoc({ steps }: WorkoutSchema): { steps: DocStep[] } {
  const doc: DocStep[] = [];
  let group: DocStep[] | null = null;
  for (const step of steps) {
    const { typeName, value } = step.type;
    if (typeName === 'repeatStart') {
      const reps = Math.trunc(value || 1);
      group = [];
      doc.push({ text: `${reps}x`, reps, steps: group });
    } else if (typeName === 'repeatEnd') group = null;
    else (group ?? doc).push(docStep(step));
  }
  return { steps: doc };
}

const LABELS: Record<string, string> = {
  warmup: 'Warm up',
  cooldown: 'Cool down',
  work: 'Interval',
  rest: 'Recovery',
};
const UNITS: Record<string, string> = { hr: 'bpm', power: 'w', cadence: 'rpm' };

function docStep({ type: { typeName }, duration, target }: WorkoutStep): DocStep {
  const length = Math.trunc(duration?.value ?? 0);
  const units = UNITS[target?.targetName ?? ''];
  const { min, max = min } = target?.valueRange ?? {};
  return {
    text: LABELS[typeName] ?? capitalised(typeName),
    ...(typeName === 'warmup' && { warmup: true }),
    ...(typeName === 'cooldown' && { cooldown: true }),
    ...(duration?.durationName === 'time' && { duration: length }),
    ...(duration?.durationName === 'distance' && { distance: length }),
    ...(target && units && min !== undefined && { [target.targetName]: { start: min, end: max, units } }),
  };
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
  const json = eventBody(entry);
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
  const range = `oldest=${oldest}&newest=${newest}`;
  const found = await intervalsRecords(`${EVENTS}?${range}&category=WORKOUT`, '/events');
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
