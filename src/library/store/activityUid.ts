import { toDate } from '../../base/dates.ts';
import type { ActivityRow } from './activityStore.ts';

/** When an activity of that date began; 0 when the date is none. */
export const startMsOf = (date: string): number => toDate(date).getTime() || 0;

/** The id of a recording that begins then: "20240507T090500"; "" for a text without digits. */
export const activityIdAt = (date: string): string => date.replace(/[^0-9T]/g, '').slice(0, 15);

/** Tells recordings without a time apart, and finds them again. */
export function textHash(text: string): string {
  let hash = 0;
  for (let at = 0; at < text.length; at++) hash = (Math.imul(hash, 31) + text.charCodeAt(at)) | 0;
  return Math.abs(hash).toString(36);
}

/** Names the same activity on every device, whatever its id there. */
export const talvorUid = (device?: string | null, date?: string | null): string =>
  `${device ?? ''}|${(date ?? '').slice(0, 16)}`;

/** Watches and files tell an instant, training logs the time on the wall. */
export const hasZone = (date: string): boolean => date.includes('T') && /\d(Z|[+-]\d{2}:?\d{2})$/i.test(date);

/** A training log may tell the start of a recording some seconds away from the watch. */
const APART_S = 10;

type Start = Pick<ActivityRow, 'date' | 'start_ms'>;

/** When the watch may say that the activity began. */
function watchStarts({ date, start_ms }: Start): string[] {
  const startMs = start_ms || startMsOf(date);
  if (!startMs || !date.includes('T')) return [];
  const apart = hasZone(date) ? 0 : APART_S;
  return Array.from({ length: 2 * apart + 1 }, (_, at) =>
    new Date(startMs + (at - apart) * 1000).toISOString(),
  );
}

/** The ids that the watch may give to the activity. */
export const watchIds = (activity: Start): string[] => watchStarts(activity).map(activityIdAt);

/** The uids that the watch's recording of what a training log tells may have; none for what isn't from there. */
export const watchUids = (activity: Start): string[] =>
  hasZone(activity.date) ? [] : [...new Set(watchStarts(activity).map((start) => talvorUid('', start)))];
