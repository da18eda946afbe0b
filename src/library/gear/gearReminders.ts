import { DAY_MS } from '../../base/calendarDays.ts';
import { phone } from '../../phone/phone.ts';
import { getIntervalsIcuCredentials, isGone } from '../../services/intervalsClient.ts';
import { getGearLedger } from './activityGear.ts';
import { addReminder, deleteReminder, listGear, updateReminder } from './gearClient.ts';
import { isSameReminder, type ReminderValues } from './gearRecords.ts';
import {
  type Gear,
  type GearReminder,
  getAllGear,
  getGearById,
  getReminders,
  newLocalId,
  noteWaiting,
  purgeReminder,
  upsertReminder,
  type WaitingChange,
  waitingReminders,
} from './gearStore.ts';
import { computeGearTotals, mirrorBase } from './gearUsage.ts';

/**
 * The values of a reminder that starts counting now. Reads the gear's totals again, because they may have changed since
 * the screen read them.
 */
async function startingAt(now: number, gearId: string) {
  const gear = await getGearById(gearId);
  const total = gear && computeGearTotals([mirrorBase(gear)], await getGearLedger()).get(gearId);
  return {
    percentUsed: 0,
    snoozedUntil: null,
    startingDistanceM: total?.distanceM ?? 0,
    startingTimeS: total?.timeS ?? 0,
    startingActivities: total?.addedCount ?? 0,
    lastReset: now,
    updatedAt: now,
  };
}

/**
 * If intervals.icu knows the gear, it has to accept the reminder first, or nothing is stored. Without an account, the
 * reminder exists only here.
 */
export async function createReminderNow(
  { id: gearId, remoteId }: Gear,
  values: ReminderValues,
): Promise<void> {
  const isShared = (await getIntervalsIcuCredentials()) !== null;
  const reminderRemoteId = (isShared && remoteId && (await addOnce(gearId, remoteId, values))) || null;
  await upsertReminder({
    ...values,
    ...(await startingAt(phone().clock.now(), gearId)),
    id: newLocalId('rem'),
    remoteId: reminderRemoteId,
    gearId,
    deleted: false,
  });
}

/** Adds a reminder unless it is already there: the answer to an earlier try may have got lost. */
async function addOnce(gearId: string, remoteId: string, values: ReminderValues): Promise<string> {
  const known = new Set((await getReminders(gearId, true)).map((reminder) => reminder.remoteId));
  const findThere = async () =>
    (await listGear())
      .find(({ id }) => id === remoteId)
      ?.reminders.find((reminder) => !known.has(reminder.id) && isSameReminder(reminder, values))?.id;
  return (
    (await findThere()) ??
    addReminder(remoteId, values).catch(async (error) => {
      const id = await findThere().catch(() => undefined);
      if (id) return id;
      throw error;
    })
  );
}

/**
 * Sends intervals.icu a change that is already stored here, if it knows the reminder. If that fails, the change is sent
 * again later.
 */
async function noteAndSend(gear: Gear, reminder: GearReminder, change: WaitingChange): Promise<void> {
  if (!gear.remoteId || !reminder.remoteId) return;
  await noteWaiting(reminder.id, change);
  send(gear.remoteId, reminder, change).catch(() => {});
}

async function send(gearId: string, reminder: GearReminder, change: WaitingChange): Promise<void> {
  try {
    await sendChange(gearId, reminder, change);
  } catch (error) {
    // The reminder was deleted there, so there is nothing left to send. The next pull deletes it here.
    if (!isGone(error)) throw error;
  }
  await noteWaiting(reminder.id, '');
}

function sendChange(gearId: string, reminder: GearReminder, change: WaitingChange): Promise<void> {
  const remoteId = reminder.remoteId ?? '';
  if (change === 'delete') return deleteReminder(gearId, remoteId);
  if (change === 'reset') return updateReminder(gearId, remoteId, reminder, true);
  const days = Math.ceil(((reminder.snoozedUntil ?? 0) - phone().clock.now()) / DAY_MS);
  return updateReminder(gearId, remoteId, reminder, false, Math.max(0, days));
}

/** Sends the changes that couldn't be sent to intervals.icu before. */
export async function sendWaitingReminders(): Promise<void> {
  const waiting = await waitingReminders();
  if (!waiting.size) return;
  for (const gear of await getAllGear(true)) {
    for (const reminder of await getReminders(gear.id, true)) {
      const change = waiting.get(reminder.id);
      if (change && gear.remoteId) await send(gear.remoteId, reminder, change).catch(() => {});
    }
  }
}

const editTime = ({ updatedAt }: GearReminder) => Math.max(phone().clock.now(), updatedAt + 1);

export async function resetReminderNow(gear: Gear, reminder: GearReminder): Promise<void> {
  const reset = { ...reminder, ...(await startingAt(editTime(reminder), gear.id)) };
  await upsertReminder(reset);
  await noteAndSend(gear, reset, 'reset');
}

export async function snoozeReminderNow(gear: Gear, reminder: GearReminder, days: number): Promise<void> {
  const snoozedUntil = phone().clock.now() + days * DAY_MS;
  const snoozed = { ...reminder, snoozedUntil, updatedAt: editTime(reminder) };
  await upsertReminder(snoozed);
  await noteAndSend(gear, snoozed, 'snooze');
}

export async function deleteReminderNow(gear: Gear, reminder: GearReminder): Promise<void> {
  await purgeReminder(reminder.id);
  await noteAndSend(gear, reminder, 'delete');
}
