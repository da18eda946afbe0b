import { toDate } from '../../base/dates.ts';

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
