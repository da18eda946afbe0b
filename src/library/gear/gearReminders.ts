import { phone } from '../../phone/phone.ts';
import { addReminder, deleteReminder, updateReminder } from './gearClient.ts';
import type { ReminderValues } from './gearRecords.ts';
import {
  type Gear,
  type GearReminder,
  getGearLedger,
  newLocalId,
  purgeReminder,
  upsertReminder,
} from './gearStore.ts';
import { computeGearTotals, mirrorBase } from './gearUsage.ts';

const DAY_MS = 86_400_000;

/** From here on the reminder counts. */
async function startingNow(gear: Gear) {
  const total = computeGearTotals([mirrorBase(gear)], await getGearLedger()).get(gear.id);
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
export async function createReminderNow(gear: Gear, values: ReminderValues): Promise<void> {
  const remoteId = gear.remoteId ? (await addReminder(gear.remoteId, values)) || null : null;
  await upsertReminder({
    ...values,
    ...(await startingNow(gear)),
    id: newLocalId('rem'),
    remoteId,
    gearId: gear.id,
    deleted: false,
  });
}

/** Tells intervals.icu of a change, if it knows the reminder. The change holds here in any case. */
async function tell(
  gear: Gear,
  reminder: GearReminder,
  send: (gearId: string, reminderId: string) => Promise<void>,
): Promise<void> {
  if (gear.remoteId && reminder.remoteId) await send(gear.remoteId, reminder.remoteId).catch(() => {});
}

export async function resetReminderNow(gear: Gear, reminder: GearReminder): Promise<void> {
  await tell(gear, reminder, (gearId, id) => updateReminder(gearId, id, reminder, true));
  await upsertReminder({ ...reminder, ...(await startingNow(gear)) });
}

export async function snoozeReminderNow(gear: Gear, reminder: GearReminder, days: number): Promise<void> {
  await tell(gear, reminder, (gearId, id) => updateReminder(gearId, id, reminder, false, days));
  const now = phone().clock.now();
  await upsertReminder({ ...reminder, snoozedUntil: now + days * DAY_MS, updatedAt: now });
}

export async function deleteReminderNow(gear: Gear, reminder: GearReminder): Promise<void> {
  await tell(gear, reminder, deleteReminder);
  await purgeReminder(reminder.id);
}
