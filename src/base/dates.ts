import { addDays, isDay } from './calendarDays.ts';
import { twoDigits } from './figures.ts';
import { dateLocale, either } from './language.ts';

/** A date, milliseconds since 1970 in UTC, or an ISO 8601 text. */
export type DateValue = Date | number | string;

/** Day first, in local time: 07/05/2024. Empty if the value isn't a date. */
export function fmtDate(value: DateValue): string {
  const date = toDate(value);
  if (Number.isNaN(date.getTime())) return '';
  return `${twoDigits(date.getDate())}/${twoDigits(date.getMonth() + 1)}/${date.getFullYear()}`;
}

/** 07/05/2024 09:05. Empty if the value isn't a date. */
export function fmtDateTime(value: DateValue): string {
  const date = toDate(value);
  const day = fmtDate(date);
  return day && `${day} ${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`;
}

/** 9:05. */
export function fmtTime(value: DateValue): string {
  const date = toDate(value);
  return `${date.getHours()}:${twoDigits(date.getMinutes())}`;
}

/** 20240507-0905, for file names. */
export function fileStamp(value: DateValue): string {
  const date = toDate(value);
  const day = `${date.getFullYear()}${twoDigits(date.getMonth() + 1)}${twoDigits(date.getDate())}`;
  return `${day}-${twoDigits(date.getHours())}${twoDigits(date.getMinutes())}`;
}

/** Returns an invalid date if the value isn't one. */
export function toDate(value: DateValue): Date {
  if (typeof value !== 'string') return new Date(value);
  if (!/^\d{4}-\d\d/.test(value)) return new Date(Number.NaN);
  // A day without a time means that day everywhere; the platform would read it as midnight in UTC.
  return new Date(/^\d{4}-\d\d-\d\d$/.test(value) ? `${value}T00:00` : value);
}

/** The last moment of a day, which may have 23 or 25 hours. */
export const endOfDay = (day: string): number => toDate(addDays(day, 1)).getTime() - 1;

/** "2026-09-02" for a day typed as 2/9/2026, 02.09.2026, 2-9-2026 or 2026-09-02; null for anything else. */
export function typedDay(text: string): string | null {
  const [, day, month, year] = /^(\d{1,2})[/.-](\d{1,2})[/.-](\d{4})$/.exec(text.trim()) ?? [];
  const date = year ? `${year}-${month!.padStart(2, '0')}-${day!.padStart(2, '0')}` : text.trim();
  return isDay(date) ? date : null;
}

/** From Sunday on. Asking the platform for a name takes long, and the plan of a long ride needs hundreds. */
const weekdays = [
  ['Sun', 'dim.'],
  ['Mon', 'lun.'],
  ['Tue', 'mar.'],
  ['Wed', 'mer.'],
  ['Thu', 'jeu.'],
  ['Fri', 'ven.'],
  ['Sat', 'sam.'],
] as const;

/** The weekday of a calendar day, whatever the time zone. */
export function weekdayOf(day: string): string {
  const [english, french] = weekdays[new Date(`${day}T12:00:00Z`).getUTCDay()] ?? ['', ''];
  return either(english, french);
}

/** "Saturday 5 December" for "2026-12-05". */
export const dayText = (day: string): string =>
  new Date(`${day}T12:00:00Z`).toLocaleDateString(dateLocale, {
    weekday: 'long',
    day: 'numeric',
    month: 'long',
    timeZone: 'UTC',
  });
