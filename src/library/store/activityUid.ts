import { toDate } from '../../base/dates.ts';
import { twoDigits } from '../../base/figures.ts';

/** When an activity with that date began; 0 if the date is invalid. */
export const startMsOf = (date: string): number => toDate(date).getTime() || 0;

/** The id of a recording that begins then: "20240507T090500"; "" for a text without digits. */
export const activityIdAt = (date: string): string => date.replace(/[^0-9T]/g, '').slice(0, 15);

/** Identifies a recording without a time by its text. */
export function textHash(text: string): string {
  let hash = 0;
  for (let at = 0; at < text.length; at++) hash = (Math.imul(hash, 31) + text.charCodeAt(at)) | 0;
  return Math.abs(hash).toString(36);
}

/** Gives an activity the same name on every device, whatever its id there. */
export const talvorUid = (device?: string | null, date?: string | null): string =>
  `${device ?? ''}|${(date ?? '').slice(0, 16)}`;

/**
 * Adds the time zone with which a local time means this instant. If there is no such zone, returns the date unchanged.
 */
export function withZone(date: string, startMs: number): string {
  const minutes = (Date.parse(`${date}Z`) - startMs) / 60_000;
  if (!Number.isInteger(minutes) || Math.abs(minutes) > 14 * 60) return date;
  const [hours, rest] = [Math.floor(Math.abs(minutes) / 60), Math.abs(minutes) % 60];
  return `${date}${minutes < 0 ? '-' : '+'}${twoDigits(hours)}:${twoDigits(rest)}`;
}

/** Whether a date gives an instant. Dates from watches and files do, those from training logs give the local time. */
export const hasZone = (date: string): boolean => date.includes('T') && /\d(Z|[+-]\d{2}:?\d{2})$/i.test(date);
