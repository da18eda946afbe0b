import { t } from '../../app/texts/texts.ts';
import { hoursAndMinutes, kilometres } from '../../base/figures.ts';
import { counted } from '../../base/plurals.ts';
import type { ReminderLimits } from './gearRecords.ts';
import type { WearStatus } from './gearUsage.ts';

export const wholeKm = (metres: number): string => kilometres(metres, 0);

/** The first limit of a reminder, as text. */
export function targetText({ distanceM, timeS, days, activities }: ReminderLimits): string {
  if (distanceM > 0) return wholeKm(distanceM);
  if (timeS > 0) return hoursAndMinutes(timeS);
  if (days > 0) return counted(days, 'day', 'jour');
  return activities > 0 ? counted(activities, 'activity|activities', 'activité') : '—';
}

export const statusText = (status: WearStatus): string =>
  status === 'due' ? t.gearDue : status === 'soon' ? t.gearDueSoon : '';
