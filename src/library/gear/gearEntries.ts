import { phone } from '../../phone/phone.ts';
import { getGearLedger } from './activityGear.ts';
import { type Gear, type GearReminder, getAllGear, getReminders } from './gearStore.ts';
import {
  type GearTotal,
  isSnoozed,
  reminderPercentUsed,
  shownTotals,
  usageReader,
  type WearStatus,
  wearStatus,
} from './gearUsage.ts';

/** A reminder, with how far the gear is worn according to its limits. */
export interface WornReminder extends GearReminder {
  percent: number;
  /** Null while snoozed. */
  status: WearStatus;
}

export interface GearEntry extends Gear {
  total: GearTotal;
  reminders: WornReminder[];
}

/** All gear and parts with their totals and reminders. Sorted by name, with primary gear first. */
export async function readGear(): Promise<GearEntry[]> {
  const gear = await getAllGear();
  const ledger = await getGearLedger();
  const reminders = await Promise.all(gear.map(({ id }) => getReminders(id)));
  const totals = shownTotals(gear, ledger);
  const usageOf = usageReader(gear, ledger);
  const now = phone().clock.now();
  return gear.map((entry, i) => ({
    ...entry,
    total: totals.get(entry.id)!,
    reminders: (reminders[i] ?? []).map((reminder) => {
      const percent = reminderPercentUsed(reminder, usageOf(entry, reminder), now);
      return { ...reminder, percent, status: isSnoozed(reminder, now) ? null : wearStatus(percent) };
    }),
  }));
}
