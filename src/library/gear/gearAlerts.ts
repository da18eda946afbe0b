import { readGear } from './gearEntries.ts';

export interface GearAlert {
  gearId: string;
  gearName: string;
  reminderName: string;
  /** Rounded, so it may be 100 before the gear is due. */
  percent: number;
}

/** The most worn first. */
export interface GearAlerts {
  due: GearAlert[];
  soon: GearAlert[];
}

/** All reminders that are due or will be soon, for gear that isn't deleted. */
export async function getGearAlerts(): Promise<GearAlerts> {
  const alerts: GearAlerts = { due: [], soon: [] };
  for (const { id: gearId, name: gearName, reminders } of await readGear()) {
    for (const { name: reminderName, percent, status } of reminders) {
      if (status) alerts[status].push({ gearId, gearName, reminderName, percent: Math.round(percent) });
    }
  }
  const byPercent = (one: GearAlert, other: GearAlert) => other.percent - one.percent;
  return { due: alerts.due.sort(byPercent), soon: alerts.soon.sort(byPercent) };
}
