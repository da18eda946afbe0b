import { toDate } from '../../base/dates.ts';
import { twoDigits } from '../../base/figures.ts';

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

/** The time on the wall with the zone that makes it that instant; as it was when there is none. */
export function withZone(date: string, startMs: number): string {
  const minutes = (Date.parse(`${date}Z`) - startMs) / 60_000;
  if (!Number.isInteger(minutes) || Math.abs(minutes) > 14 * 60) return date;
  const [hours, rest] = [Math.floor(Math.abs(minutes) / 60), Math.abs(minutes) % 60];
  return `${date}${minutes < 0 ? '-' : '+'}${twoDigits(hours)}:${twoDigits(rest)}`;
}

/** Watches and files tell an instant, training logs the time on the wall. */
export const hasZone = (date: string): boolean => date.includes('T') && /\d(Z|[+-]\d{2}:?\d{2})$/i.test(date);
