import { t } from '../../app/texts/texts.ts';
import { kilometres } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import type { ReminderLimits } from './gearRecords.ts';
import type { WearStatus } from './gearUsage.ts';

export const wholeKm = (metres: number): string => kilometres(metres, 0);

/** What a reminder waits for, by the first limit that it has. */
export function targetText({ distanceM, timeS, days, activities }: ReminderLimits): string {
  if (distanceM > 0) return wholeKm(distanceM);
  if (timeS > 0) return `${Math.round(timeS / 3600)} h`;
  if (days > 0) return `${days} ${either('d', 'j')}`;
  return activities > 0 ? `${activities}×` : '—';
}

export const statusText = (status: WearStatus): string =>
  status === 'due' ? t.gearDue : status === 'soon' ? t.gearDueSoon : '';
