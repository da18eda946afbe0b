import { phone } from '../../phone/phone.ts';
import { getGearLedger } from './activityGear.ts';
import { type GearReminder, getAllGear, getReminders } from './gearStore.ts';
import { type GearUsage, isSnoozed, reminderPercentUsed, usageReader, wearStatus } from './gearUsage.ts';

export interface GearAlert {
  gearId: string;
  gearName: string;
  reminderName: string;
  /** Rounded; may read 100 for gear that is not yet due. */
  percent: number;
}

/** The most used first. */
export interface GearAlerts {
  due: GearAlert[];
  soon: GearAlert[];
}

export interface GearAlertSource {
  gearId: string;
  gearName: string;
  now: GearUsage;
  reminders: readonly GearReminder[];
}

/** What wears out, over all gear that isn't deleted. */
export async function getGearAlerts(): Promise<GearAlerts> {
  const gear = await getAllGear();
  if (!gear.length) return { due: [], soon: [] };
  const usageOf = usageReader(gear, await getGearLedger());
  const sources: GearAlertSource[] = [];
  for (const one of gear) {
    // Each reminder counts activities from a moment of its own.
    for (const reminder of await getReminders(one.id)) {
      const now = usageOf(one, reminder);
      sources.push({ gearId: one.id, gearName: one.name, now, reminders: [reminder] });
    }
  }
  return collectGearAlerts(sources, phone().clock.now());
}

function collectGearAlerts(sources: readonly GearAlertSource[], nowMs: number): GearAlerts {
  const alerts: GearAlerts = { due: [], soon: [] };
  for (const { gearId, gearName, now, reminders } of sources) {
    for (const reminder of reminders) {
      if (isSnoozed(reminder, nowMs)) continue;
      const percent = reminderPercentUsed(reminder, now, nowMs);
      const status = wearStatus(percent);
      if (!status) continue;
      alerts[status].push({ gearId, gearName, reminderName: reminder.name, percent: Math.round(percent) });
    }
  }
  const byPercent = (one: GearAlert, other: GearAlert) => other.percent - one.percent;
  return { due: alerts.due.sort(byPercent), soon: alerts.soon.sort(byPercent) };
}
