import { DAY_MS } from '../../base/calendarDays.ts';
import { phone } from '../../phone/phone.ts';
import { addReminder, deleteReminder, updateReminder } from './gearClient.ts';
import type { ReminderValues } from './gearRecords.ts';
import {
  type Gear,
  type GearReminder,
  getGearById,
  getGearLedger,
  newLocalId,
  purgeReminder,
  upsertReminder,
} from './gearStore.ts';
import { computeGearTotals, mirrorBase } from './gearUsage.ts';

/** From here on the reminder counts. The gear's totals may have come in since the screen read them. */
async function startingNow(gearId: string) {
  const gear = await getGearById(gearId);
  const total = gear && computeGearTotals([mirrorBase(gear)], await getGearLedger()).get(gearId);
  const now = phone().clock.now();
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

/** Where intervals.icu knows the gear, it must take the reminder first, or nothing is stored. */
export async function createReminderNow(
  { id: gearId, remoteId }: Gear,
  values: ReminderValues,
): Promise<void> {
  const reminderRemoteId = remoteId ? (await addReminder(remoteId, values)) || null : null;
  await upsertReminder({
    ...values,
    ...(await startingNow(gearId)),
    id: newLocalId('rem'),
    remoteId: reminderRemoteId,
    gearId,
    deleted: false,
  });
}

/** Tells intervals.icu of a change, if it knows the reminder. The change holds here in any case. */
function tell(
  gear: Gear,
  reminder: GearReminder,
  send: (gearId: string, reminderId: string) => Promise<void>,
): void {
  if (gear.remoteId && reminder.remoteId) send(gear.remoteId, reminder.remoteId).catch(() => {});
}

export async function resetReminderNow(gear: Gear, reminder: GearReminder): Promise<void> {
  await upsertReminder({ ...reminder, ...(await startingNow(gear.id)) });
  tell(gear, reminder, (gearId, id) => updateReminder(gearId, id, reminder, true));
}

export async function snoozeReminderNow(gear: Gear, reminder: GearReminder, days: number): Promise<void> {
  const now = phone().clock.now();
  await upsertReminder({ ...reminder, snoozedUntil: now + days * DAY_MS, updatedAt: now });
  tell(gear, reminder, (gearId, id) => updateReminder(gearId, id, reminder, false, days));
}

export async function deleteReminderNow(gear: Gear, reminder: GearReminder): Promise<void> {
  await purgeReminder(reminder.id);
  tell(gear, reminder, deleteReminder);
}
