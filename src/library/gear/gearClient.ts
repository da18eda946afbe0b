import { either } from '../../base/language.ts';
import { asRecord, firstText, records } from '../../phone/answers.ts';
import type { HttpRequest } from '../../phone/http.ts';
import { today } from '../../phone/today.ts';
import { intervalsAnswer, unreadable } from '../../services/intervalsClient.ts';
import { logTypeOf } from './gearKinds.ts';
import { isSameReminder, type ReminderValues } from './gearRecords.ts';
import { normGear, type RemoteGear } from './remoteGear.ts';

/** The fields to write. Only those given are sent. */
export interface GearPatch {
  id?: string;
  name?: string;
  type?: string;
  component?: boolean;
  componentIds?: readonly string[];
  retired?: boolean;
}

const bodyOf = ({ id, name, type, component, componentIds, retired }: GearPatch) => ({
  id,
  name,
  type: type && logTypeOf(type),
  component,
  component_ids: componentIds,
  // The service ignores null.
  retired: retired === undefined ? undefined : retired ? today() : '',
});

const reminderBodyOf = ({ name, distanceM, timeS, days, activities }: ReminderValues) => ({
  name,
  distance: distanceM,
  time: timeS,
  days,
  activities,
});

const request = (method: HttpRequest['method'], path: string, json?: unknown): Promise<unknown> =>
  intervalsAnswer(`/athlete/{me}/gear${path}`, 'gear', { method, json });

const segment = (id: string) => `/${encodeURIComponent(id)}`;
const reminderPath = (gearId: string, id: string) => `${segment(gearId)}/reminder${segment(id)}`;

export async function listGear(): Promise<RemoteGear[]> {
  const answer = await request('GET', '');
  const list = Array.isArray(answer) ? answer : asRecord(answer).gear;
  // If any other answer passed for an empty list, the gear here would be deleted.
  if (!Array.isArray(list)) throw unreadable();
  return list.map(normGear);
}

export async function createGear(patch: GearPatch): Promise<string> {
  const answer = await request('POST', '', bodyOf({ ...patch, retired: patch.retired || undefined }));
  const { id, gearId } = asRecord(answer);
  const remoteId = firstText(id, gearId);
  if (!remoteId) throw unreadable();
  return remoteId;
}

export async function updateGear(gearId: string, patch: GearPatch): Promise<void> {
  const answer = await request('PUT', segment(gearId), bodyOf({ ...patch, id: gearId }));
  if (patch.retired === false && normGear(answer).retired) {
    throw new Error(
      either(
        'It’s still retired on intervals.icu. Put it back in use there.',
        'Il est toujours hors service sur intervals.icu. Remettez-le en service là-bas.',
      ),
    );
  }
}

export async function deleteGear(gearId: string): Promise<void> {
  await request('DELETE', segment(gearId));
}

/** Replaces gear, and returns the id of the new one. The answer lists both. Nothing in the app calls this yet. */
export async function replaceGear(gearId: string): Promise<string> {
  const gear = records(await request('POST', `${segment(gearId)}/replace`)).map(normGear);
  return gear.find(({ id, retired }) => id !== gearId && !retired)?.id ?? '';
}

/** Returns the new reminder's id, or "". The answer is the whole gear, and the last matching reminder is the new one. */
export async function addReminder(gearId: string, values: ReminderValues): Promise<string> {
  const answer = await request('POST', `${segment(gearId)}/reminder`, reminderBodyOf(values));
  const { reminders } = normGear(answer);
  return reminders.filter((reminder) => isSameReminder(reminder, values)).at(-1)?.id ?? '';
}

export async function updateReminder(
  gearId: string,
  reminderId: string,
  values: ReminderValues,
  reset = false,
  snoozeDays = 0,
): Promise<void> {
  const query = `?reset=${reset}&snoozeDays=${snoozeDays}`;
  await request('PUT', reminderPath(gearId, reminderId) + query, reminderBodyOf(values));
}

export async function deleteReminder(gearId: string, reminderId: string): Promise<void> {
  await request('DELETE', reminderPath(gearId, reminderId));
}

/** Sets the gear of an activity on intervals.icu. */
export async function setActivityGear(activityId: string, gearId: string): Promise<void> {
  const json = { gear: { id: gearId } };
  await intervalsAnswer(`/activity${segment(activityId)}`, 'set gear', { method: 'PUT', json });
}
